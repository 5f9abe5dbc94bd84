export type AgentReply =
	| { kind: 'ops'; ops: unknown[]; summary?: string }
	| { kind: 'tool_calls'; toolCalls: { name: string; args: unknown }[] }

/** Reads the `ops` or `tool_calls` from the JSON object in a model's text. `undefined` if there is no such object. */
export function parseAgentReply(text: string): AgentReply | undefined {
	const reply = readRecord(text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1))
	if (!reply) return undefined
	const { ops, summary, tool_calls: calls } = reply
	if (Array.isArray(ops)) return { kind: 'ops', ops, ...(typeof summary === 'string' && { summary }) }
	if (!Array.isArray(calls)) return undefined
	const toolCalls = calls.map((call) => {
		const { name, args } = Object(call)
		return { name: typeof name === 'string' ? name : '', args }
	})
	return { kind: 'tool_calls', toolCalls }
}

function readRecord(json: string): Record<string, unknown> | undefined {
	try {
		const value = JSON.parse(json)
		return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : undefined
	} catch {
		return undefined
	}
}
