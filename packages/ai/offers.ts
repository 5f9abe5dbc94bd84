import { type AiTask, type ModelCapability, nearestShape, pixelSizeOf } from '#shared'
import { countsUpTo, films, type Given, lengths, type Offer, pictures, threeDModels } from './vendorRecord'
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
 * The output settings in an order for a film, under the names that jobs and adapters use. Every step between the node
 * and the vendor must name all of them, because a setting that one step leaves out would never arrive.
 */
export type FilmOutput = { ratio: string | undefined } & {
	[Name in Exclude<keyof OutputPresets, 'aspectRatio' | 'imageCount'>]: OutputPresets[Name] | undefined
}

/** The values that users can choose for each setting. An empty list means that there is no choice. */
export type Choices = { readonly [Name in keyof OutputPresets]: readonly OutputPresets[Name][] } & Pick<Offer, 'limits'>

const RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3']

/** What is offered if neither the model nor its vendor's default model has a record. */
const ANY: Readonly<Partial<Record<string, Offer>>> = {
	Image: pictures({
		takes: ['words', 'references'],
		ratios: RATIOS,
		counts: countsUpTo(9),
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
	'3D': { ...threeDModels('frame'), takes: ['words', 'frame'] },
}
const NOTHING = pictures({ ratios: [], counts: [] })

/** What the model offers. An unknown model is treated like its vendor's default model. */
export function offerOf(type: string | undefined, modelId: string | undefined, capability: ModelCapability): Offer {
	const usual = recordOf(type).defaults[capability]
	const known = [modelId, usual].map((id) => (id ? modelRecordOf(type, id)?.offer : undefined))
	return known.find((offer) => offer !== undefined) ?? ANY[capability] ?? NOTHING
}

/** What the model offers for an order that contains `given`, or what a stand-in offers if only that one takes it. */
export function offerTaking(
	{ type, modelId }: { type?: string; modelId?: string },
	capability: ModelCapability,
	given: Given,
): Offer {
	const wanted = modelId ?? recordOf(type).defaults[capability]
	return offerOf(type, wanted && modelTaking(type, wanted, given), capability)
}

/** How many pictures an order can contain, as references or as frames. */
export const picturesIn = ({ takes, references }: Offer): number =>
	takes.includes('references') ? references.images : takes.includes('frames') ? 2 : takes.includes('frame') ? 1 : 0

/** The most pictures that an order can contain, whether the model or a stand-in makes the output. */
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

/** The choices that remain for this ratio and this resolution. */
export function choicesBeside({ aspectRatio, resolution }: Partial<OutputPresets>, choices: Choices): Choices {
	// No model has both a limit for a ratio and one for a resolution, so at most one limit applies.
	const limit = choices.limits.find((limit) => {
		return (limit.ratio ?? aspectRatio) === aspectRatio && (limit.resolution ?? resolution) === resolution
	})
	if (!limit) return choices
	const { resolutions = choices.resolution, seconds = choices.durationSec } = limit
	return { ...choices, resolution: resolutions, durationSec: seconds, limits: [] }
}

/** Turns a name such as "720P" or "2K" into a number, so that resolutions can be compared. */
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
		// Compares proportions, so that "2160P" becomes "4K" rather than "1080P".
		const distance = (resolution: string) => Math.abs(Math.log(linesOf(resolution) / linesOf(wanted)))
		return known.toSorted((a, b) => distance(a) - distance(b))[0]
	},
	// Prefers a longer film, because a shorter one might cut off the action.
	durationSec: (wanted: number, known: readonly number[]) => known.find((seconds) => seconds >= wanted) ?? known.at(-1),
	imageCount: (wanted: number, known: readonly number[]) => known.findLast((count) => count <= wanted) ?? known[0],
	audio: (wanted: boolean, known: readonly boolean[]) => (known.includes(wanted) ? wanted : undefined),
}

/** Replaces values that can't be chosen. Settings without a choice become `undefined`. */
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

/** The fields of a job's input that hold frames and references. */
interface Ordered {
	mode?: unknown
	refAssetUrls?: unknown
	refVideoAssetUrls?: unknown
	refAudioAssetUrls?: unknown
	imageAssetUrl?: unknown
	lastImageAssetUrl?: unknown
	/** The reference picture for a 3-D model. */
	refImageUrl?: unknown
}

const countOf = (urls: unknown): number => (Array.isArray(urls) ? urls.length : 0)

/** What the order contains besides its prompt. An order for a picture has no frames, so its pictures are references. */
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
