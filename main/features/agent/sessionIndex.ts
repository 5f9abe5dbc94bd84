import { Failure, newUuid, reason, reasonText, type SessionEntry } from '#shared'
import { CachedJson } from '../../core/cachedJson'
import { agentSessionsFile } from '../../core/paths'
import { deleteChat } from './chatFile'

const MAX_ENTRIES = 20
const TITLE_LENGTH = 60

/** The `cliId` of agents outside the app. The user doesn't see their entries among the conversations. */
export const EXTERNAL_CLI = 'external'
const isExternal = ({ cliId }: SessionEntry): boolean => cliId === EXTERNAL_CLI

interface CanvasSessions {
	/** Oldest first. */
	sessions: SessionEntry[]
	/** Empty when no conversation is open. */
	activeSessionId: string
}
type SessionIndex = Record<string, CanvasSessions>

const index = new CachedJson<SessionIndex>(agentSessionsFile, (stored) => {
	const canvases = Object.entries((stored ?? {}) as SessionIndex)
	return Object.fromEntries(
		canvases.filter(([, canvas]) => Array.isArray(canvas?.sessions) && typeof canvas.activeSessionId === 'string'),
	)
})

const sessionsOf = (all: SessionIndex, canvasId: string): CanvasSessions =>
	(Object.hasOwn(all, canvasId) && all[canvasId]) || { sessions: [], activeSessionId: '' }

/** Changes the entries of one canvas. The change counts at once; if the disk is full, it is written later. */
async function changeCanvas(
	canvasId: string,
	change: (canvas: CanvasSessions) => CanvasSessions,
): Promise<CanvasSessions> {
	await index.change((all) => ({ ...all, [canvasId]: change(sessionsOf(all, canvasId)) })).catch(() => {})
	return sessionsOf(await index.read(), canvasId)
}

export const listSessionEntries = async (canvasId: string): Promise<SessionEntry[]> =>
	sessionsOf(await index.read(), canvasId).sessions

const activeOf = ({ sessions, activeSessionId }: CanvasSessions): SessionEntry | undefined =>
	sessions.find(({ id }) => id === activeSessionId)

export const getActiveSessionEntry = async (canvasId: string): Promise<SessionEntry | undefined> =>
	activeOf(sessionsOf(await index.read(), canvasId))

export function newSessionEntry(cliId: string, title?: string): SessionEntry {
	const now = Date.now()
	return {
		id: `s-${newUuid()}`,
		cliId,
		durableHandle: null,
		title: title?.slice(0, TITLE_LENGTH) ?? reasonText('newSession', { date: localTime(new Date(now)) }),
		createdAt: now,
		lastUsedAt: now,
	}
}

function localTime(date: Date): string {
	const [month, day, hours, minutes] = [date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes()].map(
		(part) => String(part).padStart(2, '0'),
	)
	return `${date.getFullYear()}-${month}-${day} ${hours}:${minutes}`
}

/**
 * Stores a new or changed entry. Unless the entry is external, its conversation becomes the open one. If there are too
 * many entries, the oldest are deleted, external ones first.
 */
export async function openSessionEntry(canvasId: string, entry: SessionEntry): Promise<void> {
	let gone: SessionEntry[] = []
	await changeCanvas(canvasId, ({ sessions, activeSessionId }) => {
		const isKnown = sessions.some(({ id }) => id === entry.id)
		const all = isKnown ? sessions.map((one) => (one.id === entry.id ? entry : one)) : [...sessions, entry]
		const byWorth = [...all.filter(isExternal), ...all.filter((one) => !isExternal(one))]
		gone = byWorth.slice(0, Math.max(all.length - MAX_ENTRIES, 0))
		return {
			sessions: all.filter((one) => !gone.includes(one)),
			activeSessionId: isExternal(entry) ? activeSessionId : entry.id,
		}
	})
	await Promise.all(gone.map(({ id }) => deleteChat(id)))
}

/** Stores an entry for an agent outside the app that has proposed changes of the canvas. */
export const noteOutsideProposal = (canvasId: string): Promise<void> =>
	openSessionEntry(canvasId, newSessionEntry(EXTERNAL_CLI, `External ${localTime(new Date()).slice(-5)}`))

export async function patchSessionEntry(
	canvasId: string,
	entryId: string,
	patch: Partial<Pick<SessionEntry, 'title' | 'durableHandle'>>,
): Promise<SessionEntry> {
	const find = ({ sessions }: CanvasSessions) => sessions.find(({ id }) => id === entryId)
	if (!find(sessionsOf(await index.read(), canvasId))) throw new Failure(reason('sessionEntryGone', { id: entryId }))
	const changed = await changeCanvas(canvasId, (canvas) => ({
		...canvas,
		sessions: canvas.sessions.map((entry) => (entry.id === entryId ? { ...entry, ...patch } : entry)),
	}))
	return find(changed)!
}

/** The most recently used among the open conversations of all canvases. */
export async function findLatestActiveSessionEntry(): Promise<{ canvasId: string; entry: SessionEntry } | undefined> {
	const active = Object.entries(await index.read()).flatMap(([canvasId, canvas]) => {
		const entry = activeOf(canvas)
		return entry ? [{ canvasId, entry }] : []
	})
	const usedAt = ({ entry }: (typeof active)[number]) => entry.lastUsedAt || entry.createdAt
	return active.sort((a, b) => usedAt(b) - usedAt(a))[0]
}

/** Deletes all conversations of a deleted canvas. */
export async function forgetSessionsOf(canvasId: string): Promise<void> {
	const entries = await listSessionEntries(canvasId)
	await index.change(({ [canvasId]: _, ...others }) => others).catch(() => {})
	await Promise.all(entries.map(({ id }) => deleteChat(id)))
}
