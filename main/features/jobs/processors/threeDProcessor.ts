import { imageTo3dModelFor, type ThreeDRequest, textTo3dModelFor, threeDAdapterFor } from '#ai'
import { resolveAssetBytes } from '../../assets/assetBytes'
import { signGenerationRefs } from '../../assets/generationRefs'
import { type JobInput, textOf } from '../jobInput'
import type { JobProcessor } from './jobProcessor'
import { makeRouteProcessor } from './routeProcessor'

const routed = makeRouteProcessor(
	({ refImageUrl }) => (textOf(refImageUrl) ? 'image-to-3d' : 'text-to-3d'),
	threeDAdapterFor,
	build3dRequest,
)

export const threeDProcessor: JobProcessor<ThreeDRequest> = {
	...routed,
	resolve: (input) => routed.resolve({ ...input, model: modelFor(input) }),
}

/**
 * A model that reads texts only gives way to its twin for pictures, else to the one that the task's route names. So does
 * one that reads pictures only: a node keeps the model of its last run, also when its picture is gone.
 */
function modelFor({ model, refImageUrl }: JobInput): string | undefined {
	const chosen = textOf(model)
	if (!chosen) return undefined
	const [twinOf, other] = textOf(refImageUrl) ? [imageTo3dModelFor, 'text-to-3d'] : [textTo3dModelFor, 'image-to-3d']
	return twinOf(chosen) ?? (chosen.includes(other) ? undefined : chosen)
}

async function build3dRequest({ prompt, format, refImageUrl }: JobInput): Promise<ThreeDRequest> {
	const picture = textOf(refImageUrl)
	return {
		prompt: String(prompt ?? ''),
		format: (textOf(format) ?? 'glb') as ThreeDRequest['format'],
		refImageUrl: picture && (await threeDReferenceUrl(picture)),
	}
}

/** Its public address, else the picture itself. */
async function threeDReferenceUrl(reference: string): Promise<string> {
	const { bytes, mimeType } = await resolveAssetBytes(reference)
	const [publicUrl] = await signGenerationRefs([reference])
	return publicUrl ?? `data:${mimeType || 'image/png'};base64,${Buffer.from(bytes).toString('base64')}`
}
