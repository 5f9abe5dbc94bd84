import type { AsyncMediaAdapter, MediaResult, VideoRequest } from '#ai'

export const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47)
export const JPEG = Uint8Array.of(0xff, 0xd8, 0xff)
/** The first one, as vendors get it. */
export const PNG_URL = 'data:image/png;base64,iVBORw=='

/** What a film may be made from. */
export const PICTURES = {
	frame: { firstFrameImage: PNG },
	frames: { firstFrameImage: PNG, lastFrameImage: JPEG, lastFrameImageUrl: 'https://a/last.jpg' },
	references: (count: number) => ({ mode: 'mref' as const, referenceImages: Array<Uint8Array>(count).fill(PNG) }),
}

/** Orders a film and waits for it; an error when its task fails. */
export async function makeFilm(adapter: AsyncMediaAdapter<VideoRequest>, request: VideoRequest): Promise<MediaResult> {
	const { vendorTaskId } = await adapter.submit(request)
	for (;;) {
		const { status, message } = await adapter.poll(vendorTaskId)
		if (status === 'succeeded') return await adapter.fetchResult(vendorTaskId)
		if (status !== 'running') throw new Error(message)
	}
}
