import { expect } from 'vitest'
import { type ProviderContext, type VideoRequest, videoAdapterFor } from '#ai'
import type { Vendor } from '../app/vendors/startVendor'

export const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
export const PNG_URL = 'data:image/png;base64,iVBORw=='
export const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
export const JPEG_URL = 'data:image/jpeg;base64,/9j/'
export const LAST_URL = 'https://a/last.jpg'

/** The request that pages send if the user has chosen no options. */
export const USUAL: VideoRequest = { prompt: 'a cat', mode: 't2v', durationSec: 5, size: '1280x720', ratio: '16:9' }

/** The pictures that a film can be made from, with the mode for each case. */
export const GIVEN = {
	frame: { mode: 'i2v', referenceImages: [PNG] },
	frames: { mode: 'flf', firstFrameImage: PNG, lastFrameImage: JPEG, lastFrameImageUrl: LAST_URL },
	references: { mode: 'mref', referenceImages: [PNG, JPEG] },
} satisfies Record<string, Partial<VideoRequest>>

/** Orders a film, waits for it and downloads it. Returns the order that the vendor received. */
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
