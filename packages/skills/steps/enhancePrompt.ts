/*
 * Rewrites an image prompt so that it names its medium and says how such a picture is composed and
 * finished. Two tables share the medium as their key: one finds it from words in the prompt, the
 * other supplies the text to add. `enhancePrompt` does the work and can be called directly; the
 * skill at the end only hands its options and prompt to it. If no medium can be told, the subject
 * goes through without a recipe.
 */
import { firstKeywordMatch, words } from '../keywords'
import { defineSkill } from '../skill'

type Medium = 'photograph' | 'illustration' | 'ui-mockup' | 'icon' | 'painting'

interface ImageStyleRecipe {
	prefix: string
	composition: string
	finish: string
	negatives: string[]
}

/**
 * The `Record` type makes the compiler demand a recipe for each `Medium`. The keyword table and
 * the skill's list of option values have no such check, so a new medium must be added there by
 * hand.
 */
const IMAGE_STYLE_RECIPES: Record<Medium, ImageStyleRecipe> = {
	photograph: {
		prefix: 'Editorial photograph',
		composition: 'shot on 35mm, natural light, shallow depth of field, neutral palette',
		finish: 'high resolution, sharp focus on the subject, film-grain subtle',
		negatives: ['overly saturated colors', 'plastic skin texture', 'studio-strobe harsh shadows'],
	},
	illustration: {
		prefix: 'Clean digital illustration',
		composition: 'centered subject, intentional negative space, balanced visual weight',
		finish: 'vector-clean lines, deliberate color palette, no accidental gradients',
		negatives: ['emoji as icons', 'default-indigo accent', 'three identical placeholder cards in a row'],
	},
	'ui-mockup': {
		prefix: 'High-fidelity UI mockup',
		composition: 'single screen, real component vocabulary, realistic content density (no lorem ipsum)',
		finish: 'consistent spacing scale, typographic hierarchy, accessibility-grade contrast',
		negatives: [
			"a 'Get started in 3 steps' without naming the steps",
			'Hero → Features → Pricing → FAQ → CTA template without variation',
			'rounded card with a colored left-border accent',
		],
	},
	icon: {
		prefix: 'Monoline icon',
		composition: 'single glyph, optical centering, 1.6–1.8px stroke, currentColor',
		finish: 'geometric, consistent terminal endings, no filled accents',
		negatives: ['emoji', 'multicolor flat icons', 'drop shadow'],
	},
	painting: {
		prefix: 'Traditional painting',
		composition: 'deliberate brushwork, harmonious palette, edge variation between focal and background',
		finish: 'visible medium, no over-rendering, no digital-glossy filter',
		negatives: ['3D-render look', 'stock-photo composition', 'over-saturated highlights'],
	},
}

/**
 * The lookaheads drop words in which the medium is only part of another term: 摄影 doesn't count in
 * 摄影师, 摄影机 or 摄影棚 (photographer, camera, studio), nor 一幅画 in 一幅画面 (a scene). The keys must be
 * `Medium` names, because `classifyImageStyle` returns them as they are.
 */
const IMAGE_STYLES = {
	'ui-mockup': {
		keywords: words(
			'ui|ux|mockup|wireframe|app screen|mobile app|web page|dashboard|layout|component|button|form|nav|header|footer|' +
				'sidebar|modal|toast|tab|menu',
			'(?:用户|操作|软件|应用|手机|登录|游戏)界面|界面设计|网页|线框图|原型图',
		),
	},
	icon: { keywords: words('icon|glyph|pictogram|logo mark|app icon|monoline|stroke', '图标|徽标') },
	photograph: {
		keywords: words(
			'photo|photograph|camera|lens|portrait|landscape|headshot|grain|35mm|85mm|dslr|mirrorless|shot|bokeh',
			// A prompt that turns a photo into something else doesn't say that the result is a photo.
			'[照相]片(?![^，。]*[变改换转画做][成为])|摄影(?![师机棚])|实拍|抓拍|快照|写真|胶片|胶卷|单反|微单|浅景深|证件照',
		),
	},
	painting: {
		keywords: words(
			'painting|oil|watercolor|gouache|acrylic|brushstrokes|canvas|impasto|wash',
			'水墨|水彩|水粉|丙烯|工笔|浮世绘|绘画|笔触|(?:油|国|版|壁|山水|花鸟|一幅)画(?!面)',
		),
	},
	illustration: { keywords: words('illustration', '插画|插图|绘本|漫画|动漫|矢量|扁平') },
}

/**
 * Whether the text is in Latin script. If no medium is found in such a prompt, it counts as an illustration. Prompts in
 * other scripts don't, because they may name their medium in a word that `IMAGE_STYLES` lacks.
 */
const isLatin = (text: string): boolean => /\p{Script=Latin}/u.test(text) && !/[^\p{Script=Latin}\P{L}]/u.test(text)

/**
 * With no keyword found, "a red fox" becomes an illustration, while 一只狐狸 gives `undefined`. So
 * does a text that mixes both scripts, or one of digits alone, which has no Latin letter.
 */
export const classifyImageStyle = (prompt: string): Medium | undefined =>
	firstKeywordMatch(prompt, IMAGE_STYLES) ?? (isLatin(prompt) ? 'illustration' : undefined)

export interface EnhanceOptions {
	style?: Medium | 'auto'
	aspect?: string
	/**
	 * Has an effect only when a medium is known, since the things to avoid are part of its recipe.
	 */
	withNegativeAspects?: boolean
}

/** Names the medium before the prompt and says after it how such a picture is composed and finished. */
export function enhancePrompt(prompt: string, { style, aspect, withNegativeAspects }: EnhanceOptions = {}): string {
	const subject = prompt.trim()
	// A blank prompt stays empty even if a style or an aspect is given, so no recipe goes out
	// without a subject.
	if (!subject) return ''
	// A missing style and `auto` mean the same: the trimmed text is classified.
	const medium = style && style !== 'auto' ? style : classifyImageStyle(subject)
	const recipe = medium && IMAGE_STYLE_RECIPES[medium]
	// For `icon` and "a bell" the text starts "Monoline icon: a bell." and goes on with the
	// recipe. Without a recipe the subject stands alone and gets no full stop.
	const pieces = recipe ? [`${recipe.prefix}: ${subject}.`, recipe.composition, recipe.finish] : [subject]
	// The aspect doesn't depend on the medium, so it is added even to a bare subject. An empty
	// string adds nothing.
	if (aspect) pieces.push(`Aspect ratio ${aspect}.`)
	if (recipe && withNegativeAspects) pieces.push(`Avoid: ${recipe.negatives.join('; ')}.`)
	return pieces.join(' ')
}

export const enhancePromptSkill = defineSkill({
	id: 'enhance-prompt',
	name: 'Enhance Prompt',
	description: 'Add medium, composition, and finish vocabulary to a raw prompt.',
	modality: 'image',
	optionsFields: {
		style: {
			kind: 'enum',
			values: ['auto', 'photograph', 'illustration', 'ui-mockup', 'icon', 'painting'],
			default: 'auto',
			description: "Force a style; 'auto' classifies from the prompt text.",
		},
		aspect: {
			kind: 'string',
			description: 'Aspect-ratio hint appended to the prompt, e.g. "16:9". Omit for none.',
		},
		withNegativeAspects: {
			kind: 'boolean',
			default: false,
			description: "Append a style-specific 'Avoid: …' line.",
		},
	},
	build:
		(options) =>
		({ prompt, ctx }) => ({ prompt: enhancePrompt(prompt, options), ctx }),
})
