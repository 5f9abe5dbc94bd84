import { Subject } from 'rxjs'
import {
	type AgentEvent,
	type AgentStatus,
	errorText,
	Failure,
	type OrderSummary,
	type PromptAttachment,
	type Reason,
	reason,
	reasonText,
	sentenceOf,
} from '#shared'
import type { AgentCliSpec } from '../cliRegistry'
import type { SessionTools } from '../tools/sessionTools'
import { AcpPeer } from './acpPeer'
import { AgentProcess } from './agentProcess'
import { mayApprove, pickAutoPermissionOption } from './autoApproval'
import { ReplyFilter } from './blockFilter'
import { fileMethods } from './fileAccess'
import { ModelChoice } from './modelChoice'
import { NamedToolCalls } from './namedToolCalls'
import {
	ACP_REQUEST_TIMEOUT_MS,
	type AcpMcpServer,
	type Conversation,
	type ConversationOptions,
	isSignInRequired,
	openConversation,
} from './openConversation'
import { Permissions } from './permissions'
import { buildPromptBlocks } from './promptBlocks'
import { type SessionUpdate, toAgentEvent } from './sessionUpdate'
import { terminalMethods } from './terminalMethods'
import { ToolCalls, toolCallEvent } from './toolCalls'
import { UnaskedOrders } from './unaskedOrders'

const ACP_IDLE_TIMEOUT_MIN = 10
const SHOWN_COMPLAINT = 1000

type RunningStatus = Exclude<AgentStatus, 'offline'>

export interface AcpSessionOptions extends Omit<ConversationOptions, 'mcpServers'> {
	cli: AgentCliSpec
	/** Environment variables that only this agent gets. */
	env?: Record<string, string>
	autoApprove?: boolean
	/** The app's own tools, which the agent may call. */
	tools?: SessionTools
}

/** A running agent that can be talked with, one turn at a time. */
export class AcpSession {
	/** What the agent does and says. Completes when the session ends, whatever the reason. */
	readonly events = new Subject<AgentEvent>()
	readonly #toolCalls = new ToolCalls()
	readonly #permissions: Permissions
	readonly #terminals: ReturnType<typeof terminalMethods>
	readonly #namedCalls?: NamedToolCalls
	readonly #reply = new ReplyFilter()
	readonly #unasked = new UnaskedOrders()
	#process?: AgentProcess
	#peer?: AcpPeer
	#conversation?: Conversation
	#models?: ModelChoice
	#status: RunningStatus = 'spawning'
	#autoApprove: boolean
	/** The last prompt. Before the first one the agent only repeats an earlier conversation, which is ignored. */
	#prompted?: string
	#isInterrupted = false
	#silence?: NodeJS.Timeout
	#isOver = false

	constructor(readonly options: AcpSessionOptions) {
		this.#autoApprove = options.autoApprove ?? false
		this.#terminals = terminalMethods(options.cwd)
		const answer = (update: object) =>
			this.#peer?.notify('session/update', { sessionId: this.#conversation?.id, update })
		if (options.tools) this.#namedCalls = new NamedToolCalls(options.tools, answer)
		this.#permissions = new Permissions(this.#emit, this.#toolCalls, async (call, choices) => {
			const isAllowed = this.#autoApprove && (await mayApprove(call, options.cwd).catch(() => false))
			return isAllowed ? pickAutoPermissionOption(choices) : 'ask'
		})
	}

	get model(): string | undefined {
		return this.#models?.current
	}

	get models(): string[] {
		return this.#models?.models ?? []
	}

	/** The id by which the agent can resume the conversation, even after a restart of the app. */
	get durableHandle(): string | undefined {
		return this.#conversation?.durableHandle
	}

	readonly #emit = (event: AgentEvent): void => this.events.next(event)

	#announce(status: RunningStatus, tellsModels = status === 'ready'): void {
		this.#status = status
		const { model, models } = this
		const known = tellsModels && { ...(model && { model }), ...(models.length > 0 && { models }) }
		this.#emit({ type: 'status', status, ...known })
	}

	/** Resolves once the agent can be talked with. */
	async start(mcpServers: AcpMcpServer[]): Promise<void> {
		const { cli, cwd, env = {}, model } = this.options
		this.#announce('spawning')
		try {
			this.#process = await AgentProcess.start(cli, cwd, env)
			if (this.#isOver) throw new Failure(reason('agentDisposed'))
			this.#peer = this.#connect(this.#process)
			this.#conversation = await openConversation(this.#peer, { ...this.options, mcpServers })
			this.#models = new ModelChoice(this.#peer, this.#conversation.id, this.#conversation.answer)
			// If the agent no longer has this model, the session goes on with the agent's own choice.
			if (model) await this.#models.switchTo(model, ACP_REQUEST_TIMEOUT_MS).catch(() => {})
		} catch (error) {
			await this.dispose()
			throw this.#startFailure(error)
		}
		if (this.#conversation.isForgotten)
			this.#emit({ type: 'system_notice', text: reasonText('agentForgot'), tone: 'warning' })
		this.#announce('ready')
	}

	#connect(process: AgentProcess): AcpPeer {
		const peer = new AcpPeer(process.child, (failure) => this.#endBy(failure.message))
		peer.onNotification('session/update', (params) => this.#hear(params?.update ?? params ?? {}))
		peer.onRequest('session/request_permission', (params) =>
			// The agent may ask before it hears of an interruption, so the question is cancelled at once.
			this.#isInterrupted
				? { outcome: { outcome: 'cancelled' } }
				: this.#whileAsking(this.#permissions.ask(params ?? {})),
		)
		const methods = { ...fileMethods(this.options.cwd), ...this.#terminals.methods }
		for (const [method, handler] of Object.entries(methods)) peer.onRequest(method, handler)
		return peer
	}

	#startFailure(error: unknown): Error {
		const { cli } = this.options
		if (isSignInRequired(error)) return new Failure(signInHint(cli))
		const complaint = this.#process?.complaint(SHOWN_COMPLAINT)
		const failure = reasonText('agentNotStarted', { name: cli.name, cause: errorText(error) })
		return new Error(complaint ? `${failure}\n${complaint}` : failure, { cause: error })
	}

	/** Runs one turn. Resolves at its end even if the agent fails, because its failures are reported as events. */
	async prompt(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		if (!this.#peer || !this.#conversation) throw new Error('session is not started')
		const { id: sessionId, takes } = this.#conversation
		this.#prompted = text
		this.#announce('thinking', true)
		this.#restartSilenceTimer()
		try {
			await this.#peer.request('session/prompt', { sessionId, prompt: buildPromptBlocks(text, attachments, takes) })
			this.#endTurn()
		} catch (error) {
			// Ends the agent, because a running one may not notice that the user has signed in.
			if (isSignInRequired(error)) this.#endBy(sentenceOf(signInHint(this.options.cli)))
			// Some agents answer an interrupted turn with an error, which isn't shown.
			else this.#endTurn(this.#isInterrupted ? undefined : errorText(error))
		}
	}

	#endTurn(failure?: string): void {
		if (this.#status !== 'thinking') return
		clearTimeout(this.#silence)
		this.#say(this.#reply.flush())
		// After an interruption or a failure the agent may never report the end of its tool calls, so they fail here.
		if (failure || this.#isInterrupted) this.#toolCalls.failRunning().map(toolCallEvent).forEach(this.#emit)
		this.#isInterrupted = false
		if (failure) this.#emit({ type: 'error', message: failure })
		this.#emit({ type: 'turn_end' })
		this.#announce('idle')
	}

	#say(text: string): void {
		if (text) this.#emit({ type: 'message_delta', text })
	}

	#hear(update: SessionUpdate): void {
		if (this.#prompted === undefined) return
		if (this.#status === 'thinking') this.#restartSilenceTimer()
		void this.#namedCalls?.take(update)
		const event = toAgentEvent(update, this.#toolCalls)
		if (!event) return
		if (event.type === 'message_delta') this.#say(this.#reply.feed(event.text))
		// Some agents repeat the user's prompt, which the chat already shows.
		else if (event.type !== 'message' || !this.#prompted.includes(event.text.trim())) this.#emit(event)
	}

	/** Restarts the timer that ends an agent after a long silence. It doesn't run while the user is asked something. */
	#restartSilenceTimer(): void {
		clearTimeout(this.#silence)
		if (this.#permissions.areWaiting) return
		const giveUp = () => {
			// The agent is also silent while it waits for one of the app's tools.
			if (this.options.tools?.isAtWork) this.#restartSilenceTimer()
			else this.#endBy(reasonText('agentSilent', { minutes: ACP_IDLE_TIMEOUT_MIN }))
		}
		this.#silence = setTimeout(giveUp, ACP_IDLE_TIMEOUT_MIN * 60_000)
		this.#silence.unref()
	}

	/** Whether auto-approve is on. */
	get autoApproves(): boolean {
		return this.#autoApprove
	}

	/** Call it for prompts of the user, but not when the app itself wakes the agent. */
	onUserPrompt(): void {
		this.#unasked.startAnew()
	}

	/**
	 * Call it when the user refuses something or stops the agent. Auto-approve then covers no orders until the user
	 * writes a prompt or agrees to an order.
	 */
	onUserRefusal(): void {
		this.#unasked.stop()
	}

	/** Whether the agent may place this order. Asks the user, unless auto-approve covers it: see `UnaskedOrders`. */
	async mayOrder(order: OrderSummary, summary: string, signal: AbortSignal): Promise<boolean> {
		if (this.#autoApprove && this.#unasked.take(order)) return true
		const isWanted = await this.#whileAsking(this.#permissions.askToOrder(order, summary, signal))
		if (isWanted) this.#unasked.startAnew()
		return isWanted
	}

	async #whileAsking<Answer>(answer: Promise<Answer>): Promise<Answer> {
		clearTimeout(this.#silence)
		this.options.tools?.setAsking(true)
		const outcome = await answer
		this.options.tools?.setAsking(this.#permissions.areWaiting)
		if (this.#status === 'thinking') this.#restartSilenceTimer()
		return outcome
	}

	answerPermission(requestId: string, optionId: string | null): void {
		if (!this.#permissions.settle(requestId, optionId)) this.onUserRefusal()
	}

	setAutoApprove(isOn: boolean): void {
		this.#autoApprove = isOn
	}

	/** Announces the current model even if the switch fails, so that pages show the one that really answers. */
	async setModel(model: string): Promise<void> {
		await this.#models?.switchTo(model).catch(() => {})
		this.#announce(this.#status, true)
	}

	/** Interrupts the turn, which then ends by itself. */
	cancel(): void {
		if (!this.#conversation || this.#status !== 'thinking') return
		this.#isInterrupted = true
		this.#peer?.notify('session/cancel', { sessionId: this.#conversation.id })
		this.#permissions.cancelAll()
	}

	#endBy(failure: string): void {
		if (this.#isOver) return
		if (this.#status === 'thinking') this.#endTurn(failure)
		// During the start no event is needed, because `start` rejects with the failure.
		else if (this.#status !== 'spawning') this.#emit({ type: 'error', message: failure })
		void this.dispose()
	}

	/** Ends the agent and its terminals. Resolves when the agent itself has ended. */
	async dispose(): Promise<void> {
		if (!this.#isOver) {
			this.#isInterrupted = true
			this.#permissions.cancelAll()
			this.#endTurn()
			this.#isOver = true
			clearTimeout(this.#silence)
			this.#terminals.releaseAll()
			this.#peer?.fail(new Failure(reason('agentDisposed')))
			this.events.complete()
		}
		await this.#process?.end()
	}
}

const signInHint = ({ name, signInWith, bin }: AgentCliSpec): Reason =>
	reason('agentNotSignedIn', { name, command: signInWith ?? bin })
