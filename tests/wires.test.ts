// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { blankShot, type CanvasEdge, type CanvasNode, type ShotRecord } from '#shared'
import { whyOnlyLine } from '../renderer/canvas/connections/wires'
import { setBoard } from '../renderer/canvas/store'
import { registerNodes } from '../renderer/nodes'
import { compositeAssets, compositeInputs } from '../renderer/nodes/composite/compositeInputs'
import { buildNGridRequest, buildStyleRequest } from '../renderer/nodes/jobs/composerRequests'
import { generationOf, kindOfType } from '../renderer/nodes/kinds/nodeKinds'
import { type KnownProvider, useRunners } from '../renderer/nodes/models'
import { assetsOfPost, postMedia, publishSettings, upstreamMedia } from '../renderer/nodes/publish/publishData'
import { sourceNodes } from '../renderer/nodes/references/upstreamAssets'
import { pictureOfShot } from '../renderer/storyboard/pictureOfShot'
import { buildParsePayload, collectScriptSources } from '../renderer/storyboard/scriptSources'

// Checks that `whyOnlyLine` tells the truth about wires: it must give a reason exactly for those
// that leave the target's order unchanged. For each type in `ORDERS`, the order is built without
// sources and then with one source from `SOURCES` at a time. A source whose order differs from the
// empty one carries something. The last test checks the order in which a composite's inputs are
// listed. Nodes and routes are set up once, before the tests, and shared by them.
registerNodes()
const painter = { providerId: 'site', modelId: 'seedream-4.5' }
const routes = { 'text-to-image': painter, 'image-to-image': painter }
// Both tasks lead to the same model, so a picture that turns one task into the other doesn't
// change the order merely by changing the model.
useRunners.setState({ providers: [{ id: 'site', type: 'doubao-web' }] as KnownProvider[], routes })

const url = (name: string) => `vellora-asset://asset/${name}`
const node = (id: string, type: string, data: object = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 320, height: 180, layerId: '', data: { ...data } }
}

const shot = { id: 'shot', desc: 'Rain', chars: [] as string[], heading: '', parsed: blankShot() } as ShotRecord

/** A node of each type with all the content that it can have. */
const SOURCES = [
	node('text', 'prompt', { text: 'A cat on a roof' }),
	node('picture', 'image', { imageUrl: url('cat.png') }),
	node('film', 'video', { videoUrl: url('run.mp4') }),
	node('sound', 'audio', { audioUrl: url('wind.mp3') }),
	node('song', 'gen_music', { prompt: 'Rain', assetUrl: url('rain.mp3') }),
	node('model', 'model3d', { modelUrl: url('cat.glb') }),
	node('collage', 'ngrid_image', { prompt: 'Both' }),
	node('composite', 'video_composite', { mode: 'concat' }),
	node('storyboard', 'script', { rawText: 'INT. ROOF' }),
	node('style', 'style', { positivePrompt: 'film noir', coverAssetUrl: url('noir.png'), useCoverAsRef: true }),
	node('pictures', 'asset_library', { imageUrl: url('dog.png') }),
	node('films', 'asset_library', { videoUrl: url('dog.mp4') }),
	node('mood', 'asset_library', {
		...{ videoUrl: url('sky.mp4'), fileIds: [url('sky.mp4'), url('sky.png')], kinds: ['video', 'image'] },
	}),
	node('sounds', 'asset_library', { audioUrl: url('dog.mp3') }),
	node('post', 'publish', { title: 'Cats' }),
]

type Order = (target: CanvasNode, board: { nodes: CanvasNode[]; edges: CanvasEdge[] }) => unknown

/**
 * Works only for types whose kind has a generation. Just the request is compared, not the other
 * things that `order` returns.
 */
const generation: Order = (target, board) => generationOf(kindOfType(target.type))!.order(target, board).request
/**
 * Both orders are then `undefined` and equal, so no source carries anything. `whyOnlyLine` must
 * give a reason for every wire into such a node.
 */
const nothing: Order = () => undefined

/** What is ordered for each type of node. */
const ORDERS: Record<string, Order> = {
	prompt: nothing,
	asset_library: nothing,
	image: generation,
	video: generation,
	audio: generation,
	gen_music: generation,
	model3d: generation,
	ngrid_image: buildNGridRequest,
	style: buildStyleRequest,
	// The key `storyboard` must stay the id of the script node in `SOURCES`, or that node would
	// have no films to lend. Both layouts are returned, so a wire counts if it changes either of
	// them.
	video_composite({ id }, board) {
		const assets = compositeAssets(sourceNodes(id, board), new Map([['storyboard', [url('shot.mp4')]]]))
		return [compositeInputs(assets, 'grid'), compositeInputs(assets, 'concat')]
	},
	// `pictureOfShot` is not handed the board, so it is put into the store first. The script's
	// wires can matter in two ways, for the text to parse or for the picture of a shot, and both
	// are in the result.
	script({ id }, board) {
		setBoard(board)
		const picture = pictureOfShot(shot, { slot: 0, frames: {}, ratio: '16:9' })
		return [buildParsePayload('', collectScriptSources(sourceNodes(id, board))), picture]
	},
	publish: (target, board) =>
		postMedia(upstreamMedia(assetsOfPost(sourceNodes(target.id, board))), publishSettings(target)),
}

test.each(Object.keys(ORDERS))(
	'into %s nodes, the wires that are more than a line are those that change what is ordered',
	(type) => {
		const target = node('target', type, { prompt: 'Here' })
		const orderWith = (...sources: CanvasNode[]) => {
			const edges = sources.map(({ id }) => ({ id: `to-${id}`, sourceId: id, targetId: target.id }) as CanvasEdge)
			// Compared as text, so the order of lists counts, while properties that are
			// `undefined` make no difference.
			return JSON.stringify(ORDERS[type]!(target, { nodes: [target, ...sources], edges }))
		}
		// The source is the only one wired, so nothing else can hide or cause the change.
		const isCarrying = (source: CanvasNode) => orderWith(source) !== orderWith()
		const carrying = SOURCES.filter(isCarrying).map(({ id }) => id)
		// No reason means that the wire is promised to carry something. Both lists are filtered
		// from `SOURCES`, so they have the same order and can be compared directly.
		const promised = SOURCES.filter((source) => !whyOnlyLine(source, target)).map(({ id }) => id)
		expect(promised).toEqual(carrying)
	},
)

test('an overview shows the whole of a mood board, in the order in which its inputs are numbered', () => {
	const product = node('product', 'image', { imageUrl: url('shoe.png') })
	// The mood board is wired first and lists its film before its picture.
	const assets = compositeAssets([SOURCES.find(({ id }) => id === 'mood')!, product], new Map())
	const shown = assets.map(({ assetUrl }) => assetUrl)
	// Pictures come before films across all sources: `sky.png` of the board, then `shoe.png` of
	// the product, and `sky.mp4` last, although it is first in `fileIds`.
	expect(shown).toEqual(['sky.png', 'shoe.png', 'sky.mp4'].map(url))
	// The inputs must keep this same order, or a number would point to another file than the one
	// shown.
	expect(compositeInputs(assets, 'grid').assetUrls).toEqual(shown)
})
