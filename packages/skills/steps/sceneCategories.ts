/*
 * Wraps an image prompt in scene vocabulary: a prefix in front, composition and finish phrases
 * behind, and on request a list of things to avoid. The category comes from the options or,
 * failing that, from counting keywords in the prompt, and it picks the table row that supplies the
 * texts. The category used is also written to ctx. With neither an option nor a keyword hit, the
 * prompt text goes through as it came.
 */
import { countKeywordHits, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * The keys double as the option's values and as the SceneCategory type, so a new row can be chosen
 * and detected at once. Their order settles ties in detection. The lookahead in 环境(?!光) keeps 环境光,
 * ambient light, from counting as a place.
 */
const SCENE_CATEGORIES = {
	'cinematic-shot': {
		prefix: 'Cinematic shot',
		composition: 'composed widescreen frame, intentional depth of field, three-layer staging',
		finish: '35mm film look, color-graded, no compression artifacts',
		negatives: ['amateur framing', 'phone-camera perspective', 'fisheye distortion'],
		keywords: words('cinematic|cinema|film|widescreen|anamorphic|establishing shot', '电影|宽银幕|定场镜头'),
	},
	character: {
		prefix: 'Character study',
		composition: 'subject occupies the rule-of-thirds intersection, eye-line at upper third',
		finish: 'natural skin texture, environmental light shaping the face, no glamour filter',
		negatives: ['mannequin pose', 'instagram filter', 'centered dead-on mugshot'],
		keywords: words(
			'character|portrait|person|man|woman|creature|face|figure|headshot',
			'角色|人物|人像|肖像|头像|男人|女人|男子|女子|男孩|女孩|少年|少女|老人|孩子|面孔|脸庞|怪物',
		),
	},
	environment: {
		prefix: 'Environment plate',
		composition: 'no single subject, the location IS the subject, deep focus throughout',
		finish: 'natural ambient sound implied, weather and time-of-day consistent across the frame',
		negatives: ['empty studio backdrop', 'cliché mountain vista', 'stock-photo symmetry'],
		keywords: words(
			'environment|landscape|cityscape|architecture|interior|exterior|location|setting',
			'环境(?!光)|风景|风光|山水|城景|天际线|建筑|室内|室外|内景|外景',
		),
	},
	action: {
		prefix: 'Action beat',
		composition: 'dynamic angle, motion blur at the focal point, frozen peak action',
		finish: 'high frame rate capture feel, sharp on the impact moment',
		negatives: ['frozen mid-stride, no clear direction', 'speed-ramp cliché', 'fog machine everywhere'],
		keywords: words(
			'action|fight|chase|explosion|run|jump|fall|impact|dynamic',
			'动作|打斗|战斗|追逐|爆炸|奔跑|跳跃|坠落|撞击|动感',
		),
	},
	'still-life': {
		prefix: 'Still life',
		composition: 'inanimate subject centered or off-center on a deliberate axis, controlled lighting',
		finish: 'tactile materials (wood, fabric, glass), soft directional light, no clutter',
		negatives: ['busy background', 'harsh direct flash', 'mismatched props'],
		keywords: words(
			'still life|object|prop|vase|book|bowl|table|arrangement',
			'静物|物件|道具|花瓶|书本|瓷碗|桌上|桌面|插花|摆件',
		),
	},
	abstract: {
		prefix: 'Abstract visual',
		composition: 'non-representational, shape and color as the only content, no implied narrative',
		finish: 'deliberate palette, smooth tonal gradation or hard contrast (pick one), no literal references',
		negatives: ['hidden representational figure', 'auto-generated gradient', 'trite fractal'],
		keywords: words(
			'abstract|non-representational|color field|gradient|geometric pattern|texture',
			'抽象|色域|渐变|几何图案|纹理|肌理',
		),
	},
}

type SceneCategory = keyof typeof SCENE_CATEGORIES

/** The category with the most keywords in the prompt. If several have as many, the first one counts. */
export function detectSceneCategory(prompt: string): SceneCategory | undefined {
	// Starting at 0 means that a category without hits can't win, so a prompt with no keyword
	// gives undefined. For "portrait of a creature, landscape behind", character scores 2 and
	// environment 1, so character is returned.
	let most = 0
	let detected: SceneCategory | undefined
	for (const category of valuesOf(SCENE_CATEGORIES)) {
		const hits = countKeywordHits(prompt, SCENE_CATEGORIES[category].keywords)
		// An equal count is skipped too; with < in place of <=, a later category would take over
		// on a tie.
		if (hits <= most) continue
		most = hits
		detected = category
	}
	return detected
}

export const sceneCategories = defineSkill({
	id: 'scene-categories',
	name: 'Scene Categories',
	description: 'Append cinematographic scene vocabulary (character / environment / action / …).',
	modality: 'image',
	optionsFields: {
		category: {
			kind: 'enum',
			values: valuesOf(SCENE_CATEGORIES),
			description: 'Scene category whose vocabulary is appended.',
		},
		withNegativeAspects: {
			kind: 'boolean',
			default: false,
			description: "Append a category-specific 'Avoid: …' line.",
		},
	},
	build:
		({ category: chosen, withNegativeAspects }) =>
		({ prompt, ctx }) => {
			const sceneCategory = chosen ?? detectSceneCategory(prompt)
			// The key is still set, to undefined, so a category that was already in ctx doesn't
			// stay there as if it belonged to this prompt.
			if (!sceneCategory) return { prompt, ctx: { ...ctx, sceneCategory } }
			const { prefix, composition, finish, negatives } = SCENE_CATEGORIES[sceneCategory]
			const sentences = [`${prefix}: ${prompt}`, composition, finish]
			// Semicolons keep the entries apart, because one of the action entries has a comma
			// inside it.
			if (withNegativeAspects) sentences.push(`Avoid: ${negatives.join('; ')}`)
			// The join puts periods between the sentences but none after the last one, hence the
			// extra period.
			return { prompt: `${sentences.join('. ')}.`, ctx: { ...ctx, sceneCategory } }
		},
})
