import { afterEach, expect, test, vi } from 'vitest'
import { classifyHttpStatus, describeNetworkFailure, fetchWithRetry, readJson, sniffImageMime, versionedBase } from '.'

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

const inTenSeconds = new Date(Date.now() + 10_000).toUTCString()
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
	const webp = new TextEncoder().encode('RIFF....WEBP')
	expect(sniffImageMime(webp, ['jpeg', 'png', 'webp'], 'jpeg')).toBe('image/webp')
	expect(sniffImageMime(webp, ['png', 'jpeg'], 'png')).toBe('image/png')
	expect(sniffImageMime(Uint8Array.of(0xff, 0xd8), ['jpeg'], 'png')).toBe('image/png')
})

test('a request without an answer tells the reasons behind it', () => {
	const refused = new TypeError('fetch failed', { cause: new Error('no route', { cause: new Error('ECONNREFUSED') }) })
	expect(describeNetworkFailure(refused)).toBe('no route → ECONNREFUSED')
	expect(describeNetworkFailure(new TypeError('fetch failed'))).toBe('fetch failed')
	const tries = Object.assign(new AggregateError([]), { code: 'ECONNREFUSED' })
	const offline = new AggregateError([new Error('connect ENETUNREACH 203.0.113.7:443')])
	expect(describeNetworkFailure(new TypeError('fetch failed', { cause: offline }))).toBe(offline.errors[0].message)
	expect([tries, new TypeError('fetch failed', { cause: tries })].map(describeNetworkFailure)).toEqual([
		'ECONNREFUSED',
		'ECONNREFUSED',
	])
})

test.each([
	['http://host/', 'http://host/v1'],
	['http://host/v1/', 'http://host/v1'],
	['http://host/api/paas/v4', 'http://host/api/paas/v4'],
])('%s is asked at %s', (base, expected) => {
	expect(versionedBase(base)).toBe(expected)
})

test('of many large answers a few are read at a time, and small ones wait for none of them', async () => {
	const chunk = Buffer.alloc(100_000, ' ')
	const left = Array<number>(10).fill(50)
	let goOn = () => {}
	const stalled = new Promise<void>((resolve) => {
		goOn = resolve
	})
	const answers = left.map((_, index) => {
		const pull = async (stream: ReadableStreamDefaultController) => {
			if (--left[index]! === 20) await stalled
			stream.enqueue(chunk)
			if (left[index] === 0) stream.close()
		}
		return new Response(new ReadableStream({ pull }, { highWaterMark: 0 }))
	})
	const read = Promise.all(answers.map((answer) => readJson(answer)))
	await vi.waitFor(() => expect(left.filter((chunks) => chunks === 20)).toHaveLength(4))
	expect(await readJson(Response.json({ a: 1 }))).toEqual({ a: 1 })
	expect(left.filter((chunks) => chunks > 40)).toHaveLength(6)
	goOn()
	expect(await read).toHaveLength(10)
})
