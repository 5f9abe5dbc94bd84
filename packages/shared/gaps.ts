/** The names of the gaps in a text, such as `count` in "{count} nodes". */
export type GapsIn<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | GapsIn<Rest> : never

/** The arguments of a function that fills the gaps of a text: a value for each gap, or no argument if there is none. */
export type GapArgs<Text, Values extends Record<string, unknown>> = [GapsIn<Text>] extends [never]
	? []
	: [values: Pick<Values, GapsIn<Text>>]

/** Puts values into the gaps of a text. A gap without a value stays as it is. */
export function fillGaps(text: string, values?: Record<string, unknown>): string {
	if (!values) return text
	return text.replace(/\{(\w+)\}/g, (written, name: string) =>
		Object.hasOwn(values, name) ? String(values[name] ?? written) : written,
	)
}
