import { mapValues } from '#shared'
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

// The tables are in the order in which their words are tried; the options list the values in an order of their own.

const SHOT_SIZES = {
	ECU: {
		use: 'eyes or product detail, intense, requires locked framing',
		keywords: words('ecu|extreme close|eyes only|detail'),
	},
	MCU: {
		use: 'emotion, gesture-led dialogue, handoff, secondary character reads',
		keywords: words('mcu|medium close|chest up'),
	},
	CU: {
		use: 'emotion, texture, lip-sync, product detail — keep camera stable and action small',
		keywords: words('cu|close[- ]?up|face|portrait'),
	},
	MS: {
		use: 'dialogue, product use, handoff — good default for character commercials',
		keywords: words('ms|medium shot|waist up|mid'),
	},
	WS: {
		use: 'blocking, dance, movement, product-in-environment — keep action simple and readable',
		keywords: words('ws|wide shot|wide angle'),
	},
	EWS: {
		use: 'scale, arrival, environment — small faces/logos will drift; do not demand facial acting',
		keywords: words('ews|extreme wide|landscape|establishing'),
	},
}

const LENSES = {
	macro: {
		use: 'material detail, food, jewelry, mechanics — protect fine detail',
		keywords: words('macro|close-up macro'),
	},
	'85mm-shallow': {
		use: 'shallow close-up, subject isolation, fashion / editorial',
		keywords: words('85mm|shallow dof|portrait 85|shallow focus'),
	},
	'50mm-portrait': {
		use: 'portrait compression, faces look natural, mild background separation',
		keywords: words('50mm|portrait compression|natural portrait'),
	},
	'35mm-natural': {
		use: 'natural street / documentary perspective, default for most scenes',
		keywords: words('35mm|natural perspective|street perspective'),
	},
	'24mm-wide': {
		use: 'spatial energy, wide interiors, environmental context',
		keywords: words('24mm|wide lens|spatial energy|wide angle'),
	},
}

const SUPPORTS = {
	'locked-off': {
		use: 'lip-sync, product identity, text, logos, precise VFX, continuity anchors',
		keywords: words('locked[- ]?off|static|tripod|fixed'),
	},
	handheld: {
		use: 'realism, tension, observation; keep movement subtle when identity matters',
		keywords: words('hand[- ]?held|shoulder'),
	},
	slider: {
		use: 'controlled lateral move, product motion, restrained travel',
		keywords: words('slider|slide'),
	},
	dolly: {
		use: 'push-in / pull-back, intimate moves, product reveal',
		keywords: words('dolly|dolly[- ]?in|dolly[- ]?out'),
	},
	crane: {
		use: 'scale, arrival, geography, reveal; avoid for dialogue or tiny text',
		keywords: words('crane|boom'),
	},
	drone: {
		use: 'aerial establishing, scale, geography, environment sweep',
		keywords: words('drone|aerial|overhead'),
	},
	gimbal: {
		use: 'smooth follow, travel, motion that wants to feel handheld but not shaky',
		keywords: words('gimbal|stabilized|smooth'),
	},
}

const MOVEMENTS = {
	reveal: {
		use: 'uncover the subject through foreground, environment, or action',
		keywords: words('reveal'),
	},
	'crane-up': {
		use: 'scale, arrival, geography, reveal; avoid for dialogue or tiny text',
		keywords: words('crane up|rise'),
	},
	pedestal: {
		use: 'rise or fall with subject, status change, level shift',
		keywords: words('pedestal|boom up'),
	},
	tilt: {
		use: 'reveal vertical scale, look-up or look-down, status shift',
		keywords: words('tilt'),
	},
	'push-in': {
		use: 'discovery, realization, intimacy, product reveal',
		keywords: words('push[- ]?in|dolly[- ]?in'),
	},
	'pull-back': {
		use: 'reveal of context, character exits, full environment',
		keywords: words('pull[- ]?back|dolly[- ]?out'),
	},
	lateral: {
		use: 'travel, procession, choreography, passing foreground layers',
		keywords: words('lateral|track|sideways|crab|truck'),
	},
	orbit: {
		use: 'product hero and statuesque subjects; avoid if identity must stay fixed from one angle only',
		keywords: words('orbit|360|circular'),
	},
	pan: {
		use: 'scan, follow subject motion across frame, environment survey',
		keywords: words('pan'),
	},
	'rack-focus': {
		use: 'attention shift between two anchored objects; avoid stacking with complex camera moves',
		keywords: words('rack[- ]?focus|pull[- ]?focus'),
	},
}

const SUBJECT_RELATIONS = {
	'blocks-with': { keywords: words('block|opposite|partner') },
	discovers: { keywords: words('discover|notice|finds') },
	follows: { keywords: words('follow|track|behind') },
	holds: { keywords: words('holds|static|locked|fixed') },
	leads: { keywords: words('leads|ahead|anticipates') },
	observes: { keywords: words('observe|watches|surveillance') },
}

const ANCHOR_RULES = {
	face: 'preserve identity, do not drift across beats',
	hands: 'reduce action complexity, or split into separate clips',
	logo: 'use locked framing, no label redesign',
	text: 'use locked framing, avoid transform / pan across readable type',
	'product-shape': 'use locked framing, do not transform geometry',
	wardrobe: 'lock wardrobe across beats, do not regenerate',
	'prop-position': 'lock prop continuity, log the position if needed',
}

const EMPTY_EVALUATOR_PHRASES = [
	'cinematic camera',
	'dynamic shot',
	'epic zoom',
	'film look',
	'Hollywood style',
	'beautiful composition',
]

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
	build:
		({ angle, anchors = [], fps = 24, withAvoidList, ...chosen }) =>
		({ prompt, ctx }) => {
			const shotSize = chosen.shotSize ?? firstKeywordMatch(prompt, SHOT_SIZES)
			const lens = chosen.lens ?? firstKeywordMatch(prompt, LENSES)
			const support = chosen.support ?? firstKeywordMatch(prompt, SUPPORTS)
			const movement = chosen.movement ?? firstKeywordMatch(prompt, MOVEMENTS)
			const relation = chosen.relation ?? firstKeywordMatch(prompt, SUBJECT_RELATIONS)

			const lines: string[] = []
			if (shotSize) lines.push(`- Shot size: ${shotSize} (use: ${SHOT_SIZES[shotSize].use})`)
			if (angle) lines.push(`- Angle: ${angle}`)
			if (lens) lines.push(`- Lens feel: ${lens} (use: ${LENSES[lens].use})`)
			if (support) lines.push(`- Support: ${support} (use: ${SUPPORTS[support].use})`)
			if (movement) lines.push(`- Movement: ${movement} (use: ${MOVEMENTS[movement].use})`)
			if (relation) lines.push(`- Subject relation: camera ${relation} the subject`)
			if (anchors.length > 0) {
				lines.push('', 'Fragile anchors (must NOT change):')
				lines.push(...anchors.map((anchor) => `- ${anchor}: ${ANCHOR_RULES[anchor]}`))
			}
			if (withAvoidList) {
				lines.push('', 'Do NOT use these empty evaluators (replace with physical shot choices):')
				lines.push(
					...EMPTY_EVALUATOR_PHRASES.map(
						(phrase) => `- "${phrase}" → describe the specific shot that earns the feeling`,
					),
				)
			}
			if (lines.length === 0) return { prompt, ctx }
			const decided = { shotSize, lens, angle, support, movement, subjectRelation: relation }
			return {
				prompt: ['Shot contract:', ...lines, '', `Subject: ${prompt}`].join('\n'),
				ctx: { ...ctx, ...mapValues(decided, (value) => value ?? null), fps },
			}
		},
})
