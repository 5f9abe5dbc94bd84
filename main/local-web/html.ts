/** A piece of a page whose inserted texts are already escaped. */
export class Html {
	/**
	 * Takes the text as it is, so pass only finished markup.
	 */
	constructor(readonly text: string) {}
}

type Insert = string | number | Html | Html[] | false | undefined

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

function insert(value: Insert): string {
	// Lets `condition && html` add nothing. The number 0 still appears.
	if (value === false || value === undefined) return ''
	// Escaping nested pieces again would turn `&amp;` into `&amp;amp;`.
	if (value instanceof Html) return value.text
	if (Array.isArray(value)) return value.map((part) => part.text).join('')
	return String(value).replace(/[&<>"']/g, (character) => ENTITIES[character] ?? '')
}

/**
 * `raw` receives the processed strings, so `\n` in a template becomes a line break.
 */
export const html = (parts: TemplateStringsArray, ...values: Insert[]): Html =>
	new Html(String.raw({ raw: parts }, ...values.map(insert)))

export type Language = 'zh' | 'en'

/** Picks the wording: `say('登录', 'Sign in')`. */
export const wording =
	(language: Language) =>
	<Text extends string | Html>(chinese: Text, english: Text): Text =>
		language === 'en' ? english : chinese

export type Say = ReturnType<typeof wording>
