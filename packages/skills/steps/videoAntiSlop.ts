/*
 * Replaces vague praise in a video prompt with wording about what the camera can show, and reports
 * what it did. The rules run in order over one growing text, and their hits are counted in total
 * and by class. The original prompt is also tested for being a bare list of tags. If there is
 * something to report, notes are appended below the cleaned text; otherwise the prompt comes back
 * untouched. The counts and the tag verdict go into ctx either way.
 */
import { countKeywordHits, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * The class has no influence on the replacement. It is the key under which hits are counted in
 * byClass.
 */
type SlopClass = 'empty-evaluator' | 'borrowed-token' | 'adjective-stacking' | 'feel-suffix' | 'negation-slop'

/** Words that a model can't show, each with its replacement. Later rules also apply to earlier replacements. */
const ANTI_SLOP_RULES: readonly (readonly [kind: SlopClass, from: RegExp, to: string])[] = [
	['empty-evaluator', words('cinematic'), 'shot scale, camera move, lighting, grade'],
	['empty-evaluator', words('epic'), 'physical scale, crowd size, lens distance'],
	[
		'empty-evaluator',
		words('beautiful|gorgeous|breathtaking|mesmerizing|stunning'),
		'color, texture, composition, material, light behavior',
	],
	['empty-evaluator', words('dynamic'), 'specific movement, speed, and endpoint'],
	['empty-evaluator', words('dramatic'), 'blocking, shadow, silence, or camera pressure'],
	['empty-evaluator', words('ultra[- ]?realistic'), 'material behavior, skin texture, lens artifacts, natural motion'],
	['empty-evaluator', words('cool transition'), 'match cut, whip pan, dissolve, hard cut, object wipe'],
	['empty-evaluator', words('magical'), 'particle behavior, glow source, motion path, interaction'],
	['empty-evaluator', words('professional'), 'product lighting setup, clean background, controlled camera'],
	['borrowed-token', words('8K|ultra[- ]?HD|high quality|RAW'), ''],
	['borrowed-token', words('masterpiece|award[- ]?winning|unreal engine|trending on artstation'), ''],
	['adjective-stacking', words('(?:insanely|highly)\\s+detailed'), 'the two details that matter, named'],
	['adjective-stacking', words('visually\\s+striking'), 'the one frame the viewer remembers, described'],
	['feel-suffix', words('atmospheric|vibey|moody'), 'named physical cause (light, weather, blocking)'],
	['negation-slop', words('no\\s+blur'), 'sharp focus on the subject'],
	['negation-slop', words('no\\s+extra\\s+fingers'), 'hands rest still on the surface'],
	['negation-slop', words('no\\s+watermark'), 'clean unbroken frame'],
]

/**
 * The optional s covers both "walk" and "walks".
 */
const VERBS = words('is|are|has|have|do|does|can|moves?|walks?|sits?|stands?|turns?|holds?|looks?')

/** A list of tags: many commas, hardly a verb. */
function isTagSalad(prompt: string): boolean {
	const parts = prompt.split(',')
	// Short prompts and those with fewer than four commas are never called tag lists, however few
	// verbs they have.
	if (prompt.split(/\s+/).length < 8 || parts.length < 5) return false
	const said = parts.filter((part) => part.trim() !== '')
	// "A fox, red fur, snow, soft light, 35mm lens" has 9 words and 5 parts without a verb, so 0 /
	// 5 is below 0.3. One part with a verb gives 0.2, still a tag list; two give 0.4, which isn't.
	// If the parts are all blank, 0 / 0 is NaN and the comparison is false.
	return said.filter((part) => countKeywordHits(part, VERBS) > 0).length / said.length < 0.3
}

export const videoAntiSlop = defineSkill({
	id: 'video-anti-slop',
	name: 'Video Anti-Slop',
	description: 'Replace empty evaluators (cinematic / epic / 8K) with physical descriptions before generation.',
	modality: 'video',
	attribution: 'After the notes of script editors: say what the camera sees, not how it should feel.',
	optionsFields: {
		detectTagSaladOnly: {
			kind: 'boolean',
			default: false,
			description:
				'When true, only rewrite comma-separated tag salad. Default false: rewrite empty evaluators regardless.',
		},
	},
	build:
		({ detectTagSaladOnly = false }) =>
		({ prompt, ctx }) => {
			const byClass: Partial<Record<SlopClass, number>> = {}
			let replaced = 0
			let rewritten = prompt
			for (const [kind, from, to] of ANTI_SLOP_RULES) {
				// Hits have to be counted before the replacement, which removes the words being
				// counted.
				const count = countKeywordHits(rewritten, from)
				if (count === 0) continue
				// Several rules share a class, so counts add up: "epic" and "dynamic" once each
				// give 2 for empty-evaluator.
				byClass[kind] = (byClass[kind] ?? 0) + count
				replaced += count
				rewritten = rewritten.replace(from, to)
			}
			// The test reads the original prompt because the replacements bring commas of their
			// own. The one for "cinematic" adds three, which could push plain prose over the limit
			// of five parts.
			const tagSalad = isTagSalad(prompt)
			// A tag list without replaced words still gets its note if detectTagSaladOnly is set.
			// The ctx entry of this early return has no byClass.
			if (replaced === 0 && !(tagSalad && detectTagSaladOnly)) {
				return { prompt, ctx: { ...ctx, videoAntiSlop: { replaced, tagSalad } } }
			}
			const advice = detectTagSaladOnly
				? 'rewrite as shooting-brief prose: one sentence per element — subject, action, camera, light, sound'
				: 'consider rewriting as shooting-brief prose'
			// Rules with an empty replacement leave gaps: "a RAW photo" turns into "a  photo", and
			// "a fox 8K, at dusk" into "a fox , at dusk". The first pattern closes the double
			// space, the second the space before the comma. The first also turns a blank line in
			// the prompt into one space.
			const lines = [
				rewritten
					.replace(/\s{2,}/g, ' ')
					.replace(/\s+,/g, ',')
					.trim(),
				'',
				`(rewrote ${replaced} empty-evaluator word(s) to physical descriptions)`,
				...(tagSalad ? [`(tag-salad pattern detected — ${advice})`] : []),
			]
			return { prompt: lines.join('\n'), ctx: { ...ctx, videoAntiSlop: { replaced, byClass, tagSalad } } }
		},
})
