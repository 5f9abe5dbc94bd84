/*
 * Checks the HTTP helpers against a stubbed global `fetch` or against hand-made errors, bytes and
 * streams, so that no vendor is needed. The tables pair an answer or a failure with what callers
 * then see: the waits, the status, the kind of error or its message. The last test holds streams
 * back at a fixed point to count how many are read at once.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
	classifyHttpStatus,
	describeNetworkFailure,
	downloadResult,
	fetchWithRetry,
	readJson,
	sendOrder,
	sniffImageMime,
	TemporaryError,
	versionedBase,
} from '.'

/**
 * Each call of `fetch` takes the next answer of the list. One call too many gets `undefined` and
 * fails the test.
 */
const answers = (...list: [status: number, retryAfter?: string][]) => {
	const send = vi.fn()
	for (const [status, retryAfter] of list) {
		const headers = retryAfter === undefined ? undefined : { 'retry-after': retryAfter }
		send.mockResolvedValueOnce(new Response('', { status, headers }))
	}
	vi.stubGlobal('fetch', send)
	return send
}
afterEach(() => vi.unstubAllGlobals())

/**
 * Far enough ahead to stay above the cap of 5000 ms, so the expected wait doesn't depend on how
 * fast the test runs.
 */
const inTenSeconds = new Date(Date.now() + 10_000).toUTCString()
// Two retries make three requests at most, so in the second row the third 429 is returned and the
// 200 is never fetched. A header of 12 seconds is cut to 5000 ms, and a date in the past gives 0.
test.each([
	{ given: [[503], [503], [200]], waits: [800, 1600], status: 200 },
	{ given: [[429], [429], [429], [200]], waits: [800, 1600], status: 429 },
	{ given: [[429, '12'], [200]], waits: [5000], status: 200 },
	{ given: [[429, '1.5'], [200]], waits: [1500], status: 200 },
	{ given: [[429, inTenSeconds], [200]], waits: [5000], status: 200 },
	{ given: [[429, 'Tue, 01 Jan 2019 00:00:00 GMT'], [200]], waits: [0], status: 200 },
	{ given: [[500], [200]], waits: [], status: 500 },
] as { given: [number, string?][]; waits: number[]; status: number }[])(
	'a busy vendor is asked again: $given',
	async ({ given, waits, status }) => {
		answers(...given)
		const sleep = vi.fn(async () => {})
		const response = await fetchWithRetry('http://vendor/', { method: 'POST' }, { sleep })
		expect(response.status).toBe(status)
		// Each call has one argument, so `flat` turns `[[800], [1600]]` into `[800, 1600]`.
		expect(sleep.mock.calls.flat()).toEqual(waits)
	},
)

test('status classes', () => {
	const classOf = (wanted: string) =>
		[400, 401, 403, 404, 408, 422, 425, 429, 500, 520, 599].filter((status) => classifyHttpStatus(status) === wanted)
	expect(classOf('transient')).toEqual([408, 425, 429, 500, 520, 599])
	expect(classOf('auth')).toEqual([401, 403])
})

test('picture types are told by their first bytes, among those that the vendor takes', () => {
	// The dots fill bytes 4 to 7, which the check skips: `WEBP` has to start at byte 8.
	const webp = new TextEncoder().encode('RIFF....WEBP')
	expect(sniffImageMime(webp, ['jpeg', 'png', 'webp'], 'jpeg')).toBe('image/webp')
	expect(sniffImageMime(webp, ['png', 'jpeg'], 'png')).toBe('image/png')
	// Two bytes are too few for the JPEG signature of three. The fallback is used even though it
	// isn't among the known types.
	expect(sniffImageMime(Uint8Array.of(0xff, 0xd8), ['jpeg'], 'png')).toBe('image/png')
})

test('a request without an answer tells the reasons behind it', () => {
	const refused = new TypeError('fetch failed', { cause: new Error('no route', { cause: new Error('ECONNREFUSED') }) })
	expect(describeNetworkFailure(refused)).toBe('no route → ECONNREFUSED')
	expect(describeNetworkFailure(new TypeError('fetch failed'))).toBe('fetch failed')
	// It has neither a message nor a first attempt, which leaves only the code to show.
	const tries = Object.assign(new AggregateError([]), { code: 'ECONNREFUSED' })
	const offline = new AggregateError([new Error('connect ENETUNREACH 203.0.113.7:443')])
	expect(describeNetworkFailure(new TypeError('fetch failed', { cause: offline }))).toBe(offline.errors[0].message)
	expect([tries, new TypeError('fetch failed', { cause: tries })].map(describeNetworkFailure)).toEqual([
		'ECONNREFUSED',
		'ECONNREFUSED',
	])
})

const failure = (code: string, syscall?: string) => Object.assign(new Error(`${syscall} ${code}`), { code, syscall })
const offline = failure('ENETUNREACH', 'connect')
// An order counts as unsent only if each attempt failed while connecting or looking up the host.
// One `read` among them is enough to leave `kind` undefined.
test.each([
	[offline, 'busy'],
	[failure('EAI_AGAIN', 'getaddrinfo'), 'busy'],
	[failure('UND_ERR_CONNECT_TIMEOUT'), 'busy'],
	[new AggregateError([offline, offline]), 'busy'],
	[new AggregateError([offline, failure('ECONNRESET', 'read')]), undefined],
	// What a laptop says of a connection that it had before it slept.
	[failure('ENETDOWN', 'read'), undefined],
	[failure('ENETDOWN'), undefined],
])('an order that ends with %s has never left: %s', async (cause, kind) => {
	// Rejects by default. The single answer queued further down goes first, and the request after
	// it is rejected again.
	const call = vi.fn().mockRejectedValue(new TypeError('fetch failed', { cause }))
	vi.stubGlobal('fetch', call)
	const kindOfError = () => sendOrder('https://vendor/', { method: 'POST' }).catch((error) => error.kind)
	expect(await kindOfError()).toBe(kind)

	// The vendor has it, and only tells where the result is.
	call.mockResolvedValueOnce(new Response('', { status: 303, headers: { location: 'https://other/' } }))
	// The same failure now hits the redirected request. Even `offline` must not give `busy` here,
	// or the order could be placed twice.
	expect(await kindOfError()).toBeUndefined()
})

/**
 * The comment before the doctype and the spaces around the title must not keep the title from
 * being found.
 */
const page = '<!-- 1 --> <!DOCTYPE html><head><title> Hotel Aurora </title></head>Sign in'
/**
 * Zero bytes don't occur in text, so this counts as a film even when it is sent as `text/html`.
 */
const film = Uint8Array.of(0, 0, 0, 32)
const asPage = { 'content-type': 'text/html; charset=utf-8' }
test.each<[BodyInit, ResponseInit, 'arrives' | 'is awaited' | 'is lost', protocol?: string]>([
	[film, { headers: asPage }, 'arrives'],
	[page, {}, 'is awaited'],
	[page, { status: 401 }, 'is awaited', 'http:'],
	[page, { status: 403 }, 'is awaited', 'http:'],
	// For an `https:` address, such a page comes from the host of the file or a company's filter.
	[page, { status: 401 }, 'is lost'],
	[page, { status: 403 }, 'is lost'],
	['Sign in', { headers: asPage }, 'is awaited'],
	['{"error":"expired"}', { status: 403 }, 'is lost'],
	// A host also answers with a page if it doesn't have the file.
	[page, { status: 404 }, 'is lost'],
])('a film in whose place %s comes with %j %s', async (body, answer, outcome, protocol = 'https:') => {
	vi.stubGlobal('fetch', async () => new Response(body, answer))
	// An error becomes the result, so that the checks below can look at either a file or an error.
	const result = await downloadResult(`${protocol}//files/film`, (status) => `HTTP ${status}`).catch((error) => error)
	if (outcome === 'arrives') expect(result.bytes).toEqual(film)
	else expect(result instanceof TemporaryError).toBe(outcome === 'is awaited')
	if (body === page && answer.status !== 404) expect(result.message).toMatch(/Hotel Aurora$/)
})

// A bare host gets `/v1`. An address that ends in a version keeps it, and a slash at the end is
// dropped.
test.each([
	['http://host/', 'http://host/v1'],
	['http://host/v1/', 'http://host/v1'],
	['http://host/api/paas/v4', 'http://host/api/paas/v4'],
])('%s is asked at %s', (base, expected) => {
	expect(versionedBase(base)).toBe(expected)
})

test('of many large answers a few are read at a time, and small ones wait for none of them', async () => {
	// Fifty chunks make 5 MB per answer. `readText` treats an answer as large after three of them,
	// since 300,000 bytes exceed its limit of 262,144.
	const chunk = Buffer.alloc(100_000, ' ')
	const left = Array<number>(10).fill(50)
	let goOn = () => {}
	const stalled = new Promise<void>((resolve) => {
		goOn = resolve
	})
	const answers = left.map((_, index) => {
		const pull = async (stream: ReadableStreamDefaultController) => {
			// Stops an answer after 29 delivered chunks, so that it keeps its place among the few
			// until `goOn` is called.
			if (--left[index]! === 20) await stalled
			stream.enqueue(chunk)
			if (left[index] === 0) stream.close()
		}
		// With a mark of 0 the stream pulls nothing ahead of the reader, so `left` shows what has
		// really been asked for.
		return new Response(new ReadableStream({ pull }, { highWaterMark: 0 }))
	})
	const read = Promise.all(answers.map((answer) => readJson(answer)))
	await vi.waitFor(() => expect(left.filter((chunks) => chunks === 20)).toHaveLength(4))
	expect(await readJson(Response.json({ a: 1 }))).toEqual({ a: 1 })
	// The six others wait with 47 chunks left, having read only the three that showed their size.
	expect(left.filter((chunks) => chunks > 40)).toHaveLength(6)
	goOn()
	expect(await read).toHaveLength(10)
})
