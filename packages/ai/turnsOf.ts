import type { TextMessage } from './contract'

/** Splits a conversation into turns. Anthropic and Gemini expect the results of several tool calls in one turn. */
export function turnsOf(messages: readonly TextMessage[]): TextMessage[][] {
	const turns: TextMessage[][] = []
	for (const message of messages) {
		const before = turns.at(-1)
		if (message.role === 'tool' && before?.[0]?.role === 'tool') before.push(message)
		else if (message.role !== 'system') turns.push([message])
	}
	return turns
}
