import { stat } from 'node:fs/promises'
import {
	type ActiveSessionInfo,
	type AgentSettings,
	Failure,
	fewAtOnce,
	hasAgentSpoken,
	reason,
	type SessionEntry,
	type StartedSession,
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
	/** The canvas's running agent, which this one replaces. This start doesn't count it towards the limit. */
	replaced?: LiveSession
}

/**
 * All running agents: at most one for each canvas, and `MAX_AGENT_SESSIONS` in all. An agent that is being replaced
 * doesn't count.
 */
class AgentManager {
	readonly #live = new Set<LiveSession>()
	/** Runs the starts on each canvas one after another, so that two at the same time don't leave two agents running. */
	readonly #turns = new Map<string, ReturnType<typeof fewAtOnce>>()
	/** The auto-approve switch as last saved in this run of the app. If it is `undefined`, the stored setting counts. */
	#autoApproves?: boolean

	#inTurn<Result>(canvasId: string, task: () => Promise<Result>): Promise<Result> {
		const turns = this.#turns.get(canvasId) ?? fewAtOnce(1)
		this.#turns.set(canvasId, turns)
		return turns(task)
	}

	#runningOn(canvasId: string): LiveSession | undefined {
		return [...this.#live].find((session) => session.canvasId === canvasId && !session.isOver)
	}

	findSession(sessionId: string): LiveSession | undefined {
		return [...this.#live].find(({ id, isOver }) => id === sessionId && !isOver)
	}

	/** Like `findSession`, but throws if the agent has ended. */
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

	/**
	 * Returns the running agent of the canvas's open conversation. If there is none, starts an agent for that
	 * conversation, or for a new one if none is open.
	 */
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
			// The user may install a tool or set a key to fix this, so the next start has to read the environment anew.
			forgetUserEnv()
			throw error
		}
	}

	async #tryToStart({ canvasId, entry, model, replaced }: StartRequest): Promise<StartedSession> {
		// Earlier agents of this conversation have to end first, because they may still be storing what they remember.
		const earlier = [...this.#live].filter((session) => session.entry.id === entry.id)
		await Promise.all(earlier.map((session) => session.end()))
		const options = await optionsFor(entry, model)

		const others = () => [...this.#live].filter((session) => session !== replaced && !session.isOver)
		while (others().length >= MAX_AGENT_SESSIONS) await endLongestIdle(others())
		// No `await` until `#live.add`: otherwise another start could exceed the limit, and this session could miss a
		// change of the auto-approve switch.
		const autoApprove = this.#autoApproves ?? options.autoApprove
		const live = new LiveSession(canvasId, entry, { ...options, autoApprove })
		this.#live.add(live)
		void live.ended.then(() => this.#live.delete(live))
		await live.start()
		await openSessionEntry(canvasId, { ...entry, durableHandle: live.durableHandle, lastUsedAt: Date.now() })
		await replaced?.end()
		return live.started
	}

	/** Applies to all running agents, because every canvas shows the same switch. */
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
	 * Starts the agent of the conversation that was used last, so that it is ready when the user opens the agent panel.
	 * Failures are ignored, because the panel tries again and shows them.
	 */
	async prewarm(): Promise<void> {
		const { defaultCliId: cliId, defaultModel: model } = await readAgentSettings()
		const latest = cliId && (await findLatestActiveSessionEntry())
		if (!latest || this.#live.size > 0) return
		await this.startForCanvas({ canvasId: latest.canvasId, cliId, model }).catch(() => {})
	}

	/** Ends the agents of a deleted canvas, and deletes its plans and conversations. */
	async forgetCanvas(canvasId: string): Promise<void> {
		const endAll = () =>
			Promise.all([...this.#live].filter((session) => session.canvasId === canvasId).map((session) => session.end()))
		// The start of an agent keeps other tasks of its canvas waiting, so agents are also ended before this wait.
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

/** Makes room for another agent. Of the agents that can be ended without loss, the one idle for longest is ended. */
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

/** Gives the conversation to the chosen coding agent, unless another agent has already said something in it. */
async function withChosenTool(entry: SessionEntry, cliId = entry.cliId): Promise<SessionEntry> {
	const stays = cliId === entry.cliId || hasAgentSpoken(await readChat(entry.id))
	return stays ? entry : { ...entry, cliId, durableHandle: null }
}

/** Throws if the conversation's agent isn't installed, or if the folder that the user has chosen for agents is gone. */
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
		// An agent may not have stored a conversation in which it has said nothing, so such a conversation isn't resumed.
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
