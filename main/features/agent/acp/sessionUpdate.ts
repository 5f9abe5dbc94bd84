/*
 * Turns the updates of an agent into the events that pages show. Pieces of text become events
 * directly, while reports about tool calls first pass through the session's `ToolCalls`, so that a
 * report with gaps still gives an event with all that is known.
 */
import type { AgentEvent } from '#shared'
import { type ToolCalls, type ToolCallUpdate, toolCallEvent } from './toolCalls'

export interface SessionUpdate extends Omit<ToolCallUpdate, 'content'> {
	sessionUpdate?: string
	type?: string
	text?: unknown
	content?: unknown
	rawInput?: unknown
}

/** The text of an update, which agents put in different places. */
function textOfUpdate(update: unknown): string {
	if (typeof update === 'string') return update
	if (typeof update !== 'object' || update === null) return ''
	const { text, content } = update as SessionUpdate
	if (typeof text === 'string') return text
	// A single content block is read like an update of its own. A missing one ends the recursion
	// with an empty text.
	if (!Array.isArray(content)) return textOfUpdate(content)
	return content.map((part) => (typeof part?.text === 'string' ? part.text : '')).join('')
}

/** The event that pages show for an update; `undefined` for the many updates that they don't show. */
export function toAgentEvent(update: SessionUpdate, toolCalls: ToolCalls): AgentEvent | undefined {
	const words = (event: (text: string) => AgentEvent) => {
		const text = textOfUpdate(update)
		// An update without text gives no event.
		return text ? event(text) : undefined
	}
	switch (update.sessionUpdate ?? update.type) {
		case 'agent_message_chunk':
			return words((text) => ({ type: 'message_delta', text }))
		case 'agent_thought_chunk':
			return words((text) => ({ type: 'thought', text }))
		case 'user_message_chunk':
			return words((text) => ({ type: 'message', role: 'user', text }))
		case 'tool_call':
		case 'tool_call_update':
			return toolCallEvent(toolCalls.take(update as ToolCallUpdate))
		default:
			return undefined
	}
}
