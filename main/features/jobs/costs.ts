import {
	choicesOf,
	fitToChoices,
	givenOf,
	modelRecordOf,
	offerOf,
	type Price,
	RECORDS,
	recordOf,
	wantedOfFilm,
} from '#ai'
import { type CostQuote, definedOnly, type JobRecord, type ModelCapability, type PriceUnit } from '#shared'
import { getSessionProvider } from '../providers/sessions/registry'
import { providerTypeOf } from '../providers/store'
import { filledText, type JobInput, numberOf, textsOf } from './jobInput'
import { roundUsd } from './jobStats'

/** The model that makes the files, and its vendor's type if that is known. */
export interface Maker {
	type?: string
	modelId: string
}

const CAPABILITY_BY_JOB_TYPE: Partial<Record<string, ModelCapability>> = {
	image_gen: 'Image',
	video_gen: 'Video',
	audio_gen: 'Audio',
	music_gen: 'Music',
}

function priceOf({ type, modelId }: Maker, capability: ModelCapability): Price | undefined {
	// Web accounts cost nothing. If one of their models has no price, the price of the default model is used, which is 0.
	const usual = type && getSessionProvider(type) && recordOf(type).defaults[capability]
	return modelRecordOf(type, modelId)?.price ?? (usual ? modelRecordOf(type, usual)?.price : undefined)
}

const CHARS_SPOKEN_A_SECOND = 15

/** How many units are billed. `undefined` if the input doesn't tell. A missing `count` of images counts as 1. */
const UNIT_COUNTERS: Record<PriceUnit, (input: JobInput) => number | undefined> = {
	image: ({ count = 1 }) => (Number.isInteger(count) && Number(count) > 0 ? Number(count) : undefined),
	second: ({ durationSec }) => positive(durationSec),
	secondAudio: (input) => {
		const length = promptLength(input)
		return positive(input.durationSec) ?? (length && Math.max(1, Math.round(length / CHARS_SPOKEN_A_SECOND)))
	},
	'1kChars': (input) => startedParts(promptLength(input), 1000),
	'1kTokens': (input) => startedParts(promptLength(input), 4000),
}

function positive(value: unknown): number | undefined {
	const number = Number(value)
	return Number.isFinite(number) && number > 0 ? number : undefined
}

const promptLength = ({ prompt }: JobInput) => (typeof prompt === 'string' && prompt.length) || undefined
const startedParts = (length: number | undefined, size: number) => length && Math.ceil(length / size)

/** The input with the resolution and the length that the vendor will be asked for. */
function fittedInput({ type, modelId }: Maker, capability: ModelCapability, input: JobInput): JobInput {
	const [resolution, size, durationSec] = [
		filledText(input.resolution),
		filledText(input.size),
		numberOf(input.durationSec),
	]
	const wanted =
		capability === 'Video' ? wantedOfFilm({ resolution, size, durationSec }) : { resolution: resolution ?? '1K' }
	const choices = choicesOf(offerOf(type, modelId, capability), givenOf(input, capability))
	return { ...input, ...wanted, ...definedOnly(fitToChoices(wanted, choices)) }
}

/** The price of one unit. `undefined` for a resolution whose price isn't known. */
const rateOf = ({ usd }: Price, { resolution }: JobInput): number | undefined =>
	typeof usd === 'number' ? usd : usd[String(resolution)]

function usdOf(rate: number, { per, reference }: Price, input: JobInput): number | undefined {
	if (rate === 0) return 0
	const units = UNIT_COUNTERS[per](input)
	if (units === undefined) return undefined
	const pictures = [...textsOf(input.refAssetUrls), input.imageAssetUrl, input.lastImageAssetUrl].filter(Boolean).length
	const referencesUsd = Math.max(0, pictures - reference.free) * reference.usd
	// Every picture that is made uses all references, so these are billed each time.
	return units * rate + referencesUsd * (per === 'image' ? units : 1)
}

/** What a job would cost in dollars, by the vendor's list prices. */
export function quoteJobCost(jobType: string, input: JobInput, maker: Partial<Maker>): CostQuote {
	const { modelId } = maker
	if (!modelId) return { priced: false, reason: 'missing-model' }
	const type = maker.type ?? Object.keys(RECORDS).find((vendor) => modelRecordOf(vendor, modelId))
	const capability = CAPABILITY_BY_JOB_TYPE[jobType]
	const price = capability && priceOf({ type, modelId }, capability)
	const fitted = capability ? fittedInput({ type, modelId }, capability, input) : input
	const rate = price && rateOf(price, fitted)
	if (!price || rate === undefined) return { priced: false, modelId, reason: 'unknown-model' }
	const usd = usdOf(rate, price, fitted)
	if (usd === undefined) return { priced: false, modelId, reason: 'unknown-units' }
	return { priced: true, modelId, costUsd: roundUsd(usd), unit: price.per, asOf: price.asOf }
}

/** What so many files of a job cost in dollars, by the vendor's list prices. */
export async function costOfMade(job: JobRecord, files: number): Promise<number | undefined> {
	const { type, providerId, modelId, input } = job
	const maker = { type: providerId && (await providerTypeOf(providerId)), modelId }
	const quote = quoteJobCost(type, { ...input, count: files }, maker)
	return quote.priced ? quote.costUsd : undefined
}
