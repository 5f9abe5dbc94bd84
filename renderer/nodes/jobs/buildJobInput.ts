import { type CanvasNode, definedOnly, TASK_BY_JOB_TYPE, videoSize, videoTaskForMode } from '#shared'
import { givenOf, offerOf, offerTaking } from '#vendors'
import { nodeModelRef, picturesFor, type Runner, runnerOf } from '../models'
import { nodePrompt, textOf, unique } from '../nodeFields'
import { collectStyleRefs, styleLineOf, styleRefUrls } from '../references/styleRefs'
import { type Board, collectUpstreamUrls, manualRefs, namedRefs } from '../references/upstreamAssets'
import { outputOf } from './outputOf'

/** What a node asks of the vendors, made from its data, what is wired into it, and the prompt just typed, if any. */

export interface ImageJobInput {
	prompt: string
	styleLine?: string
	count: number
	refAssetUrls?: string[]
	providerId?: string
	model?: string
	ratio?: string
	chosenRatio?: string
	resolution?: string
}

export function buildImageJobInput(node: CanvasNode, board: Board, prompt = nodePrompt(node)): ImageJobInput {
	const { providerId, modelId } = nodeModelRef(node)
	const { styleLine, pictures, stylePictures } = styleAndPictures(node, board)
	const most = picturesFor(runnerOf(node, 'image-to-image'), 'Image')
	const refAssetUrls = someOf(unique([...pictures, ...stylePictures]).slice(0, most))
	const task = TASK_BY_JOB_TYPE.image_gen({ refAssetUrls })
	const {
		aspectRatio,
		resolution,
		imageCount = 1,
	} = outputOf(node, board, task, givenOf({ refAssetUrls }, 'Image')).presets
	const ratio = textOf(aspectRatio)
	return definedOnly({
		prompt,
		styleLine,
		count: imageCount,
		refAssetUrls,
		providerId,
		model: modelId,
		ratio,
		chosenRatio: textOf(node.data?.chosenRatio) && ratio,
		resolution,
	})
}

interface VideoReferences {
	mode: 't2v' | 'i2v' | 'flf' | 'mref'
	refAssetUrls?: string[]
	refVideoAssetUrls?: string[]
	refAudioAssetUrls?: string[]
	imageAssetUrl?: string
	lastImageAssetUrl?: string
}

export interface VideoJobInput extends VideoReferences {
	prompt: string
	styleLine?: string
	durationSec?: number
	size?: string
	ratio?: string
	resolution?: string
	providerId?: string
	model?: string
	audio?: boolean
}

export function buildVideoJobInput(node: CanvasNode, board: Board, prompt = nodePrompt(node)): VideoJobInput {
	const { providerId, modelId } = nodeModelRef(node)
	const { styleLine, pictures, stylePictures } = styleAndPictures(node, board)
	const animator = runnerOf(node, 'image-to-video')
	const references = videoReferences(node, board, { pictures, stylePictures, animator })
	const output = outputOf(node, board, videoTaskForMode(references.mode), givenOf(references, 'Video'))
	const { aspectRatio: ratio, resolution, durationSec, audio } = output.presets
	return definedOnly({
		prompt,
		styleLine,
		durationSec,
		// Plugins know no other name for it.
		size: ratio?.includes(':') ? videoSize(ratio, resolution) : undefined,
		ratio,
		resolution,
		providerId,
		model: modelId,
		audio,
		...references,
	})
}

interface GivenPictures {
	pictures: string[]
	stylePictures: string[]
	/** Who makes films of pictures for the node. */
	animator: Runner
}

/** Films and sounds need a model that takes them; else a first and last frame, else pictures, else the text alone. */
function videoReferences(
	node: CanvasNode,
	board: Board,
	{ pictures, stylePictures, animator }: GivenPictures,
): VideoReferences {
	const { videoUrls, audioUrls, upstreamImageUrl } = collectUpstreamUrls(node.id, board)
	const someImages = (urls: string[]) => someOf(urls.slice(0, picturesFor(animator, 'Video')))
	const { videos, audios } = offerTaking(animator, 'Video', 'references').references
	const refVideoAssetUrls = someOf(unique(videoUrls).slice(0, videos))
	const refAudioAssetUrls = someOf(unique(audioUrls).slice(0, audios))
	if (refVideoAssetUrls || refAudioAssetUrls) {
		const refAssetUrls = someImages(unique([...pictures, ...stylePictures]))
		return definedOnly({ mode: 'mref' as const, refAssetUrls, refVideoAssetUrls, refAudioAssetUrls })
	}
	const lastImageAssetUrl = textOf(node.data?.lastAssetUrl)
	if (node.data?.flf && upstreamImageUrl && lastImageAssetUrl)
		return { mode: 'flf', imageAssetUrl: upstreamImageUrl, lastImageAssetUrl }
	const [first, last, ...others] = pictures
	const { takes } = offerOf(animator.type, animator.modelId, 'Video')
	if (last && others.length === 0 && takes.includes('frames') && !takes.includes('references'))
		return { mode: 'flf', imageAssetUrl: first, lastImageAssetUrl: last }
	// A style's own picture would become a frame.
	const refAssetUrls = someImages(pictures)
	return refAssetUrls ? { mode: 'i2v', refAssetUrls } : { mode: 't2v' }
}

export interface Model3dRequest {
	prompt: string
	styleLine?: string
	format: 'glb' | 'obj' | 'fbx'
	refImageUrl?: string
	providerId?: string
	model?: string
}

export function buildModel3dRequest(node: CanvasNode, board: Board, prompt = nodePrompt(node)): Model3dRequest {
	const { providerId, modelId } = nodeModelRef(node)
	// The model takes the shape of the picture, which that of a style is not.
	const { styleLine, pictures } = styleAndPictures(node, board)
	return definedOnly({
		prompt,
		styleLine,
		format: (textOf(node.data?.format) ?? 'glb') as Model3dRequest['format'],
		refImageUrl: pictures[0],
		providerId,
		model: modelId,
	})
}

export function buildNGridRequest(node: CanvasNode, board: Board) {
	const { data = {} } = node
	const { providerId, modelId } = nodeModelRef(node)
	return definedOnly({
		prompt: textOf(data.prompt) ?? '',
		ratio: textOf(data.aspectRatio) ?? '1:1',
		chosenRatio: textOf(data.chosenRatio),
		resolution: textOf(data.resolution) ?? '2K',
		providerId,
		model: modelId,
		refAssetUrls: collectUpstreamUrls(node.id, board).imageUrls,
	})
}

/** What a style node asks for to redraw a picture: its own one, else the first that is wired into it. */
export function buildStyleRequest({ id, data = {} }: CanvasNode, board: Board) {
	const upstreamAssetUrl = textOf(data.upstreamAssetUrl) ?? collectUpstreamUrls(id, board).upstreamImageUrl
	return {
		prompt: String(data.positivePrompt ?? data.stylePrompt ?? '').trim(),
		ratio: textOf(data.aspectRatio),
		resolution: textOf(data.resolution) ?? '2K',
		upstreamAssetUrl,
		refAssetUrls: upstreamAssetUrl ? [upstreamAssetUrl] : [],
	}
}

/** The words and the pictures of the node's style, and the pictures that it goes by itself: its own, then wired ones. */
function styleAndPictures(node: CanvasNode, board: Board) {
	const styles = collectStyleRefs(node.id, board)
	const pictures = namedRefs(node.id, board, manualRefs(node)).images.map((image) => image.assetUrl)
	return { styleLine: styleLineOf(styles), pictures, stylePictures: styleRefUrls(styles) }
}

const someOf = <Item>(list: Item[]): Item[] | undefined => (list.length > 0 ? list : undefined)
