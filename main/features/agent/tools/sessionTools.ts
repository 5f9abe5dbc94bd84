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

/** Of one tool on one clip. The next one ends its tries. */
const MAX_FAILED_CHECKS = 2
/** Some agents give up on a tool after half a minute, and would order everything again. */
const PATIENCE_MS = 20_000

const STILL_ASKED = succeed({
	status: 'asking',
	note: 'The user is asked whether this may be made, and has not answered yet. Do not call this again: end your turn. It goes on by itself once they agree, and you are woken up once they have decided.',
})
const REFUSED = 'The user does not want this to be made. Nothing was ordered: ask them what to change.'

export interface SessionToolsOptions {
	sessionId: string
	canvasId: string
	/** Where the agent works, and reads its task. */
	cwd: string
	emit(event: AgentEvent): void
	/** Interrupts the agent's turn. */
	cancelTurn(): void
	isOver(): boolean
	/** Are its plans applied without asking? */
	autoApproves?(): boolean
	/** Asks the person; the signal fires when nobody wants to know any more. */
	mayOrder(order: OrderSummary, summary: string, signal: AbortSignal): Promise<boolean>
	/** A generation has begun, or will once others have ended. */
	onOrdered?(job: OrderedJob): void
	/** Something that the agent no longer waits for came to nothing. */
	tellFailure?: ToolContext['tellFailure']
}

/** The tools of an agent in the app, on whichever road it calls them, within the budget of each of its turns. */
export class SessionTools implements ToolRunner {
	readonly tools = agentTools({ hasTask: true })
	readonly #task: TaskContext
	readonly #folder: TaskFolder
	readonly #failedChecks = new Map<string, number>()
	/** Calls that the person is still asked about, though the agent no longer waits. */
	readonly #stillAsked = new Set<string>()
	#spend = freshSpend()
	#running = 0
	#interruption = new AbortController()
	/** In this turn, without being asked again: a text costs next to nothing, and agents order them one by one. */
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
		// What earlier turns have left running ends with the next interruption too.
		if (this.#interruption.signal.aborted) this.#interruption = new AbortController()
	}

	/** Ends what its tools do, and all that it still asks for in this turn: not every agent does that itself. */
	interrupt(): void {
		this.#interruption.abort(new Failure(reason('cancelled')))
	}

	/** The person is asked whether the agent may do something, or has answered everything. */
	setAsking(isAsking: boolean): void {
		countAsking(this.#spend, isAsking)
	}

	wasUsed = false

	/** An agent that waits for a tool says nothing, and a tool may wait for the person longer than the agent does. */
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

	/** While the person takes their time, the agent is answered, and told later what came of it. */
	#runPatiently(tool: AgentTool, input: ToolInput, signal: AbortSignal): Promise<ToolResult> {
		const asked = `${tool.name} ${JSON.stringify(input)}`
		// Some agents ask again all the same, and people would pay twice.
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
					// Who interrupts the agent has not refused what it asked for.
					call.throwIfAborted()
					if (order.made.text || !isWanted) this.#mayWriteTexts = isWanted
					if (!isWanted) throw new Error(REFUSED)
				})
			void runTool(tool, input, signal, contextOf).then((result) => {
				this.#running--
				this.#stillAsked.delete(asked)
				const { ok, error = '' } = result
				// Who has interrupted the agent doesn't want it to go on because of that.
				if (unanswered !== undefined && !ok && !signal.aborted)
					this.options.tellFailure?.({ label: unanswered, type: 'proposal', error })
				answer(result)
			})
		})
	}

	/** Gives an answer in place of the tool's own when there were too many corrections. */
	#count(checkKey: string, title: string, rows: NonNullable<ToolResult['checks']>): ToolResult | undefined {
		const hasFailed = rows.some(({ pass }) => !pass)
		const isExhausted = hasFailed && nextCheckAttempt(this.#failedChecks, checkKey, MAX_FAILED_CHECKS).exhausted
		if (isExhausted) this.#spend.retries++
		const breach = isExhausted ? this.#endTurnOnBreach() : undefined
		if (!breach) this.options.emit({ type: 'checks', title, rows, ...(isExhausted && { exhausted: true }) })
		return breach
	}

	/** Agents hear of it too: one that gets no answer would wait. */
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
