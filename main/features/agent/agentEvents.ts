import { Subject } from 'rxjs'
import type { AgentEvent, SessionEvent } from '#shared'

/** The events of all sessions, for every page that listens at that moment. */
export const agentEvents = new Subject<SessionEvent>()

export const tellPages = (sessionId: string, event: AgentEvent): void => agentEvents.next({ sessionId, event })
