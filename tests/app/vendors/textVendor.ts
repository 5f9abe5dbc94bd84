import * as z from 'zod'

export interface TextVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** Gives the answer to the last turn: what the user says, or what the tools found. */
	reply?: (said: string) => string
	/** What the model calls when the user speaks and it has tools; or what it calls after each turn, the tools' too. */
	calls?: ModelCall[] | ((said: string) => ModelCall[])
}

export interface ModelCall {
	name: string
	args: unknown
}

export const callsAfter = (calls: TextVendorOptions['calls'] = [], said: string, isOfUser: boolean): ModelCall[] =>
	typeof calls === 'function' ? calls(said) : isOfUser ? calls : []

export const echo = (said: string) => `You said: ${said}`

/** What is wrong with a body, or the body. */
export function checkBody<Schema extends z.ZodType>(schema: Schema, body: unknown) {
	const { data, error } = schema.safeParse(body)
	return error ? { complaint: z.prettifyError(error) } : { data: data as z.output<Schema> }
}

export const Parameters = z.looseObject({ type: z.literal('object') })
