import { buildJobInput, overloadOf, type Wish } from '#ai'
import { type Asset, definedOnly, nodeModelRef, textOf, textsOf } from '#shared'
import type { JobInput } from '../../../jobs/jobInput'
import { shapeOfFile } from './shapeOfFile'

/** What can be generated as a job, and its type. */
export const JOB_TYPE_BY_MODALITY = {
	image: 'image_gen',
	video: 'video_gen',
	audio: 'audio_gen',
	music: 'music_gen',
} as const
export type Modality = keyof typeof JOB_TYPE_BY_MODALITY

const REFERENCES = ['imageAssetUrl', 'refAssetUrls', 'refVideoAssetUrls', 'refAudioAssetUrls'] as const

/**
 * Replaces the node's settings by those that the agent has named. If the agent names pictures, videos or sounds, they
 * replace those that are wired into the node.
 */
function withAsked({ node, material, ...wish }: Wish, given: JobInput): Wish {
	// Empty values count as missing. An empty text for a number has become 0 by now.
	const asked = Object.fromEntries(Object.entries(given).filter(([, value]) => value !== '' && value !== 0))
	const { ratio, count, resolution, durationSec, audio, imageAssetUrl, lastImageAssetUrl } = asked
	const settings = {
		aspectRatio: ratio,
		chosenRatio: ratio,
		imageCount: count,
		resolution,
		audio,
		durationSec,
		audioDuration: durationSec,
		flf: lastImageAssetUrl ? true : asked.flf,
		lastAssetUrl: lastImageAssetUrl,
	}
	const chosen = nodeModelRef(node)
	const providerId = asked.providerId ?? chosen.providerId
	const model = asked.model ?? chosen.modelId
	const data = { ...node.data, ...definedOnly(settings), genModelKey: undefined, providerId, model }
	const firstFrame = textsOf([imageAssetUrl])
	const own = [...firstFrame, ...textsOf(asked.refAssetUrls ?? data.refFileIds)]
	const videos = textsOf(asked.refVideoAssetUrls)
	const named = {
		own,
		images: firstFrame,
		videos,
		audios: textsOf(asked.refAudioAssetUrls),
		shape: undefined,
		shapedBy: firstAsset('image', own) ?? firstAsset('video', videos),
	}
	const isNamed = REFERENCES.some((name) => asked[name] !== undefined)
	return { ...wish, node: { ...node, data }, material: { ...material, ...(isNamed && named) } }
}

const firstAsset = (kind: Asset['kind'], [assetUrl]: string[]): Asset | undefined =>
	assetUrl === undefined ? undefined : { kind, assetUrl }

/** Builds the input as the node's button does. Throws if the model can't take the node's references. */
export async function buildGenerationInput(modality: Modality, nodeWish: Wish, asked: JobInput): Promise<JobInput> {
	const { material, ...rest } = withAsked(nodeWish, asked)
	const shape = (material.shapedBy && (await shapeOfFile(material.shapedBy))) ?? material.shape
	const wish = { ...rest, material: { ...material, shape } }
	const capability = modality === 'video' ? 'Video' : modality === 'image' ? 'Image' : undefined
	const overload = capability && overloadOf(wish, capability)
	if (overload) throw new Error(overloadText(overload))
	const input: JobInput = buildJobInput(JOB_TYPE_BY_MODALITY[modality], wish)
	const [imageAssetUrl, lastImageAssetUrl] = [textOf(asked.imageAssetUrl), textOf(asked.lastImageAssetUrl)]
	if (modality !== 'video' || !(imageAssetUrl || lastImageAssetUrl)) return input
	// `buildJobInput` may list a picture that the agent names as a frame among the references. Here it becomes the frame.
	const others = textsOf(input.refAssetUrls).filter((url) => url !== imageAssetUrl)
	const frames = definedOnly({ imageAssetUrl, lastImageAssetUrl })
	return definedOnly({ ...input, ...frames, refAssetUrls: others.length > 0 ? others : undefined })
}

const overloadText = ({ fault, gaps: { model, count, cap } }: NonNullable<ReturnType<typeof overloadOf>>) =>
	fault === 'noMedia'
		? `${model} can't go by the videos or sounds that lead to this video`
		: `${model} takes ${cap} images at most, and ${count} lead to this node`
