import { type AgentEvent, Failure, type OrderSummary, reason } from '#shared'
import { nextCheckAttempt } from '../../media/outputChecks'
import {
	type AgentTool,
	fail,
	type OrderedJob,
	succeed,
	type ToolContext,
	type ToolInput,
	type ToolResult,
} from './agentTool'
import { agentTools } from './agentTools'
import { budgetBreach, countAsking, freshSpend } from './contract/budget'
import { summarizeArgs } from './contract/summarizeArgs'
import { newTaskDoc, type TaskContext, TaskFolder } from './contract/taskDoc'
import { placeProposal } from './proposing/placeProposal'
import { inputRecord, runTool, type ToolRunner, unknownTool } from './toolRunner'

/** How often a tool's results for one clip may fail their checks. After one more failure the tool refuses the clip. */
const MAX_FAILED_CHECKS = 2
/**
 * How long a tool waits for the user's answer before it answers the agent. Some agents give up after 30 seconds, and
 * would then order everything again.
 */
const PATIENCE_MS = 20_000

const STILL_ASKED = succeed({
	status: 'asking',
	note: 'The user is asked whether this may be made, and has not answered yet. Do not call this again: end your turn. It goes on by itself once they agree, and you are woken up once they have decided.',
})
const REFUSED = 'The user does not want this to be made. Nothing was ordered: ask them what to change.'

export interface SessionToolsOptions {
	sessionId: string
	canvasId: string
	/** The agent's folder, where it also finds its task. */
	cwd: string
	emit(event: AgentEvent): void
	/** Interrupts the agent's turn. */
	cancelTurn(): void
	isOver(): boolean
	/** Whether auto-approve is on. */
	autoApproves?(): boolean
	/** Whether this may be ordered. Asks the user if needed; the signal withdraws the question. */
	mayOrder(order: OrderSummary, summary: string, signal: AbortSignal): Promise<boolean>
	/** Called for each generation that has begun or waits for other jobs. */
	onOrdered?(job: OrderedJob): void
	/** Tells the agent that work has failed after the tool's answer. */
	tellFailure?: ToolContext['tellFailure']
}

/**
 * The tools of an agent inside the app, whether it calls them over MCP or by `NamedToolCalls`. Each turn has a budget.
 */
export class SessionTools implements ToolRunner {
	readonly tools = agentTools({ hasTask: true })
	readonly #task: TaskContext
	readonly #folder: TaskFolder
	readonly #failedChecks = new Map<string, number>()
	/** Calls that still run, though the agent has already got `STILL_ASKED` as their answer. */
	readonly #stillAsked = new Set<string>()
	#spend = freshSpend()
	#running = 0
	#interruption = new AbortController()
	/**
	 * The user has agreed to a text in this turn, so they aren't asked about the next ones. Texts cost almost nothing,
	 * and agents order them one by one.
	 */
	#mayWriteTexts = false

	constructor(readonly options: SessionToolsOptions) {
		const doc = newTaskDoc(options.sessionId)
		this.#folder = new TaskFolder(options.cwd, doc.id)
		this.#task = { doc, onSubmit: this.#folder.writeResult }
	}

	/** Call it before the agent starts. */
	writeTask = (): Promise<void> => this.#folder.writeTask(this.#task.doc)

	startTurn(): void {
		this.#spend = freshSpend()
		this.#mayWriteTexts = false
		// The controller is kept unless it has fired, so that an interruption also cancels older calls that still run.
		if (this.#interruption.signal.aborted) this.#interruption = new AbortController()
	}

	/**
	 * Aborts the signal of all running tool calls and of further ones in this turn, because some agents don't stop by
	 * themselves.
	 */
	interrupt(): void {
		this.#interruption.abort(new Failure(reason('cancelled')))
	}

	/**
	 * Call it when the user is asked something, and when no question is open any more. The time in between is not
	 * counted.
	 */
	setAsking(isAsking: boolean): void {
		countAsking(this.#spend, isAsking)
	}

	wasUsed = false

	/** Whether any tool still works or waits for the user, even if the agent itself no longer waits for it. */
	get isAtWork(): boolean {
		return this.#running > 0
	}

	async run(name: string, asked: unknown, signal: AbortSignal): Promise<ToolResult> {
		const tool = this.tools.find((one) => one.name === name)
		if (!tool) return unknownTool(name)
		this.wasUsed = true
		return await this.#runWithinBudget(tool, inputRecord(asked), AbortSignal.any([signal, this.#interruption.signal]))
	}

	async #runWithinBudget(tool: AgentTool, input: ToolInput, signal: AbortSignal): Promise<ToolResult> {
		const { name: title } = tool
		const { assetUrl } = input
		const checkKey = typeof assetUrl === 'string' && assetUrl ? `${title}:${assetUrl}` : undefined
		if (checkKey && (this.#failedChecks.get(checkKey) ?? 0) > MAX_FAILED_CHECKS) {
			this.options.emit({ type: 'checks', title, rows: [], exhausted: true })
			return fail(
				`Refused: ${title} already failed its checks 2 times for this asset. Stop retrying and tell the user what is wrong (the checks are in the chat).`,
			)
		}
		this.#spend.steps++
		const startedAt = Date.now()
		const breach = this.#endTurnOnBreach()
		if (breach) return breach

		const result = await this.#runPatiently(tool, input, signal)
		void this.#folder.appendTrace({
			ts: new Date().toISOString(),
			tool: title,
			argsSummary: summarizeArgs(input),
			durationMs: Date.now() - startedAt,
			ok: result.ok,
			...(result.error && { error: result.error.slice(0, 200) }),
		})
		return (checkKey && result.checks && this.#count(checkKey, title, result.checks)) || result
	}

	/**
	 * Runs a tool. If the user is slow to answer a question, the agent gets `STILL_ASKED` and learns the outcome later.
	 */
	#runPatiently(tool: AgentTool, input: ToolInput, signal: AbortSignal): Promise<ToolResult> {
		const asked = `${tool.name} ${JSON.stringify(input)}`
		// Some agents repeat the call although they are told not to. The user would pay twice.
		if (this.#stillAsked.has(asked)) return Promise.resolve(STILL_ASKED)
		this.#running++
		return new Promise((answer) => {
			let unanswered: string | undefined
			const contextOf = (call: AbortSignal) =>
				this.#makeContext(call, async (order, summary) => {
					call.throwIfAborted()
					if (order.made.text && this.#mayWriteTexts) return
					const goOn = () => {
						unanswered = summary
						this.#stillAsked.add(asked)
						answer(STILL_ASKED)
					}
					const timer = setTimeout(goOn, PATIENCE_MS)
					const isWanted = await this.options.mayOrder(order, summary, call).finally(() => clearTimeout(timer))
					// An interruption isn't a refusal of this order, so it is thrown before the answer is evaluated.
					call.throwIfAborted()
					if (order.made.text || !isWanted) this.#mayWriteTexts = isWanted
					if (!isWanted) throw new Error(REFUSED)
				})
			void runTool(tool, input, signal, contextOf).then((result) => {
				this.#running--
				this.#stillAsked.delete(asked)
				const { ok, error = '' } = result
				// After an interruption the agent isn't told of the failure, because that would wake it.
				if (unanswered !== undefined && !ok && !signal.aborted)
					this.options.tellFailure?.({ label: unanswered, type: 'proposal', error })
				answer(result)
			})
		})
	}

	/**
	 * Counts a result that has failed its checks. Returns an error that replaces the result if the turn's budget is
	 * exceeded by that. Otherwise shows the checks to the user.
	 */
	#count(checkKey: string, title: string, rows: NonNullable<ToolResult['checks']>): ToolResult | undefined {
		const hasFailed = rows.some(({ pass }) => !pass)
		const isExhausted = hasFailed && nextCheckAttempt(this.#failedChecks, checkKey, MAX_FAILED_CHECKS).exhausted
		if (isExhausted) this.#spend.retries++
		const breach = isExhausted ? this.#endTurnOnBreach() : undefined
		if (!breach) this.options.emit({ type: 'checks', title, rows, ...(isExhausted && { exhausted: true }) })
		return breach
	}

	/**
	 * Ends the turn if its budget is exceeded. The agent has to get the returned error, or it would wait for an answer.
	 */
	#endTurnOnBreach(): ToolResult | undefined {
		const message = budgetBreach(this.#spend, this.#task.doc.budget)
		if (!message) return undefined
		this.options.emit({ type: 'error', message })
		this.options.emit({ type: 'system_notice', text: message, tone: 'warning' })
		this.options.cancelTurn()
		return fail(message)
	}

	#makeContext(signal: AbortSignal, askLeave: NonNullable<ToolContext['askLeave']>): ToolContext {
		const { sessionId, canvasId, isOver, autoApproves, onOrdered } = this.options
		return {
			signal,
			sessionId,
			canvasId,
			task: this.#task,
			askLeave,
			goesOn: (work) => {
				this.#running++
				void work.finally(() => this.#running--)
			},
			tellFailure: (failure) => isOver() || this.options.tellFailure?.(failure),
			propose: (proposal) =>
				placeProposal(proposal, {
					sessionId,
					canvasId,
					signal,
					isOver,
					autoApproves,
					onOrdered,
					askLeave: (order) => askLeave(order, proposal.summary),
				}),
		}
	}
}
