import * as z from 'zod'
import { SHOT_MAX_SECONDS, SHOT_MIN_SECONDS } from './shots'
import { CAMERA_MOVEMENTS, SHOT_SIZES } from './vocabularies'

/** Replaces a missing or malformed value with `fallback`, so that a model's mistake doesn't cost the whole scene. */
export const lenient = <Schema extends z.ZodType>(
	schema: Schema,
	fallback: z.core.util.NoUndefined<z.output<Schema>>,
) => schema.default(fallback).catch(() => fallback)

/** A text in Chinese and in English. */
type Words = readonly [zh: string, en: string]

/** How the editor shows a field. */
export interface ShotRow {
	/** `names` are shown side by side, `sentences` below each other. */
	as: 'line' | 'paragraph' | 'names' | 'sentences'
	label: Words
	hint: Words
}
const rows = z.registry<ShotRow>()

const text = z.string()
const textOrNull = lenient(text.nullable(), null)
const texts = lenient(z.array(text), [])

const oneText =
	(as: 'line' | 'paragraph') =>
	(label: Words, hint: Words = label) =>
		lenient(text.nullable(), null).register(rows, { as, label, hint })
const manyTexts =
	(as: 'names' | 'sentences') =>
	(label: Words, hint: Words = label) =>
		lenient(z.array(text), []).register(rows, { as, label, hint })
const [line, paragraph, names, sentences] = [
	oneText('line'),
	oneText('paragraph'),
	manyTexts('names'),
	manyTexts('sentences'),
]

/** A shot as a text model returns it. To use a new field in prompts, add it to `shotPrompt` too. */
export const ShotAnswer = z.object({
	desc: text,
	durationSec: lenient(z.int().min(SHOT_MIN_SECONDS).max(SHOT_MAX_SECONDS), 5),
	shotType: lenient(z.enum(SHOT_SIZES.map(({ id }) => id)), 'ms'),
	movement: lenient(z.enum(CAMERA_MOVEMENTS.map(({ id }) => id)), 'static'),
	lens: line(['镜头', 'Lens'], ['焦距，如 35mm', 'Focal length, such as 35mm']),
	characters: names(['登场', 'Cast'], ['角色', 'Character']),
	dialogue: lenient(z.array(z.object({ character: textOrNull, text })), []),
	narration: sentences(['旁白', 'Narration'], ['旁白…', 'Narration…']),
	props: names(['道具', 'Props']),
})
export type AnsweredField = keyof typeof ShotAnswer.shape

const FILMED: AnsweredField[] = ['desc', 'durationSec', 'shotType', 'movement', 'lens']

/** The fields that repeat what the scene tells, such as its characters. The others say how the shot is filmed. */
export const TOLD_FIELDS = (Object.keys(ShotAnswer.shape) as AnsweredField[]).filter((field) => !FILMED.includes(field))

/** Further fields of a shot. A model that reads a screenplay doesn't fill them in. */
const ShotAdditions = z.object({
	/** The last part of the shot's id. The shot keeps it when it moves, and no other shot of the scene ever gets it. */
	number: z.int().optional(),
	name: line(
		['镜名', 'Shot name'],
		['镜头名称(可选,留空回退 景别·运镜)', 'Shot name (optional; when empty, size · camera stand for it)'],
	),
	extras: lenient(z.record(text, z.array(text)).nullable(), null),
	customFields: lenient(
		z.array(z.object({ key: text, value: z.union([text, z.array(z.object({ k: text, v: text }))]) })),
		[],
	),
	promptTags: lenient(z.object({ shot: texts, light: texts, style: texts, motion: texts }).nullable(), null),
	promptEn: paragraph(['Prompt EN', 'Prompt EN'], ['English prompt…', 'English prompt…']),
	promptZh: paragraph(['Prompt ZH', 'Prompt ZH'], ['中文 prompt…', 'Chinese prompt…']),
	/** Complete prompts for the film and for the picture in each slot. They are used in place of the generated ones. */
	genPrompts: lenient(z.object({ video: text.optional(), image: z.record(text, text).optional() }).nullable(), null),
})

/** A stored shot. Shots of earlier releases may lack newer fields, and plugins may write any field. */
export type ParsedShot = Omit<z.output<typeof ShotAnswer>, 'shotType' | 'movement'> &
	Partial<Omit<z.output<typeof ShotAdditions>, 'extras'>> & {
		/** An id of `SHOT_SIZES`. */
		shotType: string
		/** An id of `CAMERA_MOVEMENTS`. */
		movement: string
		/** The user's own fields, each a list of texts. Plugins also store other values here, such as `reviewStatus`. */
		extras?: Record<string, unknown> | null
	}

/** A shot with all fields except `number`, as a model returns it when it divides a scene into new shots. */
export const WholeShot = ShotAnswer.extend(ShotAdditions.omit({ number: true }).shape)

export const blankShot = (): ParsedShot => ShotAnswer.parse({ desc: '' })

/** A shot that a plugin writes. Missing and malformed fields get default values, and unknown fields stay. */
export const GivenShot = WholeShot.extend({
	desc: lenient(text, ''),
	durationSec: lenient(z.number().positive(), blankShot().durationSec),
	extras: lenient(z.record(text, z.unknown()).nullable(), null),
	number: z.int().optional().catch(undefined),
}).loose()

export type ShotField = keyof typeof WholeShot.shape

/** The fields of `WholeShot`, in the order in which the editor shows them. */
export const SHOT_FIELDS = Object.keys(WholeShot.shape) as ShotField[]

/** How a field with texts is shown. `undefined` for a field that has its own editor. */
export const shotRowOf = (field: ShotField): ShotRow | undefined => rows.get(WholeShot.shape[field])
