import { setTimeout as pause } from 'node:timers/promises'
import {
	type AgentEvent,
	type AgentStatus,
	appendEvent,
	appendUserMessage,
	errorText,
	Failure,
	hasEnded,
	newUuid,
	type PromptAttachment,
	reason,
	reasonText,
	type SessionEntry,
	type StartedSession,
} from '#shared'
import { pendingChains } from '../../jobs/chains/pendingChains'
import { jobStore } from '../../jobs/jobStore'
import { AgentTraceRecorder } from '../../trace/agentTraceRecorder'
import { AcpSession, type AcpSessionOptions } from '../acp/acpSession'
import type { AcpMcpServer } from '../acp/openConversation'
import { agentEvents, tellPages } from '../agentEvents'
import { ChatFile } from '../chatFile'
import { type CanvasMcpServer, startCanvasMcpServer } from '../mcp/canvasMcpServer'
import { mcpServersFor } from '../mcp/mcpServerSpecs'
import { discardPlansOfSession, isDecisionOpen } from '../plans/canvasPlans'
import { SessionTools } from '../tools/sessionTools'
import { WakeScheduler } from '../wakeScheduler'
import { endWakes, registerWakes } from '../wakes'
import { buildAttachmentNote } from './attachmentNote'

/** An agent that ends by itself this early has failed. Pages don't restart it, because that could go on for ever. */
const EARLY_END_MS = 60_000
/** How long an agent may take to connect to the app's tools before the user is warned. */
const TOOLS_FOUND_WITHIN_MS = 15_000

/** A running agent, for one conversation of one canvas. */
export class LiveSession {
	readonly id = newUuid()
	/** Resolves once the agent and its tool server have ended and the chat is closed. */
	readonly ended: Promise<void>
	status: AgentStatus = 'spawning'
	isOver = false
	/** When the agent was last busy, in milliseconds since 1970. */
	busyUntil = Date.now()
	readonly #session: AcpSession
	readonly #wakes: WakeScheduler
	readonly #tools: SessionTools
	readonly #trace: AgentTraceRecorder
	readonly #ordered = new Set<string>()
	#toolServer?: CanvasMcpServer
	#chat?: ChatFile
	#isBusy = false
	#isInterrupted = false
	#items = 0
	#starting?: Promise<void>
	#startedAt = Date.now()
	#isUnwanted = false
	#hasLookedForTools = false
	/** The message of the last error. */
	#failure?: string

	constructor(
		readonly canvasId: string,
		readonly entry: SessionEntry,
		options: AcpSessionOptions,
	) {
		this.#trace = new AgentTraceRecorder({ canvasId, sessionId: this.id })
		this.#tools = new SessionTools({
			sessionId: this.id,
			canvasId,
			cwd: options.cwd,
			emit: (event) => this.#take(event),
			cancelTurn: () => this.#interrupt(),
			isOver: () => this.isOver,
			onOrdered: (job) => {
				this.#ordered.add(job.jobId)
				this.#trace.noteJob(job)
			},
			autoApproves: () => this.#session.autoApproves,
			mayOrder: (order, summary, signal) => this.#session.mayOrder(order, summary, signal),
			tellFailure: ({ label, ...failure }) => this.#wakes.onSettled({ ...failure, nodeLabel: label, ok: false }),
		})
		this.#session = new AcpSession({ ...options, tools: this.#tools })
		this.#wakes = new WakeScheduler({
			canvasId,
			isBusy: () => this.isBusy,
			send: (text) => this.#runTurn(text),
			notice: (text, tone) => tellPages(this.id, { type: 'system_notice', text, tone }),
			onUserRefusal: () => this.#session.onUserRefusal(),
		})
		registerWakes(this.id, this.#wakes)
		this.ended = new Promise((resolve) => {
			this.#session.events.subscribe({ next: (event) => this.#take(event), complete: () => resolve(this.#close()) })
		})
		const tracing = agentEvents.subscribe(({ sessionId, event }) => sessionId === this.id && this.#trace.take(event))
		void this.ended.then(() => tracing.unsubscribe())
	}

	/** What pages are told about the session. */
	get started(): StartedSession {
		const { model, models, options } = this.#session
		const { id: cliId, name: cliName } = options.cli
		const known = { sessionId: this.id, cliId, cliName, entryId: this.entry.id, traceId: this.#trace.traceId }
		return { ...known, ...(models.length > 0 && { models }), ...(model && { model }) }
	}

	get durableHandle(): string | null {
		return this.#session.durableHandle ?? null
	}

	get isBusy(): boolean {
		return this.#isBusy || this.status === 'spawning'
	}

	/**
	 * Whether the agent can be ended without loss: it isn't busy, none of its tools and jobs run, and neither news for it
	 * nor a plan for the user to decide on is waiting.
	 */
	async isDispensable(): Promise<boolean> {
		const isFree = () => !this.isBusy && !this.#tools.isAtWork && !this.#wakes.hasNews && !isDecisionOpen(this.id)
		for (const jobId of this.#ordered) {
			const job = isFree() && ((await jobStore.get(jobId)) ?? pendingChains.laterJob(jobId))
			if (job && !hasEnded(job)) return false
		}
		return isFree()
	}

	async start(): Promise<void> {
		this.#chat = await ChatFile.open(this.entry.id)
		this.#starting = this.#offerTools().then((servers) => this.#session.start(servers))
		await this.#starting
		this.#startedAt = Date.now()
	}

	/** Starts a tool server for this agent alone, so that each call is known to belong to this canvas and this budget. */
	async #offerTools(): Promise<AcpMcpServer[]> {
		await this.#tools.writeTask()
		try {
			this.#toolServer = await startCanvasMcpServer(this.#tools)
		} catch (error) {
			console.error('[agent] an agent has to do without the canvas tools:', error)
		}
		return mcpServersFor(this.#session.options.cwd, this.#toolServer?.address)
	}

	/** Warns the user if the agent hasn't connected to the app's tools, which some agents silently ignore. */
	async #lookForTools(): Promise<void> {
		if (this.#hasLookedForTools) return
		this.#hasLookedForTools = true
		await pause(Math.max(0, this.#startedAt + TOOLS_FOUND_WITHIN_MS - Date.now()), undefined, { ref: false })
		if (this.isOver || this.#tools.wasUsed || this.#toolServer?.wasReached()) return
		this.#take({ type: 'system_notice', text: reasonText('agentWithoutTools'), tone: 'warning' })
	}

	readonly #newId = (): string => `m-${this.id}-${++this.#items}`

	#take(event: AgentEvent): void {
		if (event.type === 'status') this.status = event.status
		if (event.type === 'error') this.#failure = event.message
		this.#chat?.change((items) => appendEvent(items, event, this.#newId))
		tellPages(this.id, event)
	}

	/** Throws at once if the agent is busy. The promise settles after the turn. */
	prompt(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		if (this.isBusy) throw new Failure(reason('agentBusy'))
		const files = attachments.map(({ name, mimeType }) => ({ name, mimeType }))
		this.#chat?.change((items) => appendUserMessage(items, text, this.#newId, files))
		void this.#chat?.write()
		this.#wakes.onUserPrompt()
		this.#session.onUserPrompt()
		return this.#runTurn(text, attachments)
	}

	async #runTurn(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		this.#isBusy = true
		this.#isInterrupted = false
		this.#tools.startTurn()
		try {
			const note = attachments.length > 0 ? `\n\n${await buildAttachmentNote(attachments)}` : ''
			if (this.#isInterrupted) this.#take({ type: 'status', status: 'idle' })
			else await this.#session.prompt(text + note, attachments)
		} finally {
			this.#isBusy = false
			this.busyUntil = Date.now()
			void this.#lookForTools()
			await this.#wakes.drain()
		}
	}

	/** Interrupts the turn because the user wants it. This also counts as a refusal: see `AcpSession.onUserRefusal`. */
	cancel(): void {
		this.#session.onUserRefusal()
		this.#interrupt()
	}

	/** Works even before the agent has received the prompt, while the attached files are still being stored. */
	#interrupt(): void {
		this.#isInterrupted = true
		this.#tools.interrupt()
		this.#session.cancel()
	}

	setModel = (model: string): Promise<void> => this.#session.setModel(model)
	setAutoApprove = (isOn: boolean): void => this.#session.setAutoApprove(isOn)
	answerPermission = (requestId: string, optionId: string | null): void =>
		this.#session.answerPermission(requestId, optionId)

	/** Resolves as `ended` does. */
	async end(): Promise<void> {
		this.#isUnwanted = true
		// The trace, which is the record of what the agent does, hears of the end first, because `dispose` would make an
		// unfinished turn look complete there.
		this.#trace.take({ type: 'session_ended' })
		void this.#session.dispose()
		await this.ended
	}

	async #close(): Promise<void> {
		this.isOver = true
		this.#tools.interrupt()
		await this.#starting?.catch((error) => {
			this.#failure = errorText(error)
		})
		endWakes(this.id)
		discardPlansOfSession(this.id)
		const hasFailed = !this.#isUnwanted && Date.now() - this.#startedAt < EARLY_END_MS
		tellPages(this.id, { type: 'session_ended', ...(hasFailed && { failedStart: this.#failure }) })
		await Promise.all([this.#chat?.close(), this.#toolServer?.close(), this.#session.dispose()])
	}
}
