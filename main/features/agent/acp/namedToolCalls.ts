import type { ToolResult } from '../tools/agentTool'
import type { ToolRunner } from '../tools/toolRunner'
import type { SessionUpdate } from './sessionUpdate'

/** Matches the titles of calls to the app's own tools. `tessaro:` is the prefix of earlier releases. */
const OWN_TITLE = /^(?:vellora|tessaro):(.+)$/s

/** Tools that agents may also call by another name. */
const ALIASES: Record<string, string | undefined> = { generate: 'generate_media' }

/**
 * Runs the app's tools for agents that don't connect to the MCP server. Such an agent reports a tool call with a title
 * such as "vellora:read_canvas". Once it reports the end of that call, the tool runs and the agent gets the result.
 */
export class NamedToolCalls {
	readonly #told = new Map<string, { title: string; name: string; input: unknown }>()

	constructor(
		readonly tools: Pick<ToolRunner, 'run'>,
		readonly answer: (update: object) => void,
	) {}

	async take({ sessionUpdate, toolCallId, title, status, rawInput }: SessionUpdate): Promise<void> {
		if (typeof toolCallId !== 'string' || !toolCallId) return
		const name = sessionUpdate === 'tool_call' && OWN_TITLE.exec(title ?? '')?.[1]
		if (name && title) this.#told.set(toolCallId, { title, name, input: rawInput })
		const call = this.#told.get(toolCallId)
		if (!call || sessionUpdate !== 'tool_call_update' || (status !== 'completed' && status !== 'failed')) return
		this.#told.delete(toolCallId)
		const result = await this.tools.run(ALIASES[call.name] ?? call.name, call.input, new AbortController().signal)
		const update = { sessionUpdate, toolCallId, title: call.title, status: result.ok ? 'completed' : 'failed' }
		this.answer({ ...update, content: contentOf(result).map((content) => ({ type: 'content', content })) })
	}
}

function contentOf({ images = [], ...answer }: ToolResult): object[] {
	const { ok, result = {}, error = 'tool failed', candidates } = answer
	if (!ok) return [{ type: 'text', text: candidates || answer.result ? JSON.stringify(answer) : error }]
	const pictures = images.map(({ mimeType, dataBase64: data }) => ({ type: 'image', mimeType, data }))
	return [{ type: 'text', text: JSON.stringify(result) }, ...pictures]
}
