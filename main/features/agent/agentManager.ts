import { stat } from 'node:fs/promises'
import {
	type ActiveSessionInfo,
	type AgentSettings,
	Failure,
	hasAgentSpoken,
	reason,
	type SessionEntry,
	type StartedSession,
	tasksInTurn,
	type Why,
} from '#shared'
import { forgetUserEnv } from '../../core/userPath'
import { onCanvasRemoved } from '../canvas/projects'
import type { AcpSessionOptions } from './acp/acpSession'
import { readAgentSettings } from './agentSettings'
import { readChat } from './chatFile'
import { findCliSpec } from './cliRegistry'
import { detectCli } from './detectClis'
import { discardPlansOfCanvas } from './plans/canvasPlans'
import {
	findLatestActiveSessionEntry,
	forgetSessionsOf,
	getActiveSessionEntry,
	listSessionEntries,
	newSessionEntry,
	openSessionEntry,
} from './sessionIndex'
import { LiveSession } from './sessions/liveSession'
import { prepareWorkspace } from './workspace/prepareWorkspace'

const MAX_AGENT_SESSIONS = 4

interface StartRequest {
	canvasId: string
	entry: SessionEntry
	model?: string
	/** Ends once the new one can be talked with, and doesn't count until then. */
	replaced?: LiveSession
}

/** Every agent that runs: at most one a canvas, and a few in all. */
class AgentManager {
	readonly #live = new Set<LiveSession>()
	/** What one canvas is asked for happens in turn, so that no two agents start for it. */
	readonly #turns = new Map<string, ReturnType<typeof tasksInTurn>>()
	/** What people have switched last in this run of the app. */
	#autoApproves?: boolean

	#inTurn<Result>(canvasId: string, task: () => Promise<Result>): Promise<Result> {
		const turns = this.#turns.get(canvasId) ?? tasksInTurn(1)
		this.#turns.set(canvasId, turns)
		return turns(task)
	}

	#runningOn(canvasId: string): LiveSession | undefined {
		return [...this.#live].find((session) => session.canvasId === canvasId && !session.isOver)
	}

	findSession(sessionId: string): LiveSession | undefined {
		return [...this.#live].find(({ id, isOver }) => id === sessionId && !isOver)
	}

	/** For who can't do without it. */
	session(sessionId: string): LiveSession {
		const found = this.findSession(sessionId)
		if (!found) throw new Failure(reason('agentGone'))
		return found
	}

	async getActiveSession(canvasId: string): Promise<ActiveSessionInfo | null> {
		const entry = await getActiveSessionEntry(canvasId)
		if (!entry) return null
		const live = this.#runningOn(canvasId)
		if (live?.entry.id !== entry.id)
			return { entry, sessionId: null, cliId: entry.cliId, cliName: '', status: 'offline' }
		const { entryId: _, ...started } = live.started
		return { entry, ...started, status: live.status }
	}

	/** Joins the agent that runs on the canvas, or starts one for its open conversation, or for a first one. */
	startForCanvas({ canvasId, cliId, model }: { canvasId: string; cliId?: string; model?: string }) {
		return this.#inTurn(canvasId, async (): Promise<StartedSession> => {
			const active = await getActiveSessionEntry(canvasId)
			const running = this.#runningOn(canvasId)
			if (running && running.entry.id === active?.id) return running.started
			const entry = active
				? await withChosenTool(active, cliId)
				: newSessionEntry(await chooseCli(cliId, reason('noDefaultCli')))
			return await this.#start({ canvasId, entry, model, replaced: running })
		})
	}

	createSession({ canvasId, cliId, title }: { canvasId: string; cliId?: string; title?: string }) {
		return this.#inTurn(canvasId, async () => {
			const entry = newSessionEntry(await chooseCli(cliId, reason('noCliForNewSession')), title)
			return await this.#start({ canvasId, entry, replaced: this.#runningOn(canvasId) })
		})
	}

	switchSession({ canvasId, entryId }: { canvasId: string; entryId: string }) {
		return this.#inTurn(canvasId, async () => {
			const entry = (await listSessionEntries(canvasId)).find(({ id }) => id === entryId)
			if (!entry) throw new Failure(reason('sessionEntryGone', { id: entryId }))
			return await this.#start({ canvasId, entry, replaced: this.#runningOn(canvasId) })
		})
	}

	async #start(request: StartRequest): Promise<StartedSession> {
		try {
			return await this.#tryToStart(request)
		} catch (error) {
			// People mend it in a terminal, which then has a new tool or a new key.
			forgetUserEnv()
			throw error
		}
	}

	async #tryToStart({ canvasId, entry, model, replaced }: StartRequest): Promise<StartedSession> {
		// The agent may still be writing down what it should remember.
		const earlier = [...this.#live].filter((session) => session.entry.id === entry.id)
		await Promise.all(earlier.map((session) => session.end()))
		const options = await optionsFor(entry, model)

		const others = () => [...this.#live].filter((session) => session !== replaced && !session.isOver)
		while (others().length >= MAX_AGENT_SESSIONS) await endLongestIdle(others())
		// Nothing is waited for in between: starts at the same moment must not get past the limit, nor miss the switch.
		const autoApprove = this.#autoApproves ?? options.autoApprove
		const live = new LiveSession(canvasId, entry, { ...options, autoApprove })
		this.#live.add(live)
		void live.ended.then(() => this.#live.delete(live))
		await live.start()
		await openSessionEntry(canvasId, { ...entry, durableHandle: live.durableHandle, lastUsedAt: Date.now() })
		await replaced?.end()
		return live.started
	}

	/** One switch is for all of them: people see the same one on each canvas. */
	setAutoApprove(isOn: boolean): void {
		this.#autoApproves = isOn
		for (const session of this.#live) session.setAutoApprove(isOn)
	}

	async stopForCanvas(canvasId: string): Promise<void> {
		await this.#inTurn(canvasId, async () => this.#runningOn(canvasId)?.end())
	}

	async stopAll(): Promise<void> {
		await Promise.all([...this.#live].map((session) => session.end()))
	}

	/**
	 * Starts the agent of the canvas that was talked about last, so that it is there when its panel opens. Why it can't is
	 * said there.
	 */
	async prewarm(): Promise<void> {
		const { defaultCliId: cliId, defaultModel: model } = await readAgentSettings()
		const latest = cliId && (await findLatestActiveSessionEntry())
		if (!latest || this.#live.size > 0) return
		await this.startForCanvas({ canvasId: latest.canvasId, cliId, model }).catch(() => {})
	}

	/** A canvas is gone, and with it all that agents know of it. */
	async forgetCanvas(canvasId: string): Promise<void> {
		const endAll = () =>
			Promise.all([...this.#live].filter((session) => session.canvasId === canvasId).map((session) => session.end()))
		// An agent that is only starting gives up its turn.
		await endAll()
		await this.#inTurn(canvasId, async () => {
			await endAll()
			discardPlansOfCanvas(canvasId)
			await forgetSessionsOf(canvasId)
		})
	}
}

export const agentManager = new AgentManager()

onCanvasRemoved((canvasId) => agentManager.forgetCanvas(canvasId))

/** Its conversation goes on when it is wanted again. */
async function endLongestIdle(sessions: LiveSession[]): Promise<void> {
	const dispensable = await Promise.all(sessions.map((session) => session.isDispensable()))
	const [idle] = sessions
		.filter((session, index) => dispensable[index] && !session.isBusy)
		.sort((a, b) => a.busyUntil - b.busyUntil)
	if (!idle) throw new Failure(reason('tooManyAgents', { count: MAX_AGENT_SESSIONS }))
	await idle.end()
}

async function chooseCli(cliId: string | undefined, refusal: Why): Promise<string> {
	const chosen = cliId?.trim() || (await readAgentSettings()).defaultCliId?.trim()
	if (!chosen) throw new Failure(refusal)
	return chosen
}

/** Another tool takes over as long as the first one has not said a word. */
async function withChosenTool(entry: SessionEntry, cliId = entry.cliId): Promise<SessionEntry> {
	const stays = cliId === entry.cliId || hasAgentSpoken(await readChat(entry.id))
	return stays ? entry : { ...entry, cliId, durableHandle: null }
}

/** Refuses what can't be started. */
async function optionsFor({ id, cliId, durableHandle }: SessionEntry, model?: string): Promise<AcpSessionOptions> {
	const cli = findCliSpec(cliId)
	if (!cli) throw new Failure(reason('unknownCli', { cli: cliId }))
	const { status } = await detectCli(cli)
	if (!status.available) throw new Error(status.reason)
	const settings = await readAgentSettings()
	return {
		cli,
		cwd: await openWorkspace(settings),
		env: settings.workspaceDir ? undefined : cli.ownWorkspaceEnv,
		model,
		// Of a conversation without a word an agent knows nothing.
		resumeHandle: durableHandle && hasAgentSpoken(await readChat(id)) ? durableHandle : undefined,
		autoApprove: settings.autoApprovePermissions,
	}
}

async function openWorkspace({ workspaceDir, defaultWorkspaceDir }: AgentSettings): Promise<string> {
	const folder = workspaceDir?.trim()
	if (!folder) {
		await prepareWorkspace(defaultWorkspaceDir).catch((error) => console.error('[agent] no guide for agents:', error))
		return defaultWorkspaceDir
	}
	const found = await stat(folder).catch(() => undefined)
	if (!found?.isDirectory()) throw new Failure(reason('workspaceGone', { folder }))
	return folder
}
