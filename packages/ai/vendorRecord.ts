import type { ModelCapability, PriceUnit } from '#shared'
import type { ModelList } from './modelLists'
import type { RefusalSigns } from './refusals'

/** What the app knows about a vendor. Pages import the records too, so these files must not need Node.js. */
export interface VendorRecord {
	name: string
	/** The vendor's Chinese name. `undefined` if `name` is used in Chinese too. */
	chineseName: string | undefined
	/** The vendor type whose adapters are used. A service that offers another vendor's API has that vendor's type. */
	type: string
	/** The letters and the colour of the tile that is shown if the app has no logo of the vendor. */
	tile: { letters: string; color: string }
	/** The address at which the vendor also offers Anthropic's API. */
	anthropicHost: string | undefined
	/** The language in which the vendor's models understand prompts best. */
	promptLanguage: 'zh' | 'en'
	/** The address of the vendor's API or web site. `undefined` if users enter an address of their own. */
	host: string | undefined
	/** The page where users get a key. `undefined` if there is none. */
	keyPage: string | undefined
	/** How the vendor lists its models. `undefined` if it doesn't; then `tryKey` tests the keys. */
	list: ModelList | undefined
	/** Patterns that tell what the vendor's refusals mean, such as that a model is gone or the account is empty. */
	signs: RefusalSigns
	/** The model for each capability that is used if the user has chosen none. */
	defaults: Readonly<Record<ModelCapability, string | undefined>>
	/** The models that the app knows. A new provider lists them in this order. */
	models: readonly ModelRecord[]
	/** Stored model names that no longer work, each with the name that replaces it, or `undefined` if there is none. */
	retired: readonly (readonly [name: string | RegExp, successor: string | undefined])[]
	/**
	 * Patterns for the vendor's own list of models, which is searched if none of a model's `successors` can be used. The
	 * group in a pattern matches the version or the date. The model with the highest one is used.
	 */
	newest: Readonly<Partial<Record<ModelCapability, RegExp>>>
	/** How to ask for texts. If `undefined`, the usual settings are sent, and left out if the vendor refuses them. */
	chat?: ChatHabits
	/** `instrumental` if the vendor's songs never have a voice, whatever the prompt asks for. */
	songs?: 'instrumental'
}

/** What a vendor with OpenAI's API accepts in a request for a text. */
export interface ChatHabits {
	/** The request fields that make the model think less. May be empty. */
	leastThinking(model: string): Readonly<Record<string, unknown>>
	takesTemperature(model: string): boolean
	/** The name of the request field that limits how much the model writes. */
	limit: 'max_tokens' | 'max_completion_tokens'
	/** The API call for requests with tools: `chat/completions` or `responses`. */
	toolsBy: 'chat' | 'responses'
}

/** The habits of most vendors, which differ only in `leastThinking`. */
export const chatHabits = (leastThinking: ChatHabits['leastThinking']): ChatHabits => ({
	leastThinking,
	takesTemperature: () => true,
	limit: 'max_tokens',
	toolsBy: 'chat',
})

export interface ModelRecord {
	id: string
	name: string
	/** What the model makes. If it has `Text`, the other capabilities are what it can read. */
	caps: readonly ModelCapability[]
	/** What users can choose for an output. `undefined` for texts and sounds. */
	offer: Offer | undefined
	/** `undefined` if the app can't tell what an output costs. */
	price: Price | undefined
	/** The models that are used instead if this one can't take what the order contains, such as pictures. */
	standIns: readonly string[]
	/** The models that can replace this one if the vendor refuses it as gone or not open to the account, best first. */
	successors: readonly string[]
}

/** What an order contains besides its prompt: nothing, a first frame, a first and a last frame, or references. */
export type Given = 'words' | 'frame' | 'frames' | 'references'

/** What users can choose for a picture, a film or a 3-D model. An empty list means that there is no such setting. */
export interface Offer {
	takes: readonly Given[]
	/** Aspect ratios such as "16:9"; `adaptive` leaves the choice to the model. */
	ratios: readonly string[]
	/**
	 * The ratios for a film with a first frame. If the list is empty, such a film has the ratio of its frame. For a model
	 * that makes pictures, an empty list means that a picture can keep the ratio of its references.
	 */
	framedRatios: readonly string[]
	/** Such as "720P" or "2K", from coarse to fine. */
	resolutions: readonly string[]
	/** How long a film may be. */
	seconds: readonly number[]
	/** The lengths that a film with a first and a last frame may have. */
	secondsBetween: readonly number[]
	/** `[false, true]` if users can choose whether a film has sound. */
	sound: readonly boolean[]
	/** How many pictures may be asked for at once. */
	counts: readonly number[]
	/** How many references of each kind the model takes at most. */
	references: { images: number; videos: number; audios: number }
	/** The ratios and resolutions that leave fewer values for other settings. */
	limits: readonly Limit[]
}

/** If this `ratio` or `resolution` is chosen, only these `resolutions` and `seconds` are possible. */
export interface Limit {
	ratio?: string
	resolution?: string
	resolutions?: readonly string[]
	seconds?: readonly number[]
}

/** List prices in dollars, taken in the month `asOf`. */
export interface Price {
	per: PriceUnit
	/** One price for all resolutions, or the known prices by resolution. */
	usd: number | Readonly<Record<string, number>>
	/** What each picture in the order costs, after the first `free` ones. */
	reference: { free: number; usd: number }
	asOf: string
}

type Rest = Partial<Omit<ModelRecord, 'id' | 'name' | 'caps'>>

/** Makes a model's record. Fields that `rest` leaves out are `undefined` or empty. */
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
/** The capabilities of a text model that also reads pictures. */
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

/** The numbers of pictures that users can choose, up to `most`. Nine is the limit, as a node shows no more at once. */
export const countsUpTo = (most: number): number[] => [1, 2, 3, 4, 6, 9].filter((count) => count <= most)

export const pictures = (offer: Partial<Offer> & Pick<Offer, 'ratios'>): Offer => ({
	takes: ['words'],
	framedRatios: [],
	resolutions: [],
	seconds: [],
	secondsBetween: [],
	sound: [],
	counts: countsUpTo(9),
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

/** The offer of an AI model for 3-D. Users can choose none of the settings in `Offer`. */
export const threeDModels = (takes: Given): Offer => ({
	...pictures({ ratios: [], counts: [] }),
	takes: [takes],
})

/** Every whole number of seconds from the shortest to the longest film. */
export const lengths = (shortest: number, longest: number): number[] =>
	Array.from({ length: longest - shortest + 1 }, (_, index) => shortest + index)

export const price = (per: PriceUnit, usd: Price['usd'], reference = { free: 0, usd: 0 }): Price => ({
	per,
	usd,
	reference,
	asOf: '2026-12',
})
