/** The names in braces that a text waits for: `count` in "{count} nodes". */
export type GapsIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | GapsIn<Rest> : never

/** What a function takes to fill a text: the values of its gaps, no more and no less; nothing for a text without gaps. */
export type GapArgs<Text, Values extends Record<string, unknown>> = [GapsIn<Text>] extends [never]
	? []
	: [values: Pick<Values, GapsIn<Text>>]

/** A gap without a value stays as it is written. */
export function fillGaps(text: string, values?: Record<string, unknown>): string {
	if (!values) return text
	return text.replace(/\{(\w+)\}/g, (written, name: string) =>
		Object.hasOwn(values, name) ? String(values[name] ?? written) : written,
	)
}
