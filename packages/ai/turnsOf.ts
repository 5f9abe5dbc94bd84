import type { TextMessage } from './contract'

/** A conversation turn by turn: vendors want the answers to all calls of one turn in a single one. */
export function turnsOf(messages: readonly TextMessage[]): TextMessage[][] {
	const turns: TextMessage[][] = []
	for (const message of messages) {
		const before = turns.at(-1)
		if (message.role === 'tool' && before?.[0]?.role === 'tool') before.push(message)
		else if (message.role !== 'system') turns.push([message])
	}
	return turns
}
