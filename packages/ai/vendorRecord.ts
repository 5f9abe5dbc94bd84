import type { ModelCapability, PriceUnit } from '#shared'
import type { ModelList } from './modelLists'
import type { RefusalSigns } from './refusals'

/** All that the app knows of a vendor. Pages read it too, so it needs nothing that only Node.js has. */
export interface VendorRecord {
	name: string
	/** What people in China call it, where that is another name. */
	chineseName: string | undefined
	/** The vendor whose adapters speak to it: itself, but for services that speak another one's language. */
	type: string
	/** Stands for it where it has no picture. */
	tile: { letters: string; color: string }
	/** Where it also speaks Anthropic's language. */
	anthropicHost: string | undefined
	/** In which its models read prompts best. */
	promptLanguage: 'zh' | 'en'
	/** Where its API is found; nothing where everybody has an address of their own. */
	host: string | undefined
	/** Where people get a key; nothing where none is needed. */
	keyPage: string | undefined
	/** How it tells its models; nothing when it doesn't: then `askWithKey` of its adapters tries keys. */
	list: ModelList | undefined
	/** How it says that a model is gone, that it is busy, or that the account is empty. */
	signs: RefusalSigns
	/** The model that serves where nobody has chosen one. */
	defaults: Readonly<Record<ModelCapability, string | undefined>>
	/** In the order in which they are offered. */
	models: readonly ModelRecord[]
	/** Names that people have stored, and what takes their place; nothing where the vendor has none any more. */
	retired: readonly (readonly [name: string | RegExp, successor: string | undefined])[]
	/** Which of the vendor's own list may serve when all that we know is gone: the highest number counts. */
	newest: Readonly<Partial<Record<ModelCapability, RegExp>>>
	/** How its texts are asked for; unsaid, what it refuses is left out the second time. */
	chat?: ChatHabits
	/** Its songs have no voice, whatever the words ask for; unsaid, they may have one. */
	songs?: 'instrumental'
}

/** What can be set for texts at a vendor that speaks OpenAI's language. */
export interface ChatHabits {
	/** The members that ask a model to answer without thinking first; none where it can't. */
	unthinking(model: string): Readonly<Record<string, unknown>>
	takesTemperature(model: string): boolean
	/** Its name for the most that a model is to write. */
	limit: 'max_tokens' | 'max_completion_tokens'
	/** The call that takes tools. */
	toolsBy: 'chat' | 'responses'
}

/** As most of them do, but for the way to a quick answer. */
export const chatHabits = (unthinking: ChatHabits['unthinking']): ChatHabits => ({
	unthinking,
	takesTemperature: () => true,
	limit: 'max_tokens',
	toolsBy: 'chat',
})

export interface ModelRecord {
	id: string
	name: string
	/** What it makes; of a model that writes texts, the others are what it reads. */
	caps: readonly ModelCapability[]
	/** What people can ask of it; nothing for texts and sounds. */
	offer: Offer | undefined
	/** Nothing where it isn't known. */
	price: Price | undefined
	/** Models that take what this one can't: pictures, for example. */
	standIns: readonly string[]
	/** What takes its place when the vendor has it no more, the nearest first. */
	successors: readonly string[]
}

/** What an order brings beside its words: nothing, a first frame, a first and a last one, or pictures to go by. */
export type Given = 'words' | 'frame' | 'frames' | 'references'

/** Exactly what can be chosen of a picture, a film or a 3-D model. An empty list: it can't be chosen. */
export interface Offer {
	takes: readonly Given[]
	/** Such as "16:9"; `adaptive` leaves it to the model. */
	ratios: readonly string[]
	/** The same with a frame, or of a picture after pictures; without any, the output can have the shape of its picture. */
	framedRatios: readonly string[]
	/** Such as "720P" or "2K", from coarse to fine. */
	resolutions: readonly string[]
	/** How long a film may be. */
	seconds: readonly number[]
	/** The same from a first frame to a last one. */
	secondsBetween: readonly number[]
	/** `[false, true]` where people choose. */
	sound: readonly boolean[]
	/** How many pictures may be asked for at once. */
	counts: readonly number[]
	/** The most that it goes by. */
	references: { images: number; videos: number; audios: number }
	/** What leaves less of the other choices. */
	limits: readonly Limit[]
}

/** With this ratio, or this resolution, only these of the others can be had. */
export interface Limit {
	ratio?: string
	resolution?: string
	resolutions?: readonly string[]
	seconds?: readonly number[]
}

/** List prices in dollars, taken in the month `asOf`. */
export interface Price {
	per: PriceUnit
	/** One, or one for each resolution. */
	usd: number | Readonly<Record<string, number>>
	/** What pictures that go in cost, beyond those that are free. */
	reference: { free: number; usd: number }
	asOf: string
}

type Rest = Partial<Omit<ModelRecord, 'id' | 'name' | 'caps'>>

/** A model's record; what isn't said of it, it lacks. */
export const model = (id: string, name: string, caps: readonly ModelCapability[], rest: Rest = {}): ModelRecord => ({
	id,
	name,
	caps,
	offer: undefined,
	price: undefined,
	standIns: [],
	successors: [],
	...rest,
})

export const TEXT = ['Text'] as const
/** It reads pictures too. */
export const VISION = ['Text', 'Image'] as const

export const defaults = (known: Partial<VendorRecord['defaults']>): VendorRecord['defaults'] => ({
	Text: undefined,
	Image: undefined,
	Video: undefined,
	Audio: undefined,
	Music: undefined,
	'3D': undefined,
	...known,
})

const NO_REFERENCES = { images: 0, videos: 0, audios: 0 }

/** Up to nine, as many as a node shows well. */
export const UP_TO = (most: number): number[] => [1, 2, 3, 4, 6, 9].filter((count) => count <= most)

export const pictures = (offer: Partial<Offer> & Pick<Offer, 'ratios'>): Offer => ({
	takes: ['words'],
	framedRatios: [],
	resolutions: [],
	seconds: [],
	secondsBetween: [],
	sound: [],
	counts: UP_TO(9),
	references: NO_REFERENCES,
	limits: [],
	...offer,
})

export const films = (offer: Partial<Offer> & Pick<Offer, 'ratios' | 'resolutions' | 'seconds'>): Offer => ({
	takes: ['words', 'frame', 'frames'],
	framedRatios: [],
	sound: [],
	counts: [],
	references: NO_REFERENCES,
	limits: [],
	secondsBetween: offer.seconds,
	...offer,
})

/** A 3-D model has the shape of its picture, or of what the words say. */
export const shapes = (takes: Given): Offer => ({
	...pictures({ ratios: [], counts: [] }),
	takes: [takes],
})

/** Every length from the shortest to the longest. */
export const lengths = (shortest: number, longest: number): number[] =>
	Array.from({ length: longest - shortest + 1 }, (_, index) => shortest + index)

export const price = (per: PriceUnit, usd: Price['usd'], reference = { free: 0, usd: 0 }): Price => ({
	per,
	usd,
	reference,
	asOf: '2026-12',
})
