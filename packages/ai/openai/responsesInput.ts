/*
 * Splits a conversation into the instructions and the input items of the Responses API. System
 * messages go only into the instructions, and a single prompt counts as one user message.
 */
import type { TextMessage, TextRequest } from '../contract'

/** Converts a conversation to a list of messages, tool calls and tool results. */
export function toInput({ system, prompt, messages }: TextRequest): { instructions?: string; input: object[] } {
	const turns: TextMessage[] = messages ?? [{ role: 'user', content: prompt }]
	const told = turns.filter(({ role }) => role === 'system').map(({ content }) => content)
	return { instructions: told.join('\n\n') || system || undefined, input: turns.flatMap(toItems) }
}

function toItems({ role, content, toolCalls = [], toolCallId }: TextMessage): object[] {
	if (role === 'system') return []
	if (role === 'tool') return [{ type: 'function_call_output', call_id: toolCallId, output: content }]
	const calls = toolCalls.map(({ id, name, args }) => ({
		type: 'function_call',
		call_id: id,
		name,
		arguments: JSON.stringify(args),
	}))
	// A turn that only calls tools gets no empty message beside its calls. A turn with neither
	// text nor calls still yields a message, so it isn't lost.
	return [...(content || calls.length === 0 ? [{ role, content }] : []), ...calls]
}
