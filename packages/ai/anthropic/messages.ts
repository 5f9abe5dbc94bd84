/*
 * Turns a text request into the form of Anthropic's Messages API, where the system prompt stands
 * apart from the messages. `turnsOf` groups the conversation, and each group becomes one message.
 */
import type { TextMessage, TextRequest, ToolChoice } from '../contract'
import { turnsOf } from '../turnsOf'

interface AnthropicMessage {
	role: 'user' | 'assistant'
	content: string | object[]
}

export function toAnthropicMessages(request: TextRequest): { system?: string; messages: AnthropicMessage[] } {
	if (!request.messages) return { system: request.system, messages: [{ role: 'user', content: request.prompt }] }
	// The first system message wins over `request.system`.
	const system = request.messages.find(({ role }) => role === 'system')?.content ?? request.system
	return { system, messages: turnsOf(request.messages).map(toMessage) }
}

function toMessage(turn: TextMessage[]): AnthropicMessage {
	const { role, content, toolCalls } = turn[0]!
	// The API expects tool results from the user, so the whole group becomes one user message with
	// a block for each result.
	if (role === 'tool') return { role: 'user', content: turn.map(toToolResult) }
	if (role !== 'assistant') return { role: 'user', content }
	if (!toolCalls?.length) return { role, content }
	// The API refuses empty text blocks, so a call without words gets none.
	const text = content ? [{ type: 'text', text: content }] : []
	return {
		role,
		content: [...text, ...toolCalls.map(({ id, name, args }) => ({ type: 'tool_use', id, name, input: args }))],
	}
}

const toToolResult = ({ toolCallId, content, isError = false }: TextMessage): object => ({
	type: 'tool_result',
	tool_use_id: toolCallId,
	content,
	is_error: isError,
})

export const toAnthropicToolChoice = (choice: ToolChoice): object =>
	typeof choice === 'string' ? { type: choice } : { type: 'tool', name: choice.name }
