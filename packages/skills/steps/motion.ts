/*
 * Places a block of physical directions before a video prompt: what moves, with how much force, in
 * which three beats, and what must stay constant. Subject and force are each looked up in a table,
 * by option or by the prompt's words, and have defaults, so the block is complete for any prompt.
 * A sample schedule is added for the one case that it fits. The resolved values go into
 * `ctx.motion`.
 */
import { clamp } from '../clamp'
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * The pronoun 他 (he) is also a syllable of 其他, 吉他 and 维他, so the lookbehind skips it there;
 * otherwise a guitar would count as an actor. 风 (wind) needs a qualifier such as 大 or 狂, because
 * it is also part of words like 风格 (style).
 */
const MOTION_SUBJECTS = {
	actor: {
		subjectVerb: 'the actor',
		beatPattern:
			'setup: subject enters or holds a recognizable pose. action: one true visible gesture (inhales, grips tighter, sets the cup down without looking away). resolution: changed end state holds for one second.',
		constraint: 'one true visible gesture per beat; no fidgeting across beats; preserve hands, face, wardrobe.',
		keywords: words(
			'actor|person|character|man|woman|figure|performer|he|she|they',
			'演员|人物|角色|男人|女人|男子|女子|男孩|女孩|少年|少女|老人|孩子|舞者|(?<![其吉维])他|她',
		),
	},
	object: {
		subjectVerb: 'the object',
		beatPattern:
			'setup: object at rest or in initial position. action: physical force applied (swept, dropped, lifted, struck). resolution: object settles into new state, momentum decays, friction takes over.',
		constraint: "describe mass, force, material — not 'cinematic object'. protect logos, labels, geometry.",
		keywords: words(
			'object|prop|cup|bottle|book|door|receipt|product|item',
			'物体|道具|杯子|瓶子|书本|大门|房门|产品|商品',
		),
	},
	environment: {
		subjectVerb: 'the environment',
		beatPattern:
			'setup: weather / atmospheric state visible. action: environmental change (rain streaks, puddle ripples, candle flame bending). resolution: new state visible (puddles spread, smoke trails settle).',
		constraint: "weather motion is slow; don't stack wind + rain + time-lapse in one clip.",
		keywords: words(
			'environment|rain|wind|smoke|mist|flame|candle|fire|weather',
			'环境|雨(?!林)|[大狂微寒海]风|风吹|烟雾|薄雾|火焰|烛火|蜡烛|天气',
		),
	},
}

/**
 * The lookahead after 走 (walk) excludes 走廊, a corridor, which is a place and no movement.
 */
const FORCE_LEVELS = {
	still: {
		text: 'no force — the subject does not move on its own',
		keywords: words('still|stationary|static|no motion|holds pose|stands still', '静止|不动|静静站'),
	},
	gentle: {
		text: 'low force — gravity alone, breath, slow drift',
		keywords: words('gentle|soft|breath|drift|slow|calm', '轻轻|轻柔|柔和|缓缓|缓慢|慢慢|呼吸|飘|平静'),
	},
	moderate: {
		text: 'human-scale force — push, lift, place, stir',
		keywords: words('moderate|walk|push|lift|place|stir|set down', '走(?!廊)|推开|推动|举起|拿起|放下|搅拌'),
	},
	forceful: {
		text: 'deliberate effort — strike, swing, throw, leap',
		keywords: words('forceful|strike|swing|throw|leap|slam|slams|slamming', '用力|猛地|击打|挥舞|投掷|跳跃|跃起|摔'),
	},
	extreme: {
		text: 'outside human scale — explosion, crash, storm, fall',
		keywords: words('extreme|explosion|crash|storm|fall|impact', '爆炸|坠落|坠毁|撞毁|撞击|风暴|暴风'),
	},
}

/**
 * The times are fixed text and add up to six seconds, so these lines suit no other duration. The
 * empty first entry sets them off from the list above.
 */
const SAMPLE_SCHEDULE = [
	'',
	'Sample beat schedule for 6s shot:',
	'  0-2s: setup (subject visible, environment readable)',
	'  2-4s: action (one true gesture, one physical event)',
	'  4-6s: changed end state (holds for ~2s)',
]

export const motion = defineSkill({
	id: 'motion',
	name: 'Motion',
	description: 'Append physical-motion vocabulary + 3-beat time segmentation (subject + force + timing).',
	modality: 'video',
	attribution: 'After the beats of screen acting and animation: set up, act, settle.',
	optionsFields: {
		subject: { kind: 'enum', values: valuesOf(MOTION_SUBJECTS), description: 'What is moving.' },
		force: { kind: 'enum', values: valuesOf(FORCE_LEVELS), description: 'How much force the motion carries.' },
		beat: {
			kind: 'enum',
			values: ['setup', 'action', 'resolution', 'single'],
			description: 'Which beat of the 3-beat segmentation this shot covers.',
		},
		durationSec: { kind: 'number', min: 1, max: 15, default: 6, description: 'Total shot duration in seconds.' },
	},
	// `subject` and `force` stay in `chosen` without a default. With one here, the search of the
	// prompt below would never run.
	build:
		({ beat = 'single', durationSec: askedSec = 6, ...chosen }) =>
		({ prompt, ctx }) => {
			// "Throw a bottle" gives the subject `object` and the force `forceful`. If the words
			// settle neither, the result is an actor moving with moderate force.
			const subject = chosen.subject ?? firstKeywordMatch(prompt, MOTION_SUBJECTS) ?? 'actor'
			const force = chosen.force ?? firstKeywordMatch(prompt, FORCE_LEVELS) ?? 'moderate'
			// The field accepts 1 second, but the shot is raised to at least 2. The schedule's
			// test below uses this clamped value, and so does `ctx`.
			const durationSec = clamp(askedSec, 2, 15)
			const { subjectVerb, beatPattern, constraint } = MOTION_SUBJECTS[subject]
			const lines = [
				'Motion contract:',
				`- Subject: ${subjectVerb}.`,
				`- Force: ${FORCE_LEVELS[force].text}.`,
				`- Time segmentation: ${beatPattern}`,
				`- Continuity constraint: ${constraint}`,
				...(beat === 'single' && durationSec === 6 ? SAMPLE_SCHEDULE : []),
				'',
				`Subject: ${prompt}`,
			]
			return { prompt: lines.join('\n'), ctx: { ...ctx, motion: { subject, force, beat, durationSec } } }
		},
})
