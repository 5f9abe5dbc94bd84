import { expect } from 'vitest'
import { type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import type { Vendor } from '../app/vendors/startVendor'

export const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
export const PNG_URL = 'data:image/png;base64,iVBORw=='
export const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
export const JPEG_URL = 'data:image/jpeg;base64,/9j/'
export const LAST_URL = 'https://a/last.jpg'

/** What pages ask for where nobody has chosen anything. */
export const USUAL: VideoRequest = { prompt: 'a cat', mode: 't2v', durationSec: 5, size: '1280x720', ratio: '16:9' }

/** What a film can be made from, under the names of the modes. */
export const GIVEN = {
	frame: { mode: 'i2v', referenceImages: [PNG] },
	frames: { mode: 'flf', firstFrameImage: PNG, lastFrameImage: JPEG, lastFrameImageUrl: LAST_URL },
	references: { mode: 'mref', referenceImages: [PNG, JPEG] },
} satisfies Record<string, Partial<VideoRequest>>

/** Makes a film from the order to the file, and gives the order as the vendor has got it. */
export async function makeFilm(vendor: Vendor, context: ProviderContext, model: string, request: VideoRequest) {
	const adapter = videoAdapterFor(context, model)
	const { vendorTaskId } = await adapter.submit(request)
	const order = vendor.requests.at(-1)!.body
	expect(await adapter.poll(vendorTaskId)).toMatchObject({ status: 'running' })
	expect(await adapter.poll(vendorTaskId)).toEqual({ status: 'succeeded' })
	expect(await adapter.fetchResult(vendorTaskId)).toMatchObject({ bytes: FILM, mimeType: 'video/mp4' })
	return order
}

export const FILM = Uint8Array.of(7, 7, 7)
