import { type AgentEvent, appendEvent, type ChatItem, TRANSCRIPT_MAX_ITEMS } from '#shared'
import { isCanvasMoving } from '../canvas/store'
import { announce } from '../canvas/workspace/feedback'
import { translateReason, translateStored } from '../core/locale'
import { nextEntryId, useAgent } from './useAgent'
import { orderWords } from './useOrderWords'

type Piece = Extract<AgentEvent, { type: 'message_delta' | 'thought' }>

/** Text that isn't in the chat yet. It is drawn together, because an answer may come in hundreds of pieces a second. */
let pieces: Piece[] = []
let frame = 0

/** Changes the shown chat, after the text in `pieces` was added to it. */
export function changeChat(change: (entries: readonly ChatItem[]) => readonly ChatItem[]): void {
	const said = pieces
	pieces = []
	cancelAnimationFrame(frame)
	frame = 0
	useAgent.setState(({ entries }) => ({
		entries: change(said.reduce(fold, entries)).slice(-TRANSCRIPT_MAX_ITEMS),
	}))
}

/** Adds an event to the chat. Text is collected in `pieces` first. */
export function addToChat(event: AgentEvent): void {
	if (event.type !== 'message_delta' && event.type !== 'thought') {
		const known = new Set(useAgent.getState().entries)
		changeChat((entries) => fold(entries, event))
		for (const item of useAgent.getState().entries) if (!known.has(item)) readOut(item)
		return
	}
	const last = pieces.at(-1)
	if (last?.type === event.type) pieces[pieces.length - 1] = { ...last, text: last.text + event.text }
	else pieces.push(event)
	frame ||= requestAnimationFrame(drawText)
}

/** Has screen readers read a new answer, permission request or error. An answer is read once it is complete. */
function readOut(item: ChatItem): void {
	if (item.kind === 'message' && item.role === 'assistant' && !item.open)
		announce(translateStored('agent.heard.answer', { text: item.text }))
	else if (item.kind === 'permission' && item.state === 'pending') {
		const order = item.order && translateStored('agent.order.question', orderWords(item.order, translateStored))
		const text = [order, translateReason(item.title)].filter(Boolean).join(' — ')
		announce(translateStored('agent.heard.question', { text }))
	} else if (item.kind === 'error') announce(translateReason(item.text))
}

function drawText(): void {
	if (isCanvasMoving()) frame = requestAnimationFrame(drawText)
	else changeChat((entries) => entries)
}

const fold = (entries: readonly ChatItem[], event: AgentEvent): readonly ChatItem[] =>
	appendEvent(entries, event, nextEntryId)
