/*
 * Turns a job's loose input into an image request. Other fields pass through, prompt and count get
 * defaults, and the resolved references come last, so they win.
 */
import type { ImageRequest } from '#ai'
import { resolveReferenceImages } from '../../assets/referenceImages'
import { type JobInput, textsOf } from '../jobInput'

export async function buildImageRequest(input: JobInput): Promise<ImageRequest> {
	const { refImages, ...asked } = input
	const references = { refAssetUrls: textsOf(input.refAssetUrls), refImages: textsOf(refImages) }
	return {
		...asked,
		prompt: String(input.prompt ?? ''),
		n: Number(input.count ?? input.n ?? 1),
		...(await resolveReferenceImages(references)),
	}
}
