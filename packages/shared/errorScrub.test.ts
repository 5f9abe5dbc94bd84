/*
 * Checks what is hidden, kept or refused when error texts, reports and whole events are scrubbed.
 * Something like a key makes a text `null`, while paths, addresses and long quotations are only
 * replaced.
 */
import { expect, test } from 'vitest'
import { scrubErrorEvent, scrubErrorText } from './errorScrub'
import { scrubSentryEvent } from './sentryScrub'

/**
 * 250 characters between the quotes, above the 200 from which a quotation is replaced.
 */
const quoted = `"${'x'.repeat(250)}"`

// The first bearer token comes after 4500 characters, far beyond the limit of 2048, so the search
// for keys must run before the text is cut. The short token has 7 characters, one fewer than the
// pattern needs.
test.each([
	['a key is refused', 'refused by sk-abcdefgh1234', null],
	['a bearer token is refused', `${'long '.repeat(900)}Bearer abcdefgh`, null],
	['a short token is kept', 'Bearer abcdefg', 'Bearer abcdefg'],
	['a path after a blank', 'cannot open /home/anna/board.json now', 'cannot open ~ now'],
	['a path with other letters', 'open "/Users/张三/画布.json"', 'open "~"'],
	['a drive path', 'C:\\Users\\Anna\\board.json is missing', '~ is missing'],
	['a file address', '(file:///opt/app/index.js:3:1)', '(~'],
	['the path of an address', 'GET https://example.com/a/b failed', 'GET https://example.com/a/b failed'],
	['a long quotation', `cannot parse ${quoted}.`, 'cannot parse [redacted-long-string].'],
	['an e-mail address', 'no account anna.b+c@mail.example.org', 'no account [redacted-email]'],
	['an IPv4 address', 'connect 192.168.0.12:443', 'connect [redacted-ip]:443'],
	['a long text', 'y'.repeat(3000), `${'y'.repeat(2048)}…[truncated]`],
])('%s', (_name, text, expected) => {
	expect(scrubErrorText(text)).toBe(expected)
})

// The number is dropped because only strings pass, and the missing stack becomes an empty text,
// not `null`, which would mean a refusal.
test('a report keeps only harmless tags', () => {
	expect(scrubErrorEvent({ message: 'boom', tags: { app: 'main', key: 'sk-abcdefgh1234', n: 3 } })).toEqual({
		message: 'boom',
		stack: '',
		tags: { app: 'main' },
	})
})

test('an event leaves without user, query, headers and paths', () => {
	const event = {
		exception: {
			values: [
				{ value: 'no /home/anna/x', stacktrace: { frames: [{ filename: '/home/anna/app.js', lineno: 3 }, null] } },
			],
		},
		user: { email: 'anna@example.org' },
		request: { url: 'https://example.com/a?token=1', headers: { cookie: 'a' }, cookies: 'a', data: 'b' },
		extra: { safe: 'text', secret: { token: 'Bearer abcdefgh' }, count: 2 },
		breadcrumbs: [
			{ data: { url: 'https://example.com/b?key=1' } },
			{ message: 'sent sk-abcdefgh1234' },
			{ message: 'opened /home/anna/x' },
		],
	}
	// Copied before the call, so that the last check notices if scrubbing changes the caller's
	// event in place.
	const before = structuredClone(event)
	// The input has no `message`; the expected one equals the scrubbed text of its exception. A
	// breadcrumb or extra with a key disappears whole, while the `null` frame keeps its place.
	expect(scrubSentryEvent(event)).toEqual({
		message: 'no ~',
		exception: { values: [{ value: 'no ~', stacktrace: { frames: [{ filename: '~', lineno: 3 }, null] } }] },
		request: { url: 'https://example.com/a' },
		extra: { safe: 'text', count: 2 },
		breadcrumbs: [{ data: { url: 'https://example.com/b' } }, { message: 'opened ~' }],
	})
	expect(event).toEqual(before)
})

test('a secret in any exception drops the event', () => {
	// The harmless exception comes first, so a check of only the first value would fail here.
	const values = [{ value: 'boom' }, { value: 'Bearer abcdefgh' }]
	expect(scrubSentryEvent({ exception: { values } })).toBeNull()
})
