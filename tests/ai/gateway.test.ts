import { expect, test } from 'vitest'
import { imageAdapterFor, recordOf, threeDAdapterFor, VENDOR_RECORDS, videoAdapterFor } from '#ai'
import { startVendor } from '../app/vendors/startVendor'

const ORDERS = {
	Image: (...maker: Parameters<typeof imageAdapterFor>) =>
		imageAdapterFor(...maker).generate({ prompt: 'Rain', mode: 't2i' }),
	Video: (...maker: Parameters<typeof videoAdapterFor>) => videoAdapterFor(...maker).submit({ prompt: 'Rain' }),
	'3D': (...maker: Parameters<typeof threeDAdapterFor>) =>
		threeDAdapterFor(...maker).submit({ prompt: 'Rain', format: 'glb' }),
}

const makers = Object.keys(VENDOR_RECORDS).flatMap((type) =>
	(['Image', 'Video', '3D'] as const).flatMap((kind) => {
		const model = recordOf(type).defaults[kind]
		return model ? [{ type, kind, model }] : []
	}),
)

const page = `<!DOCTYPE html>
<html><head><style>${'p { margin: 0 } '.repeat(30)}</style></head>
<body><!-- 7 --><h1>Blocked by the office.</h1>
<p class="why">Your request breaks our content&nbsp;policy (违规).</p></body></html>`

test.each(makers)('$type: what stands between people and $model says why it lets no order through', async (maker) => {
	const body = { detail: 'Blocked by the office.' }
	// Some vendors explain themselves so, too.
	const answer = maker.type === 'fal' ? Buffer.from(body.detail) : body
	const vendor = await startVendor(() => ({ status: 403, body: answer }))
	const context = { providerId: 'p', type: maker.type, apiKey: 'right', baseURL: vendor.url }
	await expect(ORDERS[maker.kind](context, maker.model)).rejects.toThrow(/403.*: .*Blocked by the office\./)

	vendor.answerNext({ status: 403, body: Buffer.from(page) })
	const refusal = await ORDERS[maker.kind](context, maker.model).catch((error) => error)
	expect(refusal.message).toMatch(/403.*: Blocked by the office\. Your request breaks our content policy \(违规\)\.$/)
	// The vendor has objected to nothing: it has not even heard of the order.
	expect(refusal.kind).toBeUndefined()
	vendor.close()
})
