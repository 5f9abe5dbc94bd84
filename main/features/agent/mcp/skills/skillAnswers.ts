import type * as z from 'zod'
import type { McpToolOutput } from '../mcpMethods'

export const json = (reply: object): McpToolOutput => ({ text: JSON.stringify(reply, null, 2) })

export const failure = (text: string): McpToolOutput => ({ text, isError: true })

/** Names all problems at once, so that the agent can mend them in one go. */
export function invalidArguments({ issues }: z.ZodError): McpToolOutput {
	const problems = issues.map(({ path, message }) => `${path.join('.') || '<root>'}: ${message}`)
	return failure(`invalid arguments: ${problems.join('; ')}`)
}
