import { create } from 'zustand'
import type { AgentStatus, ChatItem, CliSkill, SessionEntry } from '#shared'

/**
 * The agent of the open canvas and the chat with it. It lives outside React and whether the panel is open or not: the
 * agent works on while nobody looks.
 */
export interface AgentState {
	/** The canvas whose chat this is; absent while none is open. */
	canvasId?: string
	/** What the canvas already has was read: now something may be said, or a session started. */
	isRead: boolean
	/** The running one. */
	session?: { id: string; cliId: string; cliName: string; traceId: string }
	status: AgentStatus
	entries: readonly ChatItem[]
	/** Somebody was led to it. */
	soughtItem?: { id: string }
	/** A session is being started or ended. */
	pending: boolean
	startError?: string
	/** Somebody has ended the agent: it starts again when they want it to. */
	isEnded: boolean
	/** Of the running session. */
	models: readonly string[]
	selectedModel: string
	cliSkills: readonly CliSkill[]
	/** All sessions of the canvas, oldest first. */
	sessionEntries: readonly SessionEntry[]
	activeEntryId?: string
	/** Those that were named after what was said. */
	titledEntryIds: readonly string[]
}

export const DEFAULT_MODEL = 'default'

/** As a canvas is before anything is known of its agent. */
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

/** Does it ask for an answer? */
export const waits = (item: ChatItem): boolean =>
	(item.kind === 'plan' || item.kind === 'permission') && item.state === 'pending'

let made = 0
/** Stored items have ids of other forms. */
export const nextEntryId = (): string => `entry-${++made}`
