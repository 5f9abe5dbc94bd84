import { type CanvasNode, definedOnly, videoSize, videoTaskForMode } from '#shared'
import {
	DEFAULT_MAX_REF_IMAGES,
	fitToOffer,
	maxRefAudiosFor,
	maxRefImagesFor,
	maxRefVideosFor,
	nodeModelRef,
	offerOf,
	type Runner,
	runnerOf,
} from '../models'
import { nodePrompt, textOf, unique } from '../nodeFields'
import { collectStyleRefs, styleLineOf, styleRefUrls } from '../references/styleRefs'
import { type Board, collectUpstreamUrls, manualRefs, namedRefs } from '../references/upstreamAssets'

/** What a node asks of the vendors, made from its data, what is wired into it, and the prompt just typed, if any. */

const DEFAULT_MAX_REF_MEDIA = 3

export interface ImageJobInput {
	prompt: string
	styleLine?: string
	count: number
	refAssetUrls?: string[]
	providerId?: string
	model?: string
	ratio: string
	chosenRatio?: string
	resolution?: string
}

export function buildImageJobInput(node: CanvasNode, board: Board, prompt = nodePrompt(node)): ImageJobInput {
	const { data = {} } = node
	const { providerId, modelId } = nodeModelRef(node)
	const { styleLine, pictures, stylePictures } = styleAndPictures(node, board)
	const images = unique([...pictures, ...stylePictures])
	const runner = runnerOf(node, 'text-to-image')
	const wanted = { imageCount: Number(data.imageCount ?? 1), aspectRatio: textOf(data.aspectRatio) ?? '9:16' }
	const { imageCount: count, aspectRatio: ratio } = fitToOffer(wanted, offerOf(runner.type, 'Image'))
	return definedOnly({
		prompt,
		styleLine,
		count,
		refAssetUrls: someOf(images.slice(0, maxRefImagesFor(runner.modelId ?? '', runner.type) ?? DEFAULT_MAX_REF_IMAGES)),
		providerId,
		model: modelId,
		ratio,
		chosenRatio: textOf(data.chosenRatio) && ratio,
		resolution: textOf(data.resolution),
	})
}

export interface VideoJobInput {
	prompt: string
	styleLine?: string
	durationSec: number
	size: string
	ratio: string
	providerId?: string
	model?: string
	audio?: boolean
	mode: 't2v' | 'i2v' | 'flf' | 'mref'
	refAssetUrls?: string[]
	refVideoAssetUrls?: string[]
	refAudioAssetUrls?: string[]
	imageAssetUrl?: string
	lastImageAssetUrl?: string
}

export function buildVideoJobInput(node: CanvasNode, board: Board, prompt = nodePrompt(node)): VideoJobInput {
	const { data = {} } = node
	const { providerId, modelId } = nodeModelRef(node)
	const { styleLine, pictures, stylePictures } = styleAndPictures(node, board)
	const animator = runnerOf(node, 'image-to-video')
	const references = videoReferences(node, board, { pictures, stylePictures, ...animator })
	const { type } = runnerOf(node, videoTaskForMode(references.mode))
	const wanted = {
		durationSec: Number(data.durationSec ?? data.duration ?? 5),
		aspectRatio: textOf(data.aspectRatio) ?? '9:16',
	}
	const { durationSec, aspectRatio: ratio } = fitToOffer(wanted, offerOf(type, 'Video'))
	return definedOnly({
		prompt,
		styleLine,
		durationSec,
		size: videoSize(ratio, textOf(data.resolution)),
		ratio,
		providerId,
		model: modelId,
		audio: typeof data.audio === 'boolean' ? data.audio : undefined,
		...references,
	})
}

/** They take two pictures as the first and the last frame, and no others. */
const FRAME_PAIR_MODELS = new Set(['MiniMax-Hailuo-02'])

/** Films and sounds need a model that takes them; else a first and last frame, else pictures, else the text alone. */
function videoReferences(
	node: CanvasNode,
	board: Board,
	{ pictures, stylePictures, modelId = '', type }: { pictures: string[]; stylePictures: string[] } & Runner,
): Pick<VideoJobInput, 'mode'> {
	const { videoUrls, audioUrls, upstreamImageUrl } = collectUpstreamUrls(node.id, board)
	const someImages = (urls: string[]) => someOf(urls.slice(0, maxRefImagesFor(modelId, type) ?? DEFAULT_MAX_REF_IMAGES))
	const refVideoAssetUrls = someOf(unique(videoUrls).slice(0, maxRefVideosFor(modelId) ?? DEFAULT_MAX_REF_MEDIA))
	const refAudioAssetUrls = someOf(unique(audioUrls).slice(0, maxRefAudiosFor(modelId) ?? DEFAULT_MAX_REF_MEDIA))
	if (refVideoAssetUrls || refAudioAssetUrls) {
		const refAssetUrls = someImages(unique([...pictures, ...stylePictures]))
		return definedOnly({ mode: 'mref' as const, refAssetUrls, refVideoAssetUrls, refAudioAssetUrls })
	}
	// Of pictures alone most vendors make the first and the last frame, which those of a style are not.
	const refAssetUrls = someImages(pictures)
	const lastImageAssetUrl = textOf(node.data?.lastAssetUrl)
	const imageAssetUrl = upstreamImageUrl
	if (node.data?.flf && imageAssetUrl && lastImageAssetUrl)
		return definedOnly({ mode: 'flf' as const, imageAssetUrl, lastImageAssetUrl })
	const [first, last, ...others] = pictures
	if (last && others.length === 0 && FRAME_PAIR_MODELS.has(modelId))
		return definedOnly({ mode: 'flf' as const, imageAssetUrl: first, lastImageAssetUrl: last })
	if (refAssetUrls) return definedOnly({ mode: 'i2v' as const, refAssetUrls })
	return imageAssetUrl ? definedOnly({ mode: 'i2v' as const, imageAssetUrl }) : { mode: 't2v' }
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
