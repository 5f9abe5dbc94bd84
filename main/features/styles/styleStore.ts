/*
 * Combines the built-in styles with the user's own ones from a JSON list file, and adds, changes
 * and removes the own ones. Whatever is read from that file passes through `toStyles`, which mends
 * or drops entries. Both writers build the new list from that result, so an entry that cannot be
 * read is gone from the file after the next change.
 */
import * as z from 'zod'
import { definedOnly, newUuid, OWN_STYLE_CATEGORY, STYLE_CATEGORIES, type StylePreset } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { stylesFile } from '../../core/paths'
import { BUILTIN_STYLES } from './builtinStyles'

const text = z.string().optional()
const yesOrNo = z.boolean().optional()

export const StyleInput = z.object({
	id: text,
	name: z.string().min(1),
	nameEn: text,
	description: text,
	category: z.string().trim().min(1).max(24).optional(),
	positivePrompt: text,
	negativePrompt: text,
	coverAssetUrl: text,
	refAssetUrls: z.array(z.string()).optional(),
	useCoverAsRef: yesOrNo,
	tags: z.array(z.string()).optional(),
	isRecommended: yesOrNo,
})
export type StyleInput = z.output<typeof StyleInput>

const storedText = text.catch(undefined)
/**
 * A list keeps its non-empty strings, so `['a', '', 3]` becomes `['a']`; a value that is no list
 * counts as absent.
 */
const storedTexts = z
	.array(z.unknown())
	.transform((list) => list.filter((entry): entry is string => typeof entry === 'string' && entry !== ''))
	.optional()
	.catch(undefined)
const storedYes = z.boolean().catch(false)

/** A style in the file. The user may have edited the file, so optional fields with a wrong type are ignored. */
const StoredStyle = z.object({
	id: z.string().min(1),
	name: z.string().min(1),
	nameEn: storedText,
	description: storedText,
	category: z.string().min(1).catch(OWN_STYLE_CATEGORY),
	positivePrompt: storedText,
	negativePrompt: storedText,
	coverAssetUrl: storedText,
	refAssetUrls: storedTexts,
	useCoverAsRef: storedYes,
	tags: storedTexts,
	isRecommended: storedYes,
	createdAt: storedText,
	updatedAt: storedText,
})

const toStyles = (stored: unknown[]): StylePreset[] =>
	stored.flatMap((entry) => {
		// Without a usable id or name the parse fails, `data` is undefined and the entry is
		// skipped instead of failing the whole list.
		const { data } = StoredStyle.safeParse(entry)
		return data ? [{ ...data, builtin: false }] : []
	})

/** The built-in styles and the user's own ones. An own style replaces a built-in one with the same id. */
export async function listStyles(): Promise<StylePreset[]> {
	const own = toStyles(await readJsonList(stylesFile))
	// A Map keeps the last value for a key, so the own styles must come second to win.
	const byId = new Map([...BUILTIN_STYLES, ...own].map((style) => [style.id, style]))
	return [...byId.values()].sort(
		(a, b) =>
			Number(b.isRecommended ?? false) - Number(a.isRecommended ?? false) ||
			categoryRank(a) - categoryRank(b) ||
			byName.compare(a.name, b.name),
	)
}

const byName = new Intl.Collator('zh-Hans-CN')

function categoryRank({ category }: StylePreset): number {
	const rank = (STYLE_CATEGORIES as readonly string[]).indexOf(category)
	// `indexOf` gives -1 for an unlisted category, which would sort it first; the list's length
	// puts it last.
	return rank < 0 ? STYLE_CATEGORIES.length : rank
}

/** Adds a style, or changes the one of that id; what the input leaves out stays as it is. */
export const upsertStyle = (input: StyleInput): Promise<StylePreset> =>
	changeJsonList(stylesFile, async (list, write) => {
		const styles = toStyles(list)
		// Looks among the own styles, so the first save under a built-in id starts from the
		// defaults below, not from the built-in's texts.
		const stored = styles.find(({ id }) => id === input.id)
		const now = new Date().toISOString()
		// Later entries win: defaults, stored values, input, then the fields the input may not
		// decide. An empty id matches no stored style and gets a new one.
		const style: StylePreset = {
			category: OWN_STYLE_CATEGORY,
			useCoverAsRef: false,
			isRecommended: false,
			createdAt: now,
			...definedOnly({ ...stored }),
			...definedOnly(input),
			id: input.id || newUuid(),
			builtin: false,
			updatedAt: now,
		}
		await write(stored ? styles.map((other) => (other === stored ? style : other)) : [...styles, style])
		return style
	})

export const removeStyle = (id: string): Promise<void> =>
	changeJsonList(stylesFile, (list, write) => write(toStyles(list).filter((style) => style.id !== id)))
