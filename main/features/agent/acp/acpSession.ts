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
	/** Variables for this agent alone. */
	env?: Record<string, string>
	autoApprove?: boolean
	/** Ours, which it may call. */
	tools?: SessionTools
}

/** A running agent that can be talked with, one turn at a time. */
export class AcpSession {
	/** Completes when the agent has ended, however that came. */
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
	/** What the agent was told last. Until it is told something, all that it says is a repetition of earlier talk. */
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

	/** By this the agent finds the conversation again, in another run of the app too. */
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
			// A model that the agent no longer has is no reason not to talk.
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
			// It has not heard of the interruption yet, and would wait for ever.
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

	/** Resolves at the end of the turn, which never fails: the agent's own failures are events. */
	async prompt(text: string, attachments: PromptAttachment[] = []): Promise<void> {
		if (!this.#peer || !this.#conversation) throw new Error('session is not started')
		const { id: sessionId, takes } = this.#conversation
		this.#prompted = text
		this.#announce('thinking', true)
		this.#expectWords()
		try {
			await this.#peer.request('session/prompt', { sessionId, prompt: buildPromptBlocks(text, attachments, takes) })
			this.#endTurn()
		} catch (error) {
			// Signed in meanwhile, a tool that runs already would not notice.
			if (isSignInRequired(error)) this.#endBy(sentenceOf(signInHint(this.options.cli)))
			// Some agents take an interruption for a failure.
			else this.#endTurn(this.#isInterrupted ? undefined : errorText(error))
		}
	}

	#endTurn(failure?: string): void {
		if (this.#status !== 'thinking') return
		clearTimeout(this.#silence)
		this.#say(this.#reply.flush())
		// An agent that was cut short says nothing more of what it was doing.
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
		if (this.#status === 'thinking') this.#expectWords()
		void this.#namedCalls?.take(update)
		const event = toAgentEvent(update, this.#toolCalls)
		if (!event) return
		if (event.type === 'message_delta') this.#say(this.#reply.feed(event.text))
		// The chat has it from the person.
		else if (event.type !== 'message' || !this.#prompted.includes(event.text.trim())) this.#emit(event)
	}

	/** An agent that says nothing for long has come to a halt. */
	#expectWords(): void {
		clearTimeout(this.#silence)
		if (this.#permissions.areWaiting) return
		const giveUp = () => {
			// It says nothing while it waits for one of our tools.
			if (this.options.tools?.isAtWork) this.#expectWords()
			else this.#endBy(reasonText('agentSilent', { minutes: ACP_IDLE_TIMEOUT_MIN }))
		}
		this.#silence = setTimeout(giveUp, ACP_IDLE_TIMEOUT_MIN * 60_000)
		this.#silence.unref()
	}

	/** Does it go on without asking, as the person has agreed to everything? */
	get autoApproves(): boolean {
		return this.#autoApprove
	}

	/** Not called when the app itself wakes the agent. */
	onUserPrompt(): void {
		this.#unasked.startAnew()
	}

	/** The person has said no to anything, or has stopped the agent. */
	onUserRefusal(): void {
		this.#unasked.stop()
	}

	/** Asks the person before anything is paid for. Who has agreed to everything is asked once it adds up, or after a no. */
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
		if (this.#status === 'thinking') this.#expectWords()
		return outcome
	}

	answerPermission(requestId: string, optionId: string | null): void {
		if (!this.#permissions.settle(requestId, optionId)) this.onUserRefusal()
	}

	setAutoApprove(isOn: boolean): void {
		this.#autoApprove = isOn
	}

	/** Also a refusal is announced: the model that answers stays the same. */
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
		// Whoever waits for the start hears it there.
		else if (this.#status !== 'spawning') this.#emit({ type: 'error', message: failure })
		void this.dispose()
	}

	/** Resolves when the agent and all that it has started have ended. */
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
