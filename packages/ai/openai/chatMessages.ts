import type { TextMessage, TextRequest, ToolChoice } from '../contract'

export function toChatMessages({ system, prompt, messages }: TextRequest): object[] {
	if (messages) return messages.map(toChatMessage)
	const turn = { role: 'user', content: prompt }
	return system ? [{ role: 'system', content: system }, turn] : [turn]
}

function toChatMessage({ role, content, toolCallId, toolCalls }: TextMessage): object {
	if (role === 'tool') return { role, tool_call_id: toolCallId, content }
	if (role !== 'assistant' || !toolCalls?.length) return { role, content }
	const calls = toolCalls.map(({ id, name, args }) => ({
		id,
		type: 'function',
		function: { name, arguments: JSON.stringify(args) },
	}))
	return { role, content, tool_calls: calls }
}

export const toChatToolChoice = (choice: ToolChoice): string | object =>
	typeof choice === 'string' ? choice : { type: 'function', function: { name: choice.name } }
