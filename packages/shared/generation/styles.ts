/** A named look: texts that are added to the prompts of nodes, and reference pictures. */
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
	/** Whether vendors may get the pictures of the style too. Otherwise they get only its texts. */
	useCoverAsRef?: boolean
	tags?: string[]
	/** Listed before the others. */
	isRecommended?: boolean
	/** Ships with the app. */
	builtin: boolean
	/** When the user saved the style, in ISO 8601. Built-in styles have no times. */
	createdAt?: string
	updatedAt?: string
}

/** The categories of the built-in styles, in the order in which lists sort them. */
export const STYLE_CATEGORIES = [
	'realistic',
	'animation',
	'painting',
	'asian-traditional',
	'genre',
	'stylized',
] as const

/** The category of the user's own styles that name none. */
export const OWN_STYLE_CATEGORY = 'custom'
