import {
	type AgentEvent,
	type AgentStatus,
	appendEvent,
	appendUserMessage,
	errorText,
	newUuid,
	type PromptAttachment,
	reason,
	type SessionEntry,
	type StartedSession,
} from '#shared'
import { AcpSession, type AcpSessionOptions } from '../acp/acpSession'
import { tellPages } from '../agentEvents'
import { ChatFile } from '../chatFile'
import { discardPlansOfSession } from '../plans/canvasPlans'
import { WakeScheduler } from '../wakeScheduler'
import { endWakes, registerWakes } from '../wakes'
import { buildAttachmentNote } from './attachmentNote'

/** An agent that ends sooner has failed to start: trying again at once would go on for ever. */
const EARLY_END_MS = 60_000

/** An agent at work on a canvas, for one of its conversations. */
export class LiveSession {
	readonly id = newUuid()
	/** Resolves once nothing of it runs any more and its chat is stored. */
	readonly ended: Promise<void>
	status: AgentStatus = 'spawning'
	isOver = false
	readonly #session: AcpSession
	readonly #wakes: WakeScheduler
	#chat?: ChatFile
	#isBusy = false
	#isInterrupted = false
	#items = 0
	#starting?: Promise<void>
	#startedAt = Date.now()
	#isUnwanted = false
	/** What went wrong last. */
	#failure?: string

	constructor(
		readonly canvasId: string,
		readonly entry: SessionEntry,
		options: AcpSessionOptions,
	) {
		this.#session = new AcpSession(options)
		this.#wakes = new WakeScheduler({
			isBusy: () => this.isBusy,
			send: (text) => this.#runTurn(text),
			notice: (text, tone) => tellPages(this.id, { type: 'system_notice', text, tone }),
		})
		registerWakes(this.id, canvasId, this.#wakes)
		this.ended = new Promise((resolve) => {
			this.#session.events.subscribe({ next: (event) => this.#take(event), complete: () => resolve(this.#close()) })
		})
	}

	/** As pages hear of it. */
	get started(): StartedSession {
		const { model, models, options } = this.#session
		const { id: cliId, name: cliName } = options.cli
		const known = { sessionId: this.id, cliId, cliName, entryId: this.entry.id }
		return { ...known, ...(models.length > 0 && { models }), ...(model && { model }) }
	}

	get durableHandle(): string | null {
		return this.#session.durableHandle ?? null
	}

	get isBusy(): boolean {
		return this.#isBusy || this.status === 'spawning'
	}

	async start(): Promise<void> {
		this.#chat = await ChatFile.open(this.entry.id)
		this.#starting = this.#session.start()
		await this.#starting
		this.#startedAt = Date.now()
	}

	readonly #newId = (): string => `m-${this.id}-${++this.#items}`

	#take(event: AgentEvent): void {
		if (event.type === 'status') this.status = event.status
		if (event.type === 'error') this.#failure = event.message
		this.#chat?.change((items) => appendEvent(items, event, this.#newId))
		tellPages(this.id, event)
	}

	/** Refuses at once while the agent is at work; the promise is that of the turn. */
	prompt(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		if (this.isBusy) throw new Error(reason('agentBusy'))
		const files = attachments.map(({ name, mimeType }) => ({ name, mimeType }))
		this.#chat?.change((items) => appendUserMessage(items, text, this.#newId, files))
		void this.#chat?.write()
		this.#wakes.onUserPrompt()
		return this.#runTurn(text, attachments)
	}

	async #runTurn(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		this.#isBusy = true
		this.#isInterrupted = false
		try {
			const note = attachments.length > 0 ? `\n\n${await buildAttachmentNote(attachments)}` : ''
			if (this.#isInterrupted) this.#take({ type: 'status', status: 'idle' })
			else await this.#session.prompt(text + note, attachments)
		} finally {
			this.#isBusy = false
			await this.#wakes.drain()
		}
	}

	/** Also while files are on their way, and the agent has not heard of anything. */
	cancel(): void {
		this.#isInterrupted = true
		this.#session.cancel()
	}

	setModel = (model: string): Promise<void> => this.#session.setModel(model)
	setAutoApprove = (isOn: boolean): void => this.#session.setAutoApprove(isOn)
	answerPermission = (requestId: string, optionId: string | null): void =>
		this.#session.answerPermission(requestId, optionId)

	/** Resolves as `ended` does. */
	async end(): Promise<void> {
		this.#isUnwanted = true
		void this.#session.dispose()
		await this.ended
	}

	async #close(): Promise<void> {
		this.isOver = true
		await this.#starting?.catch((error) => {
			this.#failure = errorText(error)
		})
		endWakes(this.id)
		discardPlansOfSession(this.id)
		const hasFailed = !this.#isUnwanted && Date.now() - this.#startedAt < EARLY_END_MS
		tellPages(this.id, { type: 'session_ended', ...(hasFailed && { failedStart: this.#failure }) })
		await Promise.all([this.#chat?.close(), this.#session.dispose()])
	}
}
