/** A named look: words that join the prompts of nodes, and pictures to go by. */
export interface StylePreset {
	id: string
	name: string
	nameEn?: string
	description?: string
	/** One of `STYLE_CATEGORIES`, or the user's own. */
	category: string
	positivePrompt?: string
	/** What to avoid. */
	negativePrompt?: string
	coverAssetUrl?: string
	refAssetUrls?: string[]
	/** Its pictures are lent to vendors along with its words. */
	useCoverAsRef?: boolean
	tags?: string[]
	/** Listed before the others. */
	isRecommended?: boolean
	/** Ships with the app. */
	builtin: boolean
	/** Of the user's own, ISO 8601. */
	createdAt?: string
	updatedAt?: string
}

/** In the order of all lists. */
export const STYLE_CATEGORIES = [
	'realistic',
	'animation',
	'painting',
	'asian-traditional',
	'genre',
	'stylized',
] as const

/** Where the user's own go that name none. */
export const OWN_STYLE_CATEGORY = 'custom'
