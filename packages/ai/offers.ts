import { type AiTask, type ModelCapability, nearestShape, pixelSizeOf } from '#shared'
import { films, type Given, lengths, type Offer, pictures, shapes, UP_TO } from './vendorRecord'
import { modelRecordOf, modelTaking, recordOf } from './vendors'

/** What an output is to look like, under the names that nodes store. */
export interface OutputPresets {
	aspectRatio: string
	resolution: string
	imageCount: number
	durationSec: number
	audio: boolean
}

/**
 * What the order of a film says of its output, under the names that jobs and adapters have for it. Each step from the node
 * to the vendor names all of it: what one left out would never arrive.
 */
export type FilmOutput = { ratio: string | undefined } & {
	[Name in Exclude<keyof OutputPresets, 'aspectRatio' | 'imageCount'>]: OutputPresets[Name] | undefined
}

/** The values that can be asked for; an empty list: it can't be chosen. */
export type Choices = { readonly [Name in keyof OutputPresets]: readonly OutputPresets[Name][] } & Pick<Offer, 'limits'>

const RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3']

/** Nobody knows what the models of plugins and of other services take. */
const ANY: Readonly<Partial<Record<string, Offer>>> = {
	Image: pictures({
		takes: ['words', 'references'],
		ratios: RATIOS,
		counts: UP_TO(9),
		references: { images: 14, videos: 0, audios: 0 },
	}),
	Video: films({
		takes: ['words', 'frame', 'frames', 'references'],
		ratios: RATIOS,
		framedRatios: RATIOS,
		resolutions: ['480P', '720P', '1080P'],
		seconds: lengths(4, 10),
		sound: [false, true],
		references: { images: 14, videos: 3, audios: 3 },
	}),
	'3D': { ...shapes('frame'), takes: ['words', 'frame'] },
}
const NOTHING = pictures({ ratios: [], counts: [] })

/** What a model can be asked for; one that isn't known is taken for its vendor's usual one. */
export function offerOf(type: string | undefined, modelId: string | undefined, capability: ModelCapability): Offer {
	const usual = recordOf(type).defaults[capability]
	const known = [modelId, usual].map((id) => (id ? modelRecordOf(type, id)?.offer : undefined))
	return known.find((offer) => offer !== undefined) ?? ANY[capability] ?? NOTHING
}

/** The same once this is given: a model that can't take it gives way to another. */
export function offerTaking(
	{ type, modelId }: { type?: string; modelId?: string },
	capability: ModelCapability,
	given: Given,
): Offer {
	const wanted = modelId ?? recordOf(type).defaults[capability]
	return offerOf(type, wanted && modelTaking(type, wanted, given), capability)
}

/** How many pictures can be given at once: to go by, or as frames. */
export const picturesIn = ({ takes, references }: Offer): number =>
	takes.includes('references') ? references.images : takes.includes('frames') ? 2 : takes.includes('frame') ? 1 : 0

/** The same of a model, or of who takes its place then. */
export const picturesTaken = (asked: { type?: string; modelId?: string }, capability: ModelCapability): number =>
	Math.max(
		...(['references', 'frames', 'frame'] as const).map((given) => picturesIn(offerTaking(asked, capability, given))),
	)

export const choicesOf = (offer: Offer, given: Given): Choices => ({
	aspectRatio: given === 'frame' || given === 'frames' ? offer.framedRatios : offer.ratios,
	resolution: offer.resolutions,
	imageCount: offer.counts,
	durationSec: given === 'frames' ? offer.secondsBetween : offer.seconds,
	audio: offer.sound,
	limits: offer.limits,
})

/** Those that are left beside the ratio and the resolution. */
export function choicesBeside({ aspectRatio, resolution }: Partial<OutputPresets>, choices: Choices): Choices {
	// Those of a ratio and of a resolution never meet.
	const limit = choices.limits.find((limit) => {
		return (limit.ratio ?? aspectRatio) === aspectRatio && (limit.resolution ?? resolution) === resolution
	})
	if (!limit) return choices
	const { resolutions = choices.resolution, seconds = choices.durationSec } = limit
	return { ...choices, resolution: resolutions, durationSec: seconds, limits: [] }
}

/** The shorter side that a name such as "720P" or "2K" stands for. */
function linesOf(resolution: string): number {
	const [, number, unit] = /^([\d.]+)([PK])$/i.exec(resolution) ?? []
	return Number(number) * (unit?.toUpperCase() === 'K' ? 1024 : 1) || 0
}

function nearestRatio(wanted: string, known: readonly string[]): string | undefined {
	const [width = 0, height = 0] = wanted.split(':').map(Number)
	const shape = pixelSizeOf(wanted) ?? { width, height }
	const shapes = known.filter((ratio) => ratio.includes(':'))
	return shape.width && shape.height && shapes.length > 0 ? nearestShape(shape, shapes) : known[0]
}

const FITTERS: { [Name in keyof OutputPresets]: (wanted: never, known: never) => OutputPresets[Name] | undefined } = {
	aspectRatio: (wanted: string, known: readonly string[]) =>
		known.includes(wanted) ? wanted : nearestRatio(wanted, known),
	resolution: (wanted: string, known: readonly string[]) => {
		// By their proportion: "2160P" is "4K".
		const distance = (resolution: string) => Math.abs(Math.log(linesOf(resolution) / linesOf(wanted)))
		return known.toSorted((a, b) => distance(a) - distance(b))[0]
	},
	// Rather a longer film than one that breaks off.
	durationSec: (wanted: number, known: readonly number[]) => known.find((seconds) => seconds >= wanted) ?? known.at(-1),
	imageCount: (wanted: number, known: readonly number[]) => known.findLast((count) => count <= wanted) ?? known[0],
	audio: (wanted: boolean, known: readonly boolean[]) => (known.includes(wanted) ? wanted : undefined),
}

/** The nearest that can be asked for of each value; what can't be chosen is left out. */
export function fitToChoices<Presets extends Partial<OutputPresets>>(presets: Presets, choices: Choices): Presets {
	return fitEach(presets, choicesBeside(fitEach(presets, choices), choices))
}

function fitEach<Presets extends Partial<OutputPresets>>(presets: Presets, choices: Choices): Presets {
	const fitted = Object.entries(presets).map(([name, wanted]) => {
		const key = name as keyof OutputPresets
		return [name, wanted === undefined ? undefined : FITTERS[key](wanted as never, choices[key] as never)]
	})
	return Object.fromEntries(fitted)
}

/** What an order of any kind brings, under the names that jobs have for it. */
interface Ordered {
	mode?: unknown
	refAssetUrls?: unknown
	refVideoAssetUrls?: unknown
	refAudioAssetUrls?: unknown
	imageAssetUrl?: unknown
	lastImageAssetUrl?: unknown
	/** Of a 3-D model. */
	refImageUrl?: unknown
}

const countOf = (urls: unknown): number => (Array.isArray(urls) ? urls.length : 0)

/** A picture is made after pictures, a film from them. */
export function givenOf(order: Ordered, capability: ModelCapability): Given {
	const pictures = countOf(order.refAssetUrls) + (order.imageAssetUrl || order.refImageUrl ? 1 : 0)
	if (capability === 'Image') return pictures > 0 ? 'references' : 'words'
	const others = countOf(order.refVideoAssetUrls) + countOf(order.refAudioAssetUrls)
	if (others > 0 || order.mode === 'mref') return 'references'
	if (order.lastImageAssetUrl && pictures > 0) return 'frames'
	return pictures > 1 ? 'references' : pictures === 1 ? 'frame' : 'words'
}

const GIVEN_BY_TASK: Partial<Record<AiTask, Given>> = {
	'image-to-image': 'references',
	'image-to-video': 'frame',
	'first-last-to-video': 'frames',
	'image-to-3d': 'frame',
}

export const givenFor = (task: AiTask): Given => GIVEN_BY_TASK[task] ?? 'words'
