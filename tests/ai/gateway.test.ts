import { expect, test } from 'vitest'
import { imageAdapterFor, recordOf, VENDOR_RECORDS, videoAdapterFor } from '#ai'
import { startVendor } from '../app/vendors/startVendor'

const ORDERS = {
	Image: (...maker: Parameters<typeof imageAdapterFor>) =>
		imageAdapterFor(...maker).generate({ prompt: 'Rain', mode: 't2i' }),
	Video: (...maker: Parameters<typeof videoAdapterFor>) => videoAdapterFor(...maker).submit({ prompt: 'Rain' }),
}

const makers = Object.keys(VENDOR_RECORDS).flatMap((type) =>
	(['Image', 'Video'] as const).flatMap((kind) => {
		const model = recordOf(type).defaults[kind]
		return model ? [{ type, kind, model }] : []
	}),
)
test.each(makers)('$type: what stands between people and $model says why it lets no order through', async (maker) => {
	const body = { detail: 'Blocked by the office.' }
	// Some vendors explain themselves so, too.
	const answer = maker.type === 'fal' ? Buffer.from(body.detail) : body
	const vendor = await startVendor(() => ({ status: 403, body: answer }))
	const context = { providerId: 'p', type: maker.type, apiKey: 'right', baseURL: vendor.url }
	await expect(ORDERS[maker.kind](context, maker.model)).rejects.toThrow(/403.*: .*Blocked by the office\./)
	vendor.close()
})
