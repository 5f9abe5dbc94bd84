/*
 * Translates a text request into the messages and the tool choice of OpenAI's chat format.
 */
import type { TextMessage, TextRequest, ToolChoice } from '../contract'

export function toChatMessages({ system, prompt, messages }: TextRequest): object[] {
	// `prompt` counts only if there are no `messages`.
	const turns: TextMessage[] = messages ?? [{ role: 'user', content: prompt }]
	// Also true without a system text. A system turn among the messages wins over `system`, so the
	// two are never both sent.
	const isInstructed = !system || turns.some(({ role }) => role === 'system')
	return (isInstructed ? turns : [{ role: 'system' as const, content: system }, ...turns]).map(toChatMessage)
}

function toChatMessage({ role, content, toolCallId, toolCalls }: TextMessage): object {
	if (role === 'tool') return { role, tool_call_id: toolCallId, content }
	if (role !== 'assistant' || !toolCalls?.length) return { role, content }
	const calls = toolCalls.map(({ id, name, args }) => ({
		id,
		type: 'function',
		function: { name, arguments: JSON.stringify(args) },
	}))
	// The thoughts are taken from the first call, where the chat adapter stored them when it read
	// the answer.
	return { role, content, reasoning_content: toolCalls[0]?.reasoningContent, tool_calls: calls }
}

export const toChatToolChoice = (choice: ToolChoice): string | object =>
	typeof choice === 'string' ? choice : { type: 'function', function: { name: choice.name } }
