import { errorText, type StartedSession } from '#shared'
import { useAgentSettings } from '../core/agents/agentSettings'
import { ipcClient } from '../core/ipcClient'
import { addToChat, changeChat } from './chat'
import { dropEarlyEvents, receiveEarlyEvents } from './events'
import { listSessions } from './listSessions'
import { bindSession, unbindSession } from './liveSession'
import { showWaitingPlans } from './plans'
import { DEFAULT_MODEL, NO_AGENT, useAgent } from './useAgent'

const { agent } = ipcClient

/** Goes up with each canvas that is shown. An answer that was meant for an earlier one is dropped. */
let shown = 0

/** Shows the chat of a canvas, and goes on with its session if one runs. */
export async function showAgentOf(canvasId: string | undefined): Promise<void> {
	const canvas = ++shown
	changeChat(() => [])
	useAgent.setState({ ...NO_AGENT, canvasId })
	if (!canvasId) return
	const active = await readEntries(canvasId).catch(() => null)
	if (canvas !== shown) return
	if (active?.sessionId) bindSession({ ...active, sessionId: active.sessionId }, active.status)
	if (active) await readTranscript(canvasId, active.entry.id)
	if (canvas !== shown) return
	useAgent.setState({ isRead: true })
	await showWaitingPlans()
}

/** Goes on with the session that was last open on the canvas, or else begins a new one. */
export function startSession(): Promise<void> {
	const { defaultCliId: cliId, defaultModel } = useAgentSettings.getState().settings ?? {}
	const model = defaultModel === DEFAULT_MODEL ? undefined : defaultModel
	return begin((canvasId) => agent.startForCanvas.invoke({ canvasId, cliId, model }))
}

/** Begins a new session and shows its chat. */
export const createSession = (): Promise<void> =>
	begin((canvasId) => agent.createSession.invoke({ canvasId }), { isOther: true })

export const switchSession = (entryId: string): Promise<void> =>
	begin((canvasId) => agent.switchSession.invoke({ canvasId, entryId }), { isOther: true })

/** Ends the session, and keeps `followAgent` from starting it again at once. */
export async function endSession(): Promise<void> {
	useAgent.setState({ isEnded: true })
	await stopSession()
}

export async function stopSession(): Promise<void> {
	const { canvasId, session, pending } = useAgent.getState()
	if (!canvasId || !session || pending) return
	const canvas = shown
	useAgent.setState({ pending: true })
	await agent.stopForCanvas.invoke({ canvasId }).catch(() => {})
	if (canvas !== shown) return
	unbindSession()
	useAgent.setState({ pending: false })
}

/** Starts a session. `isOther` tells that it isn't the one whose chat is shown. */
async function begin(ask: (canvasId: string) => Promise<StartedSession>, { isOther = false } = {}): Promise<void> {
	const { canvasId, pending } = useAgent.getState()
	if (!canvasId || pending) return
	const canvas = shown
	dropEarlyEvents()
	useAgent.setState({ pending: true, startError: undefined, isEnded: false, status: 'spawning' })
	let started: StartedSession
	try {
		started = await ask(canvasId)
	} catch (error) {
		if (canvas === shown) await stayAsBefore(canvasId, errorText(error))
		return
	}
	if (canvas !== shown) return
	if (isOther) changeChat(() => [])
	bindSession(started, 'ready')
	useAgent.setState({ pending: false, activeEntryId: started.entryId })
	receiveEarlyEvents(started.sessionId)
	if (isOther) await readTranscript(canvasId, started.entryId)
	await Promise.all([readEntries(canvasId).catch(() => {}), showWaitingPlans()])
}

/** Handles a start that failed. If the session that was to be replaced still runs, the chat goes on with it. */
async function stayAsBefore(canvasId: string, message: string): Promise<void> {
	const canvas = shown
	const { session } = useAgent.getState()
	const active = session && (await agent.getActiveSession.invoke({ canvasId }).catch(() => null))
	if (canvas !== shown) return
	if (active?.sessionId === session?.id && active) {
		useAgent.setState({ status: active.status })
		addToChat({ type: 'error', message })
	} else unbindSession(message)
	useAgent.setState({ pending: false })
}

/** Reads the sessions of the canvas, and returns the active one. */
async function readEntries(canvasId: string) {
	const sessionEntries = await listSessions(canvasId)
	// Asked last, because events of the session are missed between this answer and `bindSession`.
	const active = await agent.getActiveSession.invoke({ canvasId })
	if (useAgent.getState().canvasId === canvasId) useAgent.setState({ sessionEntries, activeEntryId: active?.entry.id })
	return active
}

/** Reads the chat of a session. The user can't send a message meanwhile, because it would be overwritten. */
async function readTranscript(canvasId: string, entryId: string): Promise<void> {
	useAgent.setState({ isRead: false })
	const items = await agent.loadTranscript.invoke({ canvasId, entryId }).catch(() => undefined)
	if (useAgent.getState().activeEntryId !== entryId) return
	if (items) changeChat(() => items)
	useAgent.setState({ isRead: true })
}
