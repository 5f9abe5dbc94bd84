/*
 * Checks what the adapters make of answers that don't come from the vendor itself: a block page, a
 * hotel's sign-in page, a dropped connection, a missing network, or a gateway that refuses some
 * fields. The first tests run over `makers`, the pairs of vendor type and kind that have a default
 * model, and place their orders through `ORDERS`. The last group points the OpenAI image adapter
 * at `gateway` and counts the orders that arrive. Throughout, the `kind` of an error and
 * `isOutage` of its message show whether trying again makes sense.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import {
	type ImageRequest,
	imageAdapterFor,
	recordOf,
	threeDAdapterFor,
	VENDOR_RECORDS,
	VendorRefusal,
	videoAdapterFor,
	wrapImageAsAsync,
} from '#ai'
import { isOutage } from '#shared'
import { gateway, type OBJECTIONS } from '../app/vendors/gateway'
import { PICTURE } from '../app/vendors/pictures'
import { startVendor, type VendorAnswer } from '../app/vendors/startVendor'

const png = { bytes: PICTURE.png, mimeType: 'image/png' }

/**
 * Places the smallest order of each kind with the arguments of that kind's own factory, so that
 * the tests can treat `generate` and `submit` alike.
 */
const ORDERS = {
	Image: (...maker: Parameters<typeof imageAdapterFor>) =>
		imageAdapterFor(...maker).generate({ prompt: 'Rain', mode: 't2i' }),
	Video: (...maker: Parameters<typeof videoAdapterFor>) => videoAdapterFor(...maker).submit({ prompt: 'Rain' }),
	'3D': (...maker: Parameters<typeof threeDAdapterFor>) =>
		threeDAdapterFor(...maker).submit({ prompt: 'Rain', format: 'glb' }),
}

const makers = Object.keys(VENDOR_RECORDS).flatMap((type) =>
	(['Image', 'Video', '3D'] as const).flatMap((kind) => {
		// A type without a default model for this kind yields an empty list, which flatMap drops,
		// so no test case arises for it.
		const model = recordOf(type).defaults[kind]
		return model ? [{ type, kind, model }] : []
	}),
)

/**
 * The style rule is 16 characters long and repeated 30 times, so 480 characters of CSS come before
 * the first readable word. The expected message also requires that the comment and the tags are
 * gone and that `&nbsp;` has become a plain space.
 */
const page = `<!DOCTYPE html>
<html><head><style>${'p { margin: 0 } '.repeat(30)}</style></head>
<body><!-- 7 --><h1>Blocked by the office.</h1>
<p class="why">Your request breaks our content&nbsp;policy (违规).</p></body></html>`

test.each(makers)('$type: what stands between people and $model says why it lets no order through', async (maker) => {
	const body = { detail: 'Blocked by the office.' }
	// Some vendors write their errors as plain text too.
	const answer = maker.type === 'fal' ? Buffer.from(body.detail) : body
	const vendor = await startVendor(() => ({ status: 403, body: answer }))
	const context = { providerId: 'p', type: maker.type, apiKey: 'right', baseURL: vendor.url }
	await expect(ORDERS[maker.kind](context, maker.model)).rejects.toThrow(/403.*: .*Blocked by the office\./)

	vendor.answerNext({ status: 403, body: Buffer.from(page) })
	// The catch turns the rejection into a value whose fields can be checked; an order that went
	// through would fail on the missing message instead.
	const refusal = await ORDERS[maker.kind](context, maker.model).catch((error) => error)
	expect(refusal.message).toMatch(/403.*: Blocked by the office\. Your request breaks our content policy \(违规\)\.$/)
	// The gateway has refused the order, so the error says nothing about the vendor or the key.
	expect(refusal.kind).toBeUndefined()
	vendor.close()
})

/**
 * The title is the part that has to reappear in the error, and a status of 200 must not make this
 * page pass for a result.
 */
const hotel = (status?: number) => ({
	status,
	body: Buffer.from('<!doctype html><title>Hotel Aurora</title><p>Sign in'),
})

test.each(makers)(
	'$type: of the orders for $model only one that never left is sent again',
	async ({ kind, ...maker }) => {
		const vendor = await startVendor(() => ({ hangUp: true }))
		const context = { providerId: 'p', type: maker.type, apiKey: 'right', baseURL: vendor.url }
		const order = () => ORDERS[kind](context, maker.model).catch((error) => error)
		for (const status of [200, 401]) {
			vendor.answerNext(hotel(status))
			// This `kind` belongs to the error and hides the outer one, which `order` still uses.
			// It has to be undefined even for 401, because the hotel's page says nothing about the
			// key.
			const { kind, message } = await order()
			expect([kind, message]).toEqual([undefined, expect.stringContaining('Hotel Aurora')])
		}
		// Nothing is queued now, so the server takes the connection and hangs up. The order may
		// have arrived, and therefore the error must not be marked as one to repeat.
		expect((await order()).kind).toBeUndefined()
		// With the server closed, the next order can't even connect. That is the one case that may
		// count as busy, so this step has to come after the others.
		vendor.close()
		const unsent = await order()
		expect([unsent.kind, isOutage(unsent.message)]).toEqual(['busy', true])
	},
)

const TASK = 'id|https://queue.example/status|https://queue.example/result|glb'
test.each(makers.filter(({ kind }) => kind !== 'Image'))(
	'$type: a hotel knows nothing of a task of $model',
	async (maker) => {
		const vendor = await startVendor()
		onTestFinished(vendor.close)
		const context = { providerId: 'p', type: maker.type, apiKey: 'right', baseURL: vendor.url }
		// `poll` is taken off its adapter here, so it has to work without `this`.
		const { poll } = (maker.kind === '3D' ? threeDAdapterFor : videoAdapterFor)(context, maker.model)
		for (const status of [200, 401, 403, 404]) {
			vendor.answerNext(hotel(status))
			// Everything but the message stays in `state`, so the comparison also fails if a 404
			// from the hotel marks the task as lost.
			const { message, ...state } = await poll(TASK)
			expect([state, isOutage(message)]).toEqual([{ status: 'transient_error' }, true])
		}
	},
)

/** Vendors whose answers have the addresses of the pictures. */
const linking = makers.flatMap(({ type, kind, model }) =>
	kind === 'Image' && type !== 'gemini' ? [{ type, model: type === 'minimax' ? 'MiniMax-H3-Image' : model }] : [],
)
test.each(linking)(
	'$type: a finished picture of $model is fetched after 50 minutes without a network',
	async (maker) => {
		// Just these two timers are faked, so that 50 minutes pass at once while promises go on as
		// usual.
		vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
		let isOnline = false
		const url = 'https://files.example/picture'
		// Each vendor reads its own member.
		const made = {
			data: [{ url }],
			images: [{ url }],
			output: { choices: [{ message: { content: [{ image: url }] } }] },
		}
		// The order is the only POST and always succeeds; any other call is a download, which
		// fails as fetch does without a network until `isOnline` is set.
		const call = vi.fn(async (_url: string, { method }: RequestInit = {}) => {
			if (method === 'POST') return Response.json(made)
			if (isOnline) return new Response(PICTURE.png)
			throw new TypeError('fetch failed')
		})
		vi.stubGlobal('fetch', call)
		onTestFinished(() => {
			vi.useRealTimers()
			vi.unstubAllGlobals()
		})
		const context = { providerId: 'p', type: maker.type, apiKey: 'right' }
		const { submit, poll, fetchResult } = wrapImageAsAsync(imageAdapterFor(context, maker.model))
		const { vendorTaskId } = await submit({ prompt: 'Rain', mode: 't2i' })
		// The poll is started first, then the clock moves on by 1 ms, and only then is the answer
		// awaited: a faked timer that the poll waits for would not fire by itself.
		const stateAfter = async (minutes: number) => {
			await vi.advanceTimersByTimeAsync(minutes * 60_000)
			const answer = poll(vendorTaskId)
			await vi.advanceTimersByTimeAsync(1)
			const { status, message } = await answer
			return [status, isOutage(message)]
		}
		expect([await stateAfter(1), await stateAfter(49)]).toEqual(Array(2).fill(['transient_error', true]))
		isOnline = true
		expect(await stateAfter(1)).toEqual(['succeeded', false])
		expect(await fetchResult(vendorTaskId)).toMatchObject(png)
		// The download may be tried many times over the 51 minutes, but the picture must have been
		// ordered just once.
		expect(call.mock.calls.filter(([, request]) => request?.method === 'POST')).toHaveLength(1)
	},
)

describe('pictures of a gateway with model names of its own', () => {
	const words: ImageRequest = { prompt: 'Rain', mode: 't2i', n: 2, ratio: '9:16' }
	const after: ImageRequest = { ...words, mode: 'i2i', refImages: [PICTURE.png], chosenRatio: '9:16' }
	// `sent` filters this list, so the fields come out in this order whatever their order in the
	// body.
	const BOTH = ['size', 'response_format']

	async function start(options: Partial<Parameters<typeof gateway>[0]> = {}) {
		const vendor = await startVendor(gateway({ apiKey: 'right', models: ['painter'], ...options }))
		onTestFinished(vendor.close)
		const context = { providerId: 'p', type: 'openai', apiKey: 'right', baseURL: vendor.url }
		/** Which of the two fields each order contained. */
		const sent = () => vendor.requests.map(({ body }) => BOTH.filter((member) => member in body))
		return { vendor, sent, generate: imageAdapterFor(context, 'painter').generate }
	}

	test('have the ratio that was chosen; what their tokens cost is not known', async () => {
		const { vendor, generate } = await start()
		for (const request of [words, after]) {
			expect(await generate(request)).toEqual({ ...png, more: [png], costUsd: undefined })
		}
		// 864x1536 is exactly 9:16. Without a chosen ratio an order with references carries no
		// size, although `ratio` is still set.
		await generate({ ...after, chosenRatio: undefined })
		expect(vendor.requests.map(({ body }) => body.size)).toEqual(['864x1536', '864x1536', undefined])
	})

	/** Whether the error names all unknown fields, the first one, or none. */
	const names: Record<keyof typeof OBJECTIONS, 'all' | 'one' | 'none'> = {
		sentence: 'one',
		param: 'one',
		'detail as a text': 'all',
		'detail as a list': 'all',
		'bare message': 'one',
		'web page': 'none',
	}
	test.each(Object.entries(names))('come without what it refuses in its %s', async (style, named) => {
		const objection = style as keyof typeof OBJECTIONS
		// Each row has the fields that the gateway refuses and the orders that one picture then
		// takes. If both are unknown and the error names one at a time, there are three: both
		// fields, then response_format alone, then neither. If the error names nothing, both
		// fields go at once, even when just one was at fault.
		for (const [unknown, orders] of [
			[['size'], [BOTH, named === 'none' ? [] : ['response_format']]],
			[['response_format'], [BOTH, named === 'none' ? [] : ['size']]],
			[BOTH, named === 'one' ? [BOTH, ['response_format'], []] : [BOTH, []]],
		] as const) {
			const { sent, generate } = await start({ unknown: [...unknown], objection })
			for (const request of [words, after]) expect(await generate(request)).toMatchObject({ ...png, more: [png] })
			// The next order contains all fields again, because the gateway may use another model by then.
			expect(sent()).toEqual([...orders, ...orders])
		}
	})

	const LISTED = ['256x256', '768x768', '1024x1536', '1024x1792', '1536x1024']
	// For 9:16, or 0.563, the size 1024x1792 (0.571) is nearer than 1024x1536 (0.667). Of the two
	// squares the larger is taken. When no listed size is wide, 16:9 goes out without a size.
	test.each([
		['9:16', LISTED, '1024x1792'],
		['16:9', LISTED, '1536x1024'],
		['1:1', LISTED, '768x768'],
		['16:9', ['512x512', '1024x1536'], undefined],
	])('have for %s, of %j, the nearest size that is as upright or wide: %s', async (ratio, sizes, size) => {
		const { vendor, generate } = await start({ sizes })
		expect(await generate({ ...words, ratio })).toMatchObject(png)
		// The first order carried a size that was not on the list and was refused, so the one that
		// counts comes after it.
		expect(vendor.requests.slice(1).map(({ body }) => body.size)).toEqual([size])
	})

	test('come without a size once it also refuses one that it has listed', async () => {
		const { vendor, generate } = await start()
		// `because` is declared further down, which works since test bodies run after the whole
		// describe block has been read.
		const lists = because(400, 'Choose a size: 1024x1536 or 1024x1792')
		vendor.answerNext(lists, lists)
		await generate(words)
		expect(vendor.requests.map(({ body }) => body.size)).toEqual(['864x1536', '1024x1792', undefined])
	})

	const because = (status: number, message: string): VendorAnswer => ({ status, body: { error: { message } } })
	// A bare "No." with status 400 leads to one more order, and the refusal of that one is final.
	// A refusal for safety or a missing model ends the matter at once.
	test.each<[VendorAnswer[], orders: number]>([
		[[because(400, 'Stopped by our safety system')], 1],
		[[because(404, 'The model `painter` does not exist')], 1],
		// After these errors the picture may exist and cost money, so the order isn't sent again.
		[[because(500, 'size')], 1],
		[[because(409, 'response_format')], 1],
		[[because(400, 'No.'), because(400, 'No.')], 2],
		[[because(400, 'size?'), because(429, 'Slow down')], 2],
	])('%j ends the order', async (answers, orders) => {
		const { vendor, generate } = await start()
		vendor.answerNext(...answers)
		await expect(generate(words)).rejects.toBeInstanceOf(VendorRefusal)
		expect(vendor.requests).toHaveLength(orders)
	})

	// The status alone doesn't decide: 404, 400 and even 503 count as gone because of what the
	// body says.
	test.each([
		{ status: 404, body: { object: 'error', message: 'The model `painter` does not exist.', code: 404 } },
		because(400, 'Invalid model name passed in model=painter'),
		{ status: 503, body: { error: { code: 'model_not_found', message: 'No available channel for painter' } } },
	])('%j says that the model is gone', async (answer) => {
		const { vendor, generate } = await start()
		vendor.answerNext(answer)
		await expect(generate(words)).rejects.toMatchObject({ kind: 'gone' })
		expect(vendor.requests).toHaveLength(1)
	})

	test('are not ordered again once nobody wants them', async () => {
		const { vendor, generate } = await start({ unknown: ['size'] })
		// The signal is aborted from the start, yet the first order goes out; what it prevents is
		// the second one, without the size.
		await expect(generate(words, { signal: AbortSignal.abort() })).rejects.toThrow()
		expect(vendor.requests).toHaveLength(1)
	})
})
