/*
 * Sends 3D jobs through the route processor, with the task chosen by whether the input has a
 * picture. The request carries that picture as a single URL, and the typed prompt only if skills
 * were applied.
 */
import { type ThreeDRequest, threeDAdapterFor } from '#ai'
import { sniffMimeType } from '../../assets/assetBytes'
import { ifSoonSigned, signGenerationRefs } from '../../assets/generationRefs'
import { readPictureForVendor } from '../../assets/pictureForVendor'
import { filledText, type JobInput, textsOf } from '../jobInput'
import type { JobProcessor } from './jobProcessor'
import { makeRouteProcessor } from './routeProcessor'

export const threeDProcessor: JobProcessor<ThreeDRequest> = makeRouteProcessor(
	({ refImageUrl }) => (filledText(refImageUrl) ? 'image-to-3d' : 'text-to-3d'),
	threeDAdapterFor,
	build3dRequest,
)

async function build3dRequest({
	prompt,
	format,
	refImageUrl,
	typedPrompt,
	appliedSkills,
}: JobInput): Promise<ThreeDRequest> {
	// An empty text counts as no picture, both here and in the choice of the task, so the two
	// agree.
	const picture = filledText(refImageUrl)
	return {
		prompt: String(prompt ?? ''),
		format: (filledText(format) ?? 'glb') as ThreeDRequest['format'],
		refImageUrl: picture && (await threeDReferenceUrl(picture)),
		typedPrompt: textsOf(appliedSkills).length > 0 ? filledText(typedPrompt) : undefined,
	}
}

/** A public URL of the picture, or a data URL that contains the picture. */
async function threeDReferenceUrl(reference: string): Promise<string> {
	// The bytes are read even if a URL follows, because `isUnfit` decides whether the URL may be
	// used.
	const { bytes, isUnfit } = await readPictureForVendor(reference, 1)
	const [publicUrl] = isUnfit ? [] : await ifSoonSigned(signGenerationRefs([reference]))
	return publicUrl ?? `data:${sniffMimeType(bytes)};base64,${Buffer.from(bytes).toString('base64')}`
}
