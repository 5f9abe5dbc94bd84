import { create } from 'zustand'
import type { AgentStatus, ChatItem, CliSkill, SessionEntry } from '#shared'

/** The agent of the open canvas and the chat with it. Both go on while the panel is closed. */
export interface AgentState {
	/** The canvas whose chat this is. `undefined` while none is open. */
	canvasId?: string
	/** The canvas's session and chat were read. Before that, no message is sent, and no session starts by itself. */
	isRead: boolean
	/** The running session. */
	session?: { id: string; cliId: string; cliName: string; traceId: string }
	status: AgentStatus
	entries: readonly ChatItem[]
	/** The chat item that the user was led to. */
	soughtItem?: { id: string }
	/** A session is being started or ended. */
	pending: boolean
	startError?: string
	/** The user has ended the agent, so it isn't started again by itself. */
	isEnded: boolean
	/** The models that the running session offers. */
	models: readonly string[]
	selectedModel: string
	cliSkills: readonly CliSkill[]
	/** The sessions of the canvas that `listSessions` returns, oldest first. */
	sessionEntries: readonly SessionEntry[]
	activeEntryId?: string
	/** The ids of sessions that were named after a message since the canvas was opened. */
	titledEntryIds: readonly string[]
}

export const DEFAULT_MODEL = 'default'

/** The state before anything is known of a canvas's agent. */
export const NO_AGENT: AgentState = {
	canvasId: undefined,
	isRead: false,
	session: undefined,
	status: 'offline',
	entries: [],
	soughtItem: undefined,
	pending: false,
	startError: undefined,
	isEnded: false,
	models: [],
	selectedModel: DEFAULT_MODEL,
	cliSkills: [],
	sessionEntries: [],
	activeEntryId: undefined,
	titledEntryIds: [],
}

export const useAgent = create<AgentState>()(() => NO_AGENT)

export const isBusy = ({ status }: Pick<AgentState, 'status'>): boolean =>
	status === 'thinking' || status === 'spawning'

/** Whether the item waits for the user's answer. */
export const waits = (item: ChatItem): boolean =>
	(item.kind === 'plan' || item.kind === 'permission') && item.state === 'pending'

let made = 0
/** An id for a new chat item. It differs from those of stored items, which have another form. */
export const nextEntryId = (): string => `entry-${++made}`
