// @vitest-environment jsdom
import { describe, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode } from '#shared'
import { buildJobInput } from '#vendors'
import { answerPages } from '../../../tests/answerPages'
import { registerNodes } from '..'
import { type KnownProvider, parseModelKey, useRunners } from '../models'
import { loadFileShape } from '../references/fileShapes'
import { materialOf, namedRefs, type WiredNodes } from '../references/upstreamAssets'
import { buildNGridRequest } from './composerRequests'
import { wishOf } from './enqueueOrder'

// Runs while the module loads, because the builders below look up a node's kind by its type.
registerNodes()

/**
 * Neither helper passes a prompt, so the orders use the one in the node's data.
 */
const buildImageJobInput = (target: CanvasNode, board: WiredNodes) => buildJobInput('image_gen', wishOf(target, board))
const buildVideoJobInput = (target: CanvasNode, board: WiredNodes) => buildJobInput('video_gen', wishOf(target, board))

/**
 * Nodes are squares of 1 by 1 unless a test spreads other sizes over them, which matters wherever
 * a shape is derived from a node's box.
 */
const node = (id: string, type: string, data: Record<string, unknown> = {}): CanvasNode =>
	({ id, type, label: id, description: '', x: 0, y: 0, width: 1, height: 1, layerId: '', data }) as CanvasNode
/**
 * The address is the same as `url(id)`, so a wired picture and a reference in `refFileIds` can be
 * duplicates of each other.
 */
const picture = (id: string) => node(id, 'image', { imageUrl: `vellora-asset://asset/${id}.png` })
const url = (id: string) => `vellora-asset://asset/${id}.png`

/** A board on which the other nodes are wired into the first one, in this order. */
const wired = (target: CanvasNode, ...sources: CanvasNode[]) => ({
	nodes: [target, ...sources],
	edges: sources.map((source) => ({ id: `e${source.id}`, sourceId: source.id, targetId: target.id }) as CanvasEdge),
})

/**
 * Not even the ordered node is on this board, so its order can only come from its own data.
 */
const NOTHING = { nodes: [], edges: [] }

/**
 * With `useCoverAsRef` the cover counts as a reference picture too. The tests tell apart the
 * orders that send it from those that take only the style's words.
 */
const style = node('s', 'style', {
	positivePrompt: 'watercolor',
	negativePrompt: 'photo',
	coverAssetUrl: url('cover'),
	useCoverAsRef: true,
})

/** The providers of these tests. The app doesn't know the models of "other". */
const providers = [
	{ id: 'site', type: 'doubao-web' },
	{ id: 'mm', type: 'minimax' },
	{ id: 'agnes', type: 'agnes' },
	{ id: 'other', type: 'painter' },
] as KnownProvider[]
// The store is shared by all tests in this file, so a test that changes more of it has to put that
// back.
useRunners.setState({ providers })

describe('a picture', () => {
	test('goes by its own references first, then the wired ones, each once, and by the style', () => {
		// `a` is both an own reference and a wired one. It is sent once, in its earlier place, so
		// the order is a, b, cover although b is wired before a. The space after "a cat" stays,
		// and the resolution isn't sent.
		const target = node('t', 'image', { prompt: 'a cat ', imageCount: 4, refFileIds: [url('a')], resolution: '2K' })
		expect(buildImageJobInput(target, wired(target, picture('b'), picture('a'), style))).toEqual({
			prompt: 'a cat ',
			styleLine: 'Style: watercolor. Avoid: photo.',
			count: 4,
			refAssetUrls: [url('a'), url('b'), url('cover')],
		})
	})

	test('keeps the shape of the pictures that it is made after, unless somebody has chosen one', () => {
		const ratioOf = (data: object, ...sources: CanvasNode[]) => {
			const target = node('t', 'image', { aspectRatio: '1:1', ...data })
			const { ratio, chosenRatio } = buildImageJobInput(target, wired(target, ...sources))
			return [ratio, chosenRatio]
		}
		expect(ratioOf({})).toEqual(['1:1', undefined])
		// `aspectRatio` alone gives way to a wired picture. Only `chosenRatio` marks a ratio as
		// somebody's choice, which the next line shows to win over the picture.
		expect(ratioOf({}, picture('a'))).toEqual([undefined, undefined])
		expect(ratioOf({ chosenRatio: '1:1' }, picture('a'))).toEqual(['1:1', '1:1'])
	})

	test('made after the photo in its own node keeps the shape of that', () => {
		// The node's box of 300 by 200 gives 3:2, but only while the photo is among its
		// references. Without that, the stored 9:16 counts.
		const data = { genModelKey: 'agnes::any', aspectRatio: '9:16', assetUrls: [url('photo')] }
		const ratioOf = (refFileIds: string[]) => {
			const target = { ...node('t', 'image', { ...data, refFileIds }), width: 300, height: 200 }
			return buildImageJobInput(target, wired(target)).ratio
		}
		expect([ratioOf([url('photo')]), ratioOf([])]).toEqual(['3:2', '9:16'])
	})

	test('sends no more references than its model takes', () => {
		// Twenty pictures exceed both limits below, so each count is the limit itself: 14 without
		// a chosen model, 10 for the chosen one.
		const many = Array.from({ length: 20 }, (_, index) => picture(`p${index}`))
		const refsOf = (data: Record<string, unknown>) => {
			const target = node('t', 'image', data)
			return buildImageJobInput(target, wired(target, ...many)).refAssetUrls?.length
		}
		expect(refsOf({})).toBe(14)
		expect(refsOf({ genModelKey: 'site::seedream-4.5' })).toBe(10)
	})

	test('goes by as much of a mood board as there is room for beside the product and the style', () => {
		// The library's first picture takes its place among the wired ones, and the rest only fill
		// up. Of 10 places, the first, the product and the cover use 3, which leaves 7 for the
		// other 19.
		const [first = '', ...more] = Array.from({ length: 20 }, (_, index) => url(`mood${index}`))
		const board = node('m', 'asset_library', { imageUrl: first, fileIds: [first, ...more] })
		const target = node('t', 'image', { genModelKey: 'site::seedream-4.5' })
		const sources = wired(target, board, picture('product'), style)
		expect(buildImageJobInput(target, sources).refAssetUrls).toEqual([
			first,
			url('product'),
			url('cover'),
			...more.slice(0, 7),
		])
		// No style is wired in here, so 8 places are left over. The model is stored in two fields
		// instead of one `genModelKey`.
		const collage = node('c', 'ngrid_image', { providerId: 'site', model: 'seedream-4.5' })
		expect(buildNGridRequest(collage, wired(collage, board, picture('product'))).refAssetUrls).toEqual([
			first,
			url('product'),
			...more.slice(0, 8),
		])
		// A library counts as one reference however many pictures it holds, so the product is
		// "Image2" and not "Image21".
		expect(namedRefs(target, sources).images).toMatchObject([{ library: { length: 20 } }, { name: 'Image2' }])
		// A film doesn't get the rest of the library, only its first picture.
		const film = node('f', 'video')
		expect(buildVideoJobInput(film, wired(film, board, picture('product'))).refAssetUrls).toEqual([
			first,
			url('product'),
		])
	})
})

test('who makes films from pictures by default is asked for its own lengths, with as many pictures as it takes', () => {
	// The node names no model, so this route decides. Its model takes one picture, so b is
	// dropped, and the 5 seconds become 10.
	useRunners.setState({ routes: { 'image-to-video': { providerId: 'site', modelId: 'seedance-2.0' } } })
	const target = node('t', 'video', { durationSec: 5 })
	const order = buildVideoJobInput(target, wired(target, picture('a'), picture('b')))
	// Reset before the assertion, so that a failure there doesn't leave the route to later tests.
	useRunners.setState({ routes: {} })
	expect(order).toMatchObject({ mode: 'i2v', durationSec: 10, refAssetUrls: [url('a')] })
})

describe('a film', () => {
	const film = node('film', 'video', { videoUrl: 'vellora-asset://asset/film.mp4' })
	// Asks for a film that ends on z. That holds with a picture as first frame, but a wired film
	// takes precedence: the order becomes `mref` and z isn't sent. The style's cover is sent only
	// in `mref`, since elsewhere it could become a frame.
	const last = { flf: true, lastAssetUrl: url('z') }
	test.each([
		{ data: {}, sources: [], sends: { mode: 't2v' } },
		{ data: {}, sources: [picture('a'), style], sends: { mode: 'i2v', refAssetUrls: [url('a')] } },
		{
			data: { genModelKey: 'mm::MiniMax-Hailuo-02' },
			sources: [picture('a'), picture('b')],
			sends: { mode: 'flf', imageAssetUrl: url('a'), lastImageAssetUrl: url('b') },
		},
		{
			data: last,
			sources: [picture('a')],
			sends: { mode: 'flf', imageAssetUrl: url('a'), lastImageAssetUrl: url('z') },
		},
		{
			data: last,
			sources: [film, picture('a'), style],
			sends: {
				mode: 'mref',
				refAssetUrls: [url('a'), url('cover')],
				refVideoAssetUrls: ['vellora-asset://asset/film.mp4'],
			},
		},
	])('$sends.mode', ({ data, sources, sends }) => {
		const target = node('t', 'video', data)
		const { prompt, styleLine, providerId, model, ...asked } = buildVideoJobInput(target, wired(target, ...sources))
		// Everything but the references is taken out, so the exact comparison fails if the order
		// carries a reference field too many.
		const { durationSec, size, ratio, resolution, audio, ...references } = asked
		expect(references).toEqual(sends)
	})

	// The boxes stand for the files' shapes: 300 by 200 is 3:2, and 320 by 180 is 16:9.
	const landscape = { ...picture('a'), width: 300, height: 200 }
	const wide = { ...film, width: 320, height: 180 }
	const song = node('song', 'audio', { audioUrl: 'vellora-asset://asset/song.mp3' })
	test.each([
		['its first frame', {}, [landscape], '3:2'],
		['the ratio that somebody has chosen', { chosenRatio: '9:16' }, [landscape], '9:16'],
		['the first of several pictures', {}, [landscape, picture('b')], '3:2'],
		['its first picture, also after a film', {}, [wide, landscape], '3:2'],
		['the film that it goes by', {}, [wide], '16:9'],
		['its own ratio, with a sound alone', {}, [song], '9:16'],
	])('has the shape of %s', (_what, data, sources, ratio) => {
		// 9:16 is the fallback, so a case that expects something else shows that a source or a
		// choice has replaced it.
		const target = node('t', 'video', { aspectRatio: '9:16', ...data })
		expect(buildVideoJobInput(target, wired(target, ...sources)).ratio).toBe(ratio)
	})

	test('has the shape that its first picture will have, which is still being made after a photo', () => {
		const atWork = { status: 'active', jobId: 'j', aspectRatio: '1:1' }
		const ratioAfter = (data: object) => {
			const target = node('t', 'video', { aspectRatio: '9:16' })
			// The square box and the stored 1:1 are what the picture has now. The photo wired into
			// it, at 3:2, tells what it will have, unless a ratio was chosen.
			const drawn = { ...node('drawn', 'image', { ...atWork, ...data }), width: 180, height: 180 }
			const { nodes, edges } = wired(target, drawn, picture('b'))
			// The second wire leads from `drawn` to itself, so the search for a shape must also
			// come to an end on a loop.
			const wires = [landscape, drawn].map(({ id }) => ({ id, sourceId: id, targetId: 'drawn' }) as CanvasEdge)
			return buildVideoJobInput(target, { nodes: [...nodes, landscape], edges: [...edges, ...wires] }).ratio
		}
		expect(ratioAfter({})).toBe('3:2')
		expect(ratioAfter({ chosenRatio: '1:1' })).toBe('1:1')
	})

	// The box of 280 by 220 is not 16:9, so the expected ratio can only come from the file.
	const library = (url: string, kind: 'image' | 'video') => {
		const data = { fileIds: [url], kinds: [kind], [`${kind}Url`]: url }
		return { ...node('library', 'asset_library', data), width: 280, height: 220 }
	}
	test.each([
		['a picture in a library, also where that could not be read at first', {}, [library(url('a'), 'image')]],
		['the first picture that the user gave it without a wire', { refFileIds: [url('b'), url('c')] }, []],
		['a film that only ffmpeg can read', {}, [library('vellora-asset://asset/hevc.mp4', 'video')]],
	])('has the shape of %s', async (_what, data, sources) => {
		// Stands in for the main process. jsdom gives films no size, so theirs has to come from
		// this answer.
		answerPages({ video: { facts: () => ({ durationSec: 4, width: 1920, height: 1080, isHeard: true }) } })
		vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockReturnValue(1920)
		vi.spyOn(HTMLImageElement.prototype, 'naturalHeight', 'get').mockReturnValue(1080)
		for (const media of [HTMLImageElement.prototype, HTMLMediaElement.prototype])
			vi.spyOn(media as HTMLImageElement, 'src', 'set').mockImplementation(function (this: HTMLElement) {
				// Both events are sent because pictures wait for `load` and films for
				// `loadedmetadata`. They fire while `src` is being set, so the handlers must be
				// attached before that, as in `heightRatioOf`.
				this.dispatchEvent(new Event('load'))
				this.dispatchEvent(new Event('loadedmetadata'))
			})
		const target = node('t', 'video', { aspectRatio: '9:16', ...data })
		const board = wired(target, ...sources)
		const { shapedBy } = materialOf(target, board)
		// The first reading of a picture's width gives 0, which counts as unreadable. The second
		// load must therefore try again instead of keeping the failure. Films don't use this
		// value.
		vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockReturnValueOnce(0)
		await loadFileShape(shapedBy)
		await loadFileShape(shapedBy)
		expect(buildVideoJobInput(target, board).ratio).toBe('16:9')
	})

	test.each([
		['other::any', { durationSec: 8, ratio: '3:2', resolution: '1080P', size: '1620x1080', audio: true }],
		['site::seedance-2.0', { durationSec: 10, ratio: '4:3', size: '960x720' }],
		// With this resolution the model only makes films of one length.
		['mm::MiniMax-Hailuo-02', { durationSec: 6, resolution: '1080P' }],
	])('of %s is asked for in the nearest values that there are, all of which are sent', (genModelKey, sends) => {
		// The first model gets these values unchanged, with a size of 1080 × 3 / 2 = 1620 by 1080.
		// The second has no 3:2, so it gets 4:3, which at a height of 720 is 960 wide.
		const chosen = { aspectRatio: '3:2', resolution: '1080P', durationSec: 8, audio: true }
		const target = node('t', 'video', { genModelKey, ...chosen })
		const { prompt, providerId, model, mode, ...asked } = buildVideoJobInput(target, wired(target))
		expect(asked).toEqual(sends)
	})

	test.each([
		['5:4', undefined, '960x720'],
		['16:9', '1080P', '1920x1080'],
		['9:16', '480P', '480x854'],
		['1:1', '720P', '720x720'],
	])('%s at %s is %s', (aspectRatio, resolution, size) => {
		// The length is stored as `duration` here and still arrives as `durationSec`. Without a
		// resolution the short side is 720, and 5:4 becomes 4:3. At 480P, 480 × 16 / 9 is 853.3,
		// which is sent as 854.
		const target = node('t', 'video', { aspectRatio, resolution, duration: 10 })
		expect(buildVideoJobInput(target, wired(target))).toMatchObject({ size, durationSec: 10 })
	})
})

// Unknown voices fall back to the default one, a speed of 3 is cut to 2, and a speed that isn't a
// number is left out. A measured `audioDuration` of 8 wins over the 20 seconds asked for.
test.each([
	[{}, { voice: 'male-qn-qingse', speed: 1, durationSec: 15 }],
	[
		{ voice: 'narrator', speed: '1.25x', durationSec: 20, audioDuration: 8 },
		{ voice: 'presenter_male', speed: 1.25, durationSec: 8 },
	],
	[
		{ voice: 'female-shaonv', speed: 3 },
		{ voice: 'female-shaonv', speed: 2 },
	],
	[{ voice: 'ai-music', speed: 'fast' }, { voice: 'male-qn-qingse' }],
])('a sentence is spoken as %j say', (data, spoken) => {
	const request = buildJobInput('audio_gen', wishOf(node('t', 'audio', { prompt: 'Run!', ...data }), NOTHING))
	// 15 seconds is the default length, which a row overrides by naming its own.
	expect(request).toEqual({ durationSec: 15, prompt: 'Run!', ...spoken })
})

test('a song is made of its prompt alone, by the model of its node', () => {
	// The helper also uses the id as label, so the empty prompt below shows that the label "Song"
	// doesn't slip in.
	const song = node('Song', 'gen_music', { providerId: 'mm', model: 'music-2.6' })
	expect(buildJobInput('music_gen', wishOf(song, NOTHING))).toEqual({
		prompt: '',
		durationSec: 30,
		providerId: 'mm',
		model: 'music-2.6',
	})
})

test('a composed picture goes by every picture wired in, and by the words of a style', () => {
	// The style's cover is missing from the references although `useCoverAsRef` is set, as it
	// would become a part of the picture.
	const target = node('t', 'ngrid_image')
	expect(buildNGridRequest(target, wired(target, picture('a'), style, picture('b')))).toEqual({
		prompt: '',
		styleLine: 'Style: watercolor. Avoid: photo.',
		ratio: '1:1',
		resolution: '2K',
		refAssetUrls: [url('a'), url('b')],
	})
})

test('a model key falls apart at its first double colon', () => {
	// The model's id may itself contain "::" or "/", so only the first separator counts. Both
	// sides of it must be non-empty.
	expect(parseModelKey('groq::a::b/c')).toEqual({ providerId: 'groq', modelId: 'a::b/c' })
	for (const broken of ['::a', 'a::', 'a', '', undefined]) expect(parseModelKey(broken)).toBeUndefined()
})
