import * as z from 'zod'

export interface TextVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** Writes the answer to the last turn, which contains a message of the user or results of tools. */
	reply?: (said: string) => string
	/** The tool calls after a message of the user. A function is also asked after each turn with results of tools. */
	calls?: ModelCall[] | ((said: string) => ModelCall[])
}

export interface ModelCall {
	name: string
	args: unknown
}

export const callsAfter = (calls: TextVendorOptions['calls'] = [], said: string, isOfUser: boolean): ModelCall[] =>
	typeof calls === 'function' ? calls(said) : isOfUser ? calls : []

export const echo = (said: string) => `You said: ${said}`

/** Checks the body of a request and returns it, or the error. */
export function checkBody<Schema extends z.ZodType>(schema: Schema, body: unknown) {
	const { data, error } = schema.safeParse(body)
	return error ? { complaint: z.prettifyError(error) } : { data: data as z.output<Schema> }
}

export const Parameters = z.looseObject({ type: z.literal('object') })
