/*
 * Defines what a model must answer about a scene and builds the prompts that ask for it. The
 * schemas serve twice: the callers pass them along to have answers checked, and instructionsFor
 * prints them into the prompt as JSON Schema, so a changed field changes both. A scene without
 * shots gets the instructions for SceneAnswer. One that has shots gets those for
 * ChangedSceneAnswer and a list of its shots, which the model may keep by number. The prompt for
 * dividing a scene anew is simpler and carries no schema.
 */
import * as z from 'zod'
import {
	type AnsweredField,
	CAMERA_MOVEMENTS,
	lenient,
	type ParsedShot,
	SHOT_SIZES,
	ShotAnswer,
	TIMES_OF_DAY,
	TOLD_FIELDS,
	WholeShot,
} from '#shared'
import type { UnreadScene } from './readScenes'

const SCRIPT_TITLE = 'Screenplay'

const text = z.string()
const texts = lenient(z.array(text), [])

const ScriptBeat = z.object({
	kind: z.enum(['dialogue', 'action', 'narration', 'transition']),
	character: text.nullish(),
	text,
})

/**
 * `heading` and `summary` have no fallback, so an answer without them is refused. The defaults of
 * `beats` and `shots` only step in for a missing field, not for null.
 */
export const SceneAnswer = z.object({
	heading: text,
	summary: text,
	characters: texts,
	location: lenient(text, ''),
	timeOfDay: lenient(z.enum(TIMES_OF_DAY), 'UNKNOWN'),
	beats: z.array(ScriptBeat).default([]),
	shots: z.array(ShotAnswer).default([]),
})
export type SceneAnswer = z.output<typeof SceneAnswer>

/**
 * The number of a shot that the scene already has. Some models put the number into an object, as for a new shot, or
 * between quotes.
 */
const KeptShot = z.preprocess((shot) => Number(Object(shot).number ?? shot), z.int())

/** The answer for a scene that already has shots. Those that still fit come as their numbers. */
export const ChangedSceneAnswer = SceneAnswer.extend({ shots: z.array(z.union([ShotAnswer, KeptShot])).default([]) })
/**
 * An item of `shots` is a whole shot or an integer. A quoted "4" becomes 4, while other words
 * become NaN and are refused. joinAnswers in readScenes.ts tells the two apart by `typeof` and
 * swaps each number for the shot that has it.
 */
export type ChangedSceneAnswer = z.output<typeof ChangedSceneAnswer>

/**
 * Heading and summary may be missing, because resegmentScene takes only the shots.
 */
export const ResegmentAnswer = z.object({
	heading: text.optional(),
	summary: text.optional(),
	beats: z.array(ScriptBeat).default([]),
	shots: z.array(WholeShot).default([]),
})

/**
 * Ids "ms" and "cu" would give "one of: ms/cu".
 */
const oneOf = (terms: readonly { id: string }[]): string => `one of: ${terms.map(({ id }) => id).join('/')}`

/** What the model is told about each field of a shot. */
const ASKED_OF_SHOTS: Record<AnsweredField, string> = {
	desc: 'a prompt-ready visual description',
	durationSec:
		'integer between 3 and 8, shorter for fast action, longer for atmospheric pacing, estimate as appropriate',
	shotType: oneOf(SHOT_SIZES),
	movement: oneOf(CAMERA_MOVEMENTS),
	lens: 'focal length e.g. 35mm, null if unknown',
	characters: 'array of character names appearing in this shot',
	dialogue: 'dialogue in this shot, each {character: name or null, text: line}; empty array if none',
	narration: 'narration/environment description lines in this shot, string array; empty array if none',
	props: 'key props appearing in this shot, string array; empty array if none',
}

/**
 * The pieces are joined without a separator, so a sentence that needs a space before it must bring
 * its own. Times of day and kinds of beats are written out by hand here and have to be kept in
 * step with TIMES_OF_DAY and ScriptBeat.
 */
export const SCRIPT_PARSE_SYSTEM_PROMPT = [
	'You are a professional script parsing assistant. For each scene in the given script excerpt, extract:',
	'1) characters (array of all character names appearing in this scene, deduplicated);',
	"2) location (where this scene takes place, e.g. 'café corner', 'street'; empty string if unknown);",
	'3) timeOfDay (when this scene takes place, one of: DAY/NIGHT/DAWN/DUSK/UNKNOWN; use UNKNOWN if unsure);',
	'4) summary (one-sentence summary of what happens in this scene);',
	'5) beats (per-line beats, kind must be one of four English values: dialogue/action/narration/transition — do not use Chinese or other words; for dialogue fill character, fill null for others).',
	'Fill null / empty array / empty string / UNKNOWN for fields that cannot be determined; do not fabricate.',
	'Additionally, break down each scene into shots: divide the scene chronologically into individual shots (no gaps, no overlaps),',
	'each shot is a self-contained 3–8 second visual. Dialogue-heavy scenes get fewer shots, action scenes get more, count adapts to scene length.',
	`For each shot output: ${Object.entries(ASKED_OF_SHOTS)
		.map(([field, told]) => `${field} (${told})`)
		.join(', ')}. `,
	'Assign dialogue and narration to their respective shots in chronological order, no duplicates, no omissions.',
	' Titles, credits and lists of characters are no shots.',
].join('')

const EXAMPLE_ANSWER: Pick<SceneAnswer, 'heading' | 'summary' | 'beats' | 'shots'> = {
	heading: 'Example: Café',
	summary: 'Two people agree to escape together at a café.',
	beats: [
		{ kind: 'narration', character: null, text: 'Evening. A café corner.' },
		{ kind: 'dialogue', character: 'Noor', text: 'We leave tonight.' },
	],
	shots: [
		{
			desc: 'Warm-lit café panorama, two people talking quietly',
			durationSec: 4,
			shotType: 'ms',
			movement: 'static',
			lens: '50mm',
			characters: ['Noor', 'Elias'],
			dialogue: [],
			narration: [],
			props: ['coffee cup'],
		},
	],
}

const FENCE = '```'
/**
 * JSON.stringify leaves out fields that are `undefined`, so a present shot is listed only with
 * what it has.
 */
const fenced = (value: unknown): string => `${FENCE}\n${JSON.stringify(value, null, 2)}\n${FENCE}`

const instructionsFor = (answer: z.ZodType): string => `${SCRIPT_PARSE_SYSTEM_PROMPT}


# Output Format
Output a single JSON object strictly following the JSON Schema below. Do not wrap in ${FENCE}json code blocks, do not append prose, instructions, or prefixes.
Fill null or leave empty arrays for fields that cannot be determined; do not fabricate.

${fenced(z.toJSONSchema(answer))}

# Example output (reference structure only, content unrelated to this scene)
${fenced(EXAMPLE_ANSWER)}
`

/** Built only once, because the instructions are the same for each scene. */
const instructions = {
	new: once(() => instructionsFor(SceneAnswer)),
	changed: once(() => instructionsFor(ChangedSceneAnswer)),
}

/**
 * Has to stay a function declaration: `instructions` calls it further up while the module loads,
 * where a `const` could not be used yet. The text itself is made at the first prompt.
 */
function once(make: () => string): () => string {
	let made: string | undefined
	return () => {
		made ??= make()
		return made
	}
}

/**
 * The number is included because the model names a shot by it. Fields that aren't listed here stay
 * unknown to the model, but a kept shot doesn't lose them, since joinAnswers takes the stored
 * shot.
 */
const PRESENT_FIELDS = ['number', 'desc', ...TOLD_FIELDS] as const

const presentShots = (shots: ParsedShot[]): string => `
# Present Shots
The text of this scene was changed after it had been divided into these shots, for which pictures and films were made:
${fenced(shots.map((shot) => Object.fromEntries(PRESENT_FIELDS.map((field) => [field, shot[field]]))))}
Divide the scene as it is now. Where one of these shots still shows what the text says, put its number alone into the list "shots", in place of the whole shot. Write out only what is new or has become another.
`

/**
 * When a scene is asked for in parts, each part comes with the same heading, lead and shots, and
 * only `body` differs.
 */
export function buildScenePrompt({ heading, lead, body, shots = [] }: Omit<UnreadScene, 'text'>): string {
	// An empty `lead` adds nothing, and a heading that is null or empty makes the model invent a
	// short one.
	return `${shots.length > 0 ? instructions.changed() + presentShots(shots) : instructions.new()}
# This Scene
Script title: ${SCRIPT_TITLE}
${lead && `Before its heading stands (titles and credits are no shots):\n${lead}\n\n`}Scene: ${heading || '(untitled: call it something short, in the language of its text)'}
Body:
${body}`
}

export function buildResegmentPrompt(sceneHeading: string, sceneText: string, wishes = ''): string {
	// Blank wishes trim to an empty string, which leaves out the title of this section too.
	const additional = wishes.trim() && `\n\nAdditional segment requirements:\n${wishes.trim()}`
	return `${SCRIPT_PARSE_SYSTEM_PROMPT}\n\nScene: ${sceneHeading || '(untitled)'}\nText:\n${sceneText}${additional}`
}
