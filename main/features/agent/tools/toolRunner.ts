import { errorText } from '#shared'
import { type AgentTool, fail, type ToolContext, type ToolInput, type ToolResult } from './agentTool'

/** The tools as one caller may use them. */
export interface ToolRunner {
	tools: AgentTool[]
	/** Never throws. Once the signal fires, nobody waits for the answer, and what the tool does ends. */
	run(name: string, input: unknown, signal: AbortSignal): Promise<ToolResult>
}

/** Agents cancel calls that were answered long ago: what such a call has left running goes on. */
export async function runTool(
	tool: AgentTool,
	input: ToolInput,
	{ signal, ...context }: { signal: AbortSignal } & ContextMaker,
): Promise<ToolResult> {
	const call = new AbortController()
	const cancel = () => call.abort(signal.reason)
	if (signal.aborted) cancel()
	signal.addEventListener('abort', cancel)
	try {
		return await tool.run(input, await context.makeContext(call.signal))
	} catch (error) {
		return fail(errorText(error))
	} finally {
		signal.removeEventListener('abort', cancel)
	}
}

interface ContextMaker {
	makeContext(signal: AbortSignal): Promise<ToolContext> | ToolContext
}

export const unknownTool = (name: string): ToolResult => fail(`unknown tool "${name}"`)

export const inputRecord = (input: unknown): ToolInput =>
	typeof input === 'object' && input !== null ? (input as ToolInput) : {}
