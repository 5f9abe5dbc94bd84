import type { TextMessage, TextRequest, ToolChoice } from '../contract'

interface AnthropicMessage {
	role: 'user' | 'assistant'
	content: string | object[]
}

export function toAnthropicMessages(request: TextRequest): { system?: string; messages: AnthropicMessage[] } {
	if (!request.messages) return { system: request.system, messages: [{ role: 'user', content: request.prompt }] }
	const system = request.messages.find(({ role }) => role === 'system')?.content ?? request.system
	const messages: AnthropicMessage[] = []
	/** The turn that answers the calls of the one before: it must hold all answers. */
	let toolResults: object[] | undefined
	for (const message of request.messages) {
		if (message.role === 'system') continue
		if (message.role !== 'tool') {
			messages.push(toTurn(message.role, message))
			toolResults = undefined
			continue
		}
		if (!toolResults) {
			toolResults = []
			messages.push({ role: 'user', content: toolResults })
		}
		toolResults.push({
			type: 'tool_result',
			tool_use_id: message.toolCallId,
			content: message.content,
			is_error: message.isError ?? false,
		})
	}
	return { system, messages }
}

function toTurn(role: 'user' | 'assistant', { content, toolCalls }: TextMessage): AnthropicMessage {
	if (role === 'user' || !toolCalls?.length) return { role, content }
	const text = content ? [{ type: 'text', text: content }] : []
	return {
		role,
		content: [...text, ...toolCalls.map(({ id, name, args }) => ({ type: 'tool_use', id, name, input: args }))],
	}
}

export const toAnthropicToolChoice = (choice: ToolChoice): object =>
	typeof choice === 'string' ? { type: choice } : { type: 'tool', name: choice.name }
