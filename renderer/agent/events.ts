import { appendWarn, eventBelongsToSession, type SessionEvent } from '#shared'
import { addToChat, changeChat } from './chat'
import { creationHint } from './creationHint'
import { unbindSession } from './liveSession'
import { noticeElsewhere } from './noticeElsewhere'
import { receivePlan } from './plans'
import { takeBackUnheard } from './prompts'
import { nextEntryId, useAgent } from './useAgent'

/**
 * Events of other sessions that came while a session was being started or ended. Some may belong to the new session,
 * whose id the page doesn't know yet.
 */
let early: SessionEvent[] = []

export function hearAgents(said: SessionEvent): void {
	const { session, canvasId, pending } = useAgent.getState()
	if (!eventBelongsToSession(said, { sessionId: session?.id, canvasId })) {
		if (pending && said.event.type !== 'canvas_plan') early.push(said)
		void noticeElsewhere(said)
	}
	// While a session is being started or ended (`pending`), `sessions.ts` handles the end of the old one.
	else if (!pending || said.event.type !== 'session_ended') receive(said)
}

/** Has to be called before a session is started. */
export function dropEarlyEvents(): void {
	early = []
}

export function receiveEarlyEvents(sessionId: string): void {
	const said = early.filter((other) => other.sessionId === sessionId)
	early = []
	for (const event of said) receive(event)
}

function receive({ sessionId, event }: SessionEvent): void {
	switch (event.type) {
		case 'canvas_plan':
			receivePlan(event)
			return
		case 'session_ended':
			unbindSession(event.failedStart)
			takeBackUnheard(sessionId)
			return
		case 'status': {
			const { status, model, models } = event
			useAgent.setState({ status, ...(models?.length && { models }), ...(model && { selectedModel: model }) })
			return
		}
		default:
			addToChat(event)
	}
	if (event.type !== 'turn_end') return
	const hint = creationHint(useAgent.getState().entries)
	if (hint) changeChat((entries) => appendWarn(entries, hint, nextEntryId))
}
