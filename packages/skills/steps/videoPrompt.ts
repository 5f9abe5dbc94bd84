/*
 * Turns a video prompt into a shot contract, a list of camera decisions followed by the original
 * text as the subject. Shot size, lens, support, movement and relation come from the options or
 * are detected by keywords, each in its own table; angle, anchors and the avoid list come from the
 * options alone. Decisions that stay open get no line in the text but appear as null in ctx. If no
 * line results at all, prompt and ctx are returned as they came.
 */
import { mapValues } from '#shared'
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

// These tables are in the order in which their keywords are tried. Most options list their values in another order.

const SHOT_SIZES = {
	ECU: {
		use: 'eyes or product detail, intense, requires locked framing',
		keywords: words('ecu|extreme close|eyes only|detail', '大特写|极特写|局部特写'),
	},
	MCU: {
		use: 'emotion, gesture-led dialogue, handoff, secondary character reads',
		keywords: words('mcu|medium close|chest up', '近景(?!色)|胸像'),
	},
	CU: {
		use: 'emotion, texture, lip-sync, product detail — keep camera stable and action small',
		keywords: words('cu|close[- ]?up|face|portrait', '特写|面部|脸部|肖像'),
	},
	MS: {
		use: 'dialogue, product use, handoff — good default for character commercials',
		keywords: words('ms|medium shot|waist up|mid', '中景(?![色物象])|半身'),
	},
	WS: {
		use: 'blocking, dance, movement, product-in-environment — keep action simple and readable',
		keywords: words('ws|wide shot|wide angle', '全景|广角'),
	},
	EWS: {
		use: 'scale, arrival, environment — small faces/logos will drift; do not demand facial acting',
		keywords: words('ews|extreme wide|landscape|establishing', '远景|风景|定场镜头'),
	},
}

/**
 * The use text is printed behind the chosen lens as guidance for the model. If a prompt names two
 * lenses, the upper row wins: "macro insert, 35mm" gives macro.
 */
const LENSES = {
	macro: {
		use: 'material detail, food, jewelry, mechanics — protect fine detail',
		keywords: words('macro|close-up macro', '微距'),
	},
	'85mm-shallow': {
		use: 'shallow close-up, subject isolation, fashion / editorial',
		keywords: words('85mm|shallow dof|portrait 85|shallow focus', '85毫米|浅景深'),
	},
	'50mm-portrait': {
		use: 'portrait compression, faces look natural, mild background separation',
		keywords: words('50mm|portrait compression|natural portrait', '50毫米'),
	},
	'35mm-natural': {
		use: 'natural street / documentary perspective, default for most scenes',
		keywords: words('35mm|natural perspective|street perspective', '35毫米|人文视角'),
	},
	'24mm-wide': {
		use: 'spatial energy, wide interiors, environmental context',
		keywords: words('24mm|wide lens|spatial energy|wide angle', '24毫米|广角'),
	},
}

/**
 * The Chinese patterns for locked-off and handheld ask for a camera word after 固定 and 手持, because
 * both are also everyday words: 手持雨伞 is a person holding an umbrella, not a handheld camera.
 */
const SUPPORTS = {
	'locked-off': {
		use: 'lip-sync, product identity, text, logos, precise VFX, continuity anchors',
		keywords: words('locked[- ]?off|static|tripod|fixed', '固定(?:机位|镜头)|三脚架|静态'),
	},
	handheld: {
		use: 'realism, tension, observation; keep movement subtle when identity matters',
		keywords: words('hand[- ]?held|shoulder', '手持(?:镜头|拍摄|摄影|摄像|跟拍|感)|肩扛'),
	},
	slider: {
		use: 'controlled lateral move, product motion, restrained travel',
		keywords: words('slider|slide', '滑轨'),
	},
	dolly: {
		use: 'push-in / pull-back, intimate moves, product reveal',
		keywords: words('dolly|dolly[- ]?in|dolly[- ]?out', '轨道车|移动车'),
	},
	crane: {
		use: 'scale, arrival, geography, reveal; avoid for dialogue or tiny text',
		keywords: words('crane|boom', '摇臂'),
	},
	drone: {
		use: 'aerial establishing, scale, geography, environment sweep',
		keywords: words('drone|aerial|overhead', '无人机|航拍|俯拍'),
	},
	gimbal: {
		use: 'smooth follow, travel, motion that wants to feel handheld but not shaky',
		keywords: words('gimbal|stabilized|smooth', '稳定器|云台|平稳'),
	},
}

/**
 * Many Chinese patterns look for a verb at most four characters after 镜头, the camera shot, and
 * don't cross a comma or full stop. In 镜头缓缓推近 two characters lie between, so push-in matches,
 * while 推门, pushing a door, doesn't. Some keywords, such as "dolly in", also occur among the
 * supports, so one phrase can settle both fields.
 */
const MOVEMENTS = {
	reveal: {
		use: 'uncover the subject through foreground, environment, or action',
		keywords: words('reveal', '揭示|揭晓|显露'),
	},
	'crane-up': {
		use: 'scale, arrival, geography, reveal; avoid for dialogue or tiny text',
		keywords: words('crane up|rise', '镜头[^，。]{0,4}升'),
	},
	pedestal: {
		use: 'rise or fall with subject, status change, level shift',
		keywords: words('pedestal|boom up', '升降镜头'),
	},
	tilt: {
		use: 'reveal vertical scale, look-up or look-down, status shift',
		keywords: words('tilt', '镜头[^，。]{0,4}[上下]摇'),
	},
	'push-in': {
		use: 'discovery, realization, intimacy, product reveal',
		keywords: words('push[- ]?in|dolly[- ]?in', '镜头[^，。]{0,4}推|推镜|推近|拉近'),
	},
	'pull-back': {
		use: 'reveal of context, character exits, full environment',
		keywords: words('pull[- ]?back|dolly[- ]?out', '镜头[^，。]{0,4}拉|拉镜|拉远'),
	},
	lateral: {
		use: 'travel, procession, choreography, passing foreground layers',
		keywords: words('lateral|track|sideways|crab|truck', '横移|平移|跟拍'),
	},
	orbit: {
		use: 'product hero and statuesque subjects; avoid if identity must stay fixed from one angle only',
		keywords: words('orbit|360|circular', '镜头[^，。]{0,4}环绕|环绕(?:拍摄|镜头)'),
	},
	pan: {
		use: 'scan, follow subject motion across frame, environment survey',
		keywords: words('pan', '横摇|摇镜'),
	},
	'rack-focus': {
		use: 'attention shift between two anchored objects; avoid stacking with complex camera moves',
		keywords: words('rack[- ]?focus|pull[- ]?focus', '移焦|焦点[^，。]{0,4}[移转]'),
	},
}

/**
 * These rows have no use text, because the key itself is printed between "camera" and "the
 * subject", as in "camera follows the subject". A new key should read well there. "Static" is a
 * keyword here and among the supports, so it gives both holds and locked-off.
 */
const SUBJECT_RELATIONS = {
	'blocks-with': { keywords: words('block|opposite|partner', '对峙|面对面|搭档') },
	discovers: { keywords: words('discover|notice|finds', '发现|注意到') },
	follows: { keywords: words('follow|track|behind', '跟随|跟拍|身后') },
	holds: { keywords: words('holds|static|locked|fixed', '固定(?:机位|镜头)|静态') },
	leads: { keywords: words('leads|ahead|anticipates', '引领|走在前') },
	observes: { keywords: words('observe|watches|surveillance', '观察|注视|监视') },
}

/**
 * There are no keywords here: a detail becomes an anchor only when the caller lists it. The keys
 * are the option's values, and the text is the rule printed behind the name.
 */
const ANCHOR_RULES = {
	face: 'preserve identity, do not drift across beats',
	hands: 'reduce action complexity, or split into separate clips',
	logo: 'use locked framing, no label redesign',
	text: 'use locked framing, avoid transform / pan across readable type',
	'product-shape': 'use locked framing, do not transform geometry',
	wardrobe: 'lock wardrobe across beats, do not regenerate',
	'prop-position': 'lock prop continuity, log the position if needed',
}

/**
 * These phrases are quoted in the output as a warning to the model. The prompt isn't searched for
 * them.
 */
const EMPTY_EVALUATOR_PHRASES = [
	'cinematic camera',
	'dynamic shot',
	'epic zoom',
	'film look',
	'Hollywood style',
	'beautiful composition',
]

/**
 * Some value lists are derived from the tables and others written out by hand in a more natural
 * order. A new row in a table of the second sort, such as SHOT_SIZES, also needs its value added
 * here.
 */
export const videoPrompt = defineSkill({
	id: 'video-prompt',
	name: 'Video Shot Contract',
	description:
		'Director/DP-grade shot design: 8-field contract (size/angle/lens/support/move/relation/start/end) + fragile anchors + professional avoid list.',
	modality: 'video',
	attribution: 'After the shot lists of directors and camera crews: one decision for each field, each with its use.',
	optionsFields: {
		shotSize: {
			kind: 'enum',
			values: ['EWS', 'WS', 'MS', 'MCU', 'CU', 'ECU'],
			description: 'Framing, from extreme-wide to extreme-close-up.',
		},
		lens: {
			kind: 'enum',
			values: ['24mm-wide', '35mm-natural', '50mm-portrait', '85mm-shallow', 'macro'],
			description: 'Focal length and its depth-of-field character.',
		},
		angle: {
			kind: 'enum',
			values: ['eye-level', 'low', 'high', 'overhead', 'profile', 'over-shoulder'],
			description: 'Camera height and orientation relative to the subject.',
		},
		support: { kind: 'enum', values: valuesOf(SUPPORTS), description: 'What the camera is mounted on.' },
		movement: {
			kind: 'enum',
			values: [
				'push-in',
				'pull-back',
				'lateral',
				'orbit',
				'pan',
				'tilt',
				'pedestal',
				'crane-up',
				'reveal',
				'rack-focus',
			],
			description: 'How the camera moves during the shot.',
		},
		relation: {
			kind: 'enum',
			values: ['follows', 'leads', 'discovers', 'holds', 'observes', 'blocks-with'],
			description: 'How the camera relates to the subject.',
		},
		anchors: {
			kind: 'enum-array',
			values: valuesOf(ANCHOR_RULES),
			description: 'Details the model must NOT alter between frames.',
		},
		fps: { kind: 'enum-number', values: [24, 25, 30, 60], default: 24, description: 'Frame rate.' },
		withAvoidList: {
			kind: 'boolean',
			default: false,
			description: 'Append the Professional Avoid List (cinematic / epic / film look).',
		},
	},
	// The rest object chosen gathers the five options that keywords can fill in. Angle is taken
	// out separately because no table exists to detect it.
	build:
		({ angle, anchors = [], fps = 24, withAvoidList, ...chosen }) =>
		({ prompt, ctx }) => {
			// An explicit option wins over detection. Closer framings are tried first, since their
			// names contain others: "medium close-up" has to reach MCU before close-up can match
			// CU. The lookahead after 中景 keeps 雪中景色, scenery in snow, from being read as a medium
			// shot.
			const shotSize = chosen.shotSize ?? firstKeywordMatch(prompt, SHOT_SIZES)
			// The tables are searched independently, so one phrase may decide several fields:
			// "wide angle" gives shot size WS and lens 24mm-wide.
			const lens = chosen.lens ?? firstKeywordMatch(prompt, LENSES)
			const support = chosen.support ?? firstKeywordMatch(prompt, SUPPORTS)
			const movement = chosen.movement ?? firstKeywordMatch(prompt, MOVEMENTS)
			const relation = chosen.relation ?? firstKeywordMatch(prompt, SUBJECT_RELATIONS)

			// Collects the body of the contract without its heading, so an empty array later means
			// that nothing was decided or asked for. For "slow push-in on a portrait" it holds two
			// lines, shot size CU and movement push-in.
			const lines: string[] = []
			if (shotSize) lines.push(`- Shot size: ${shotSize} (use: ${SHOT_SIZES[shotSize].use})`)
			if (angle) lines.push(`- Angle: ${angle}`)
			if (lens) lines.push(`- Lens feel: ${lens} (use: ${LENSES[lens].use})`)
			if (support) lines.push(`- Support: ${support} (use: ${SUPPORTS[support].use})`)
			if (movement) lines.push(`- Movement: ${movement} (use: ${MOVEMENTS[movement].use})`)
			if (relation) lines.push(`- Subject relation: camera ${relation} the subject`)
			// The length check prevents a heading without entries. The anchors are printed in the
			// order in which the caller gave them.
			if (anchors.length > 0) {
				lines.push('', 'Fragile anchors (must NOT change):')
				lines.push(...anchors.map((anchor) => `- ${anchor}: ${ANCHOR_RULES[anchor]}`))
			}
			// This section alone is enough to produce a contract, even if no camera field was
			// decided.
			if (withAvoidList) {
				lines.push('', 'Do NOT use these empty evaluators (replace with physical shot choices):')
				lines.push(
					...EMPTY_EVALUATOR_PHRASES.map(
						(phrase) => `- "${phrase}" → describe the specific shot that earns the feeling`,
					),
				)
			}
			// A heading with nothing below it would only add noise. On this path ctx gets neither
			// the camera fields nor fps.
			if (lines.length === 0) return { prompt, ctx }
			// The relation is stored under the name subjectRelation, not under the name of its
			// option.
			const decided = { shotSize, lens, angle, support, movement, subjectRelation: relation }
			// Open fields are turned from undefined into null, so their keys also survive JSON,
			// which drops undefined. In the push-in example lens, angle, support and
			// subjectRelation are null. The frame rate goes into ctx alone and isn't mentioned in
			// the text.
			return {
				prompt: ['Shot contract:', ...lines, '', `Subject: ${prompt}`].join('\n'),
				ctx: { ...ctx, ...mapValues(decided, (value) => value ?? null), fps },
			}
		},
})
