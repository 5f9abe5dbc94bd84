import { definedOnly } from '../utils'
import type { AgentEvent, SessionEvent } from './agentEvent'
import type { ChatItem, ChatItemOf, PlanState } from './chatItem'

/**
 * The functions below add the events of a session to its chat. The main process uses them for the stored chat and pages
 * for the one on screen, so that both treat each event alike. The functions return new lists and change none.
 */
type Items = readonly ChatItem[]
type NewId = () => string

/** How many items a chat keeps. Older ones are dropped. */
export const TRANSCRIPT_MAX_ITEMS = 500

export function appendEvent(items: Items, event: AgentEvent, newId: NewId): ChatItem[] {
	switch (event.type) {
		case 'message_delta': {
			const last = items.at(-1)
			if (last?.kind === 'message' && last.open && last.role === 'assistant') return grow(items, last, event.text)
			return [...items, { kind: 'message', id: newId(), role: 'assistant', text: event.text, open: true }]
		}
		case 'thought': {
			const last = items.at(-1)
			if (last?.kind === 'thought' && last.open) return grow(items, last, event.text)
			return [...items, { kind: 'thought', id: newId(), text: event.text, open: true }]
		}
		case 'message':
			return append(items, { kind: 'message', id: newId(), role: event.role, text: event.text, open: false })
		case 'tool_call': {
			const { id: toolCallId, title, status } = event
			const known = items.some((item) => item.kind === 'tool' && item.toolCallId === toolCallId)
			if (!known) return [...items, { kind: 'tool', id: newId(), toolCallId, title, status }]
			return change(items, 'tool', (item) => item.toolCallId === toolCallId, { title, status })
		}
		case 'canvas_plan': {
			const { planId, summary, ops, jobIds, order, laterOrder, outside } = event
			const known = definedOnly({ jobIds, order, laterOrder, outside })
			return append(items, { kind: 'plan', id: newId(), planId, summary, ops, ...known, state: 'pending' })
		}
		case 'checks': {
			const { title, rows, exhausted } = event
			return append(items, { kind: 'checks', id: newId(), title, rows, ...(exhausted && { exhausted }) })
		}
		case 'system_notice': {
			const last = items.at(-1)
			// Some failures arrive twice, as an error and as a notice.
			if (last?.kind === 'error' && last.text === event.text) return [...items]
			return append(items, { kind: 'system', id: newId(), text: event.text, tone: event.tone })
		}
		case 'permission_request': {
			const { type: _, ...request } = event
			return [...items, { kind: 'permission', id: newId(), ...request, state: 'pending' }]
		}
		case 'permission_settled':
			return change(items, 'permission', (item) => item.requestId === event.requestId, { state: event.outcome })
		case 'error':
			return append(items, { kind: 'error', id: newId(), text: event.message })
		case 'turn_end':
			return closeAll(items)
		case 'usage':
			return [...items, { kind: 'usage', id: newId(), ...event.usage }]
		case 'status':
		case 'session_ended':
		case 'board_changed':
			return [...items]
	}
}

export const appendUserMessage = (
	items: Items,
	text: string,
	newId: NewId,
	attachments: ChatItemOf<'message'>['attachments'] = [],
): ChatItem[] => {
	const message = { kind: 'message', id: newId(), role: 'user', text, open: false } as const
	return append(items, attachments.length > 0 ? { ...message, attachments } : message)
}

export const appendWarn = (items: Items, text: string, newId: NewId): ChatItem[] =>
	append(items, { kind: 'warn', id: newId(), text })

export const markPlan = (items: Items, planId: string, state: PlanState): ChatItem[] =>
	change(items, 'plan', (item) => item.planId === planId, { state })

export const expirePendingPermissions = (items: Items): ChatItem[] =>
	change(items, 'permission', (item) => item.state === 'pending', { state: 'expired' })

/** Whether the agent has answered yet. Until then another tool can take over the session. */
export const hasAgentSpoken = (items: Items): boolean =>
	items.some((item) => item.kind === 'message' && item.role === 'assistant')

/** -1 if the list has no message of the user. */
export const findLastUserMessageIndex = (items: Items): number =>
	items.findLastIndex((item) => item.kind === 'message' && item.role === 'user')

// "add a" also matches "add an". 画 means "to draw", but 画布 is the canvas.
const CREATING = /create|make|generate|draw|add a|build|render|创建|画(?!布)|做一个|加一个|生成|出图|出视频|出音频/i

/** Whether a message of the user seems to ask for something new on the canvas. */
export const userAskedToCreate = (text: string): boolean => CREATING.test(text)

/**
 * Whether an event belongs to the chat that a page shows. Plans belong to the chat of their canvas, whichever session
 * has made them. All other events belong to the chat of their session.
 */
export const eventBelongsToSession = (
	{ sessionId, event }: SessionEvent,
	shown: { sessionId?: string; canvasId?: string },
): boolean => (event.type === 'canvas_plan' ? event.canvasId === shown.canvasId : sessionId === shown.sessionId)

const closeAll = (items: Items): ChatItem[] =>
	items.map((item) => ('open' in item && item.open ? { ...item, open: false } : item))

const append = (items: Items, item: ChatItem): ChatItem[] => [...closeAll(items), item]

const grow = (items: Items, last: ChatItemOf<'message' | 'thought'>, text: string): ChatItem[] => [
	...items.slice(0, -1),
	{ ...last, text: last.text + text },
]

function change<Kind extends ChatItem['kind']>(
	items: Items,
	kind: Kind,
	isMeant: (item: ChatItemOf<Kind>) => boolean,
	changes: Partial<ChatItemOf<Kind>>,
): ChatItem[] {
	const isOfKind = (item: ChatItem): item is ChatItemOf<Kind> => item.kind === kind
	return items.map((item) => (isOfKind(item) && isMeant(item) ? { ...item, ...changes } : item))
}
