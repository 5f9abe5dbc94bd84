import { type Board, errorText, nodeDisplayName, reasonText } from '#shared'
import { readBoardFile } from '../canvas/store'
import { readAgentSettings } from './agentSettings'

const WINDOW_MS = 5000
/** Between two prompts the agent is woken at most this often, because each time it may spend money unwatched. */
const MAX_WAKES_IN_A_ROW = 10

/** A generation that the agent has started, and how it ended. */
interface WakeItem {
	jobId?: string
	nodeId?: string
	nodeLabel?: string
	/** The type of the job, or `text` or `proposal` for a failure without a job. */
	type: string
	ok: boolean
	error?: string
}

interface PlanOutcome {
	outcome: 'applied' | 'rejected'
	summary: string
}

interface WakeOptions {
	canvasId: string
	isBusy(): boolean
	/** Runs one turn. */
	send(text: string): Promise<void>
	notice(text: string, tone: 'info' | 'warning'): void
	/** Called as soon as the user refuses something, because a busy agent gets the message about it only later. */
	onUserRefusal(): void
}

/** Starts a turn of the agent when there is news of its generations and plans, so that it goes on without a prompt. */
export class WakeScheduler {
	#items: WakeItem[] = []
	#outcomes: PlanOutcome[] = []
	#timer?: NodeJS.Timeout
	/** How often the agent was woken since the user's last prompt. */
	#wakes = 0

	constructor(readonly options: WakeOptions) {}

	onSettled(item: WakeItem): void {
		this.#items.push(item)
		this.#arm()
	}

	onPlanOutcome(outcome: PlanOutcome): void {
		if (outcome.outcome === 'rejected') this.options.onUserRefusal()
		this.#outcomes.push(outcome)
		this.#arm()
	}

	get hasNews(): boolean {
		return this.#items.length + this.#outcomes.length > 0
	}

	onUserPrompt(): void {
		this.#wakes = 0
	}

	close(): void {
		clearTimeout(this.#timer)
		this.#take()
	}

	/** Wakes the agent after a few seconds, so that everything new in that time is told in one turn. */
	#arm(): void {
		this.#timer ??= setTimeout(() => void this.drain(), WINDOW_MS)
	}

	#take(): Pick<Parameters<typeof buildWakeMessage>[0], 'items' | 'outcomes'> {
		const news = { items: this.#items, outcomes: this.#outcomes }
		this.#items = []
		this.#outcomes = []
		return news
	}

	/** Tells the agent what is new, or tries again later if it is busy. If it may not be woken, the user is told why. */
	async drain(): Promise<void> {
		clearTimeout(this.#timer)
		this.#timer = undefined
		if (!this.hasNews) return
		const { canvasId, isBusy, send, notice } = this.options
		const isOn = !isBusy() && (await readAgentSettings()).autoRunChains !== false
		// The user may have deleted nodes in the meantime, so the message is based on the board as it is now.
		const board = isOn ? await readBoardFile(canvasId) : null
		if (isBusy()) return this.#arm()
		const news = this.#take()
		if (!isOn) return notice(reasonText('wakesOff'), 'info')
		if (this.#wakes === MAX_WAKES_IN_A_ROW) return notice(reasonText('tooManyWakes', { count: this.#wakes }), 'warning')
		this.#wakes++
		await send(buildWakeMessage(news, board)).catch((error) =>
			notice(reasonText('wakeNotSent', { cause: errorText(error) }), 'warning'),
		)
	}
}

function buildWakeMessage(
	{ items, outcomes }: { items: WakeItem[]; outcomes: PlanOutcome[] },
	board: Board | null,
): string {
	const nodeOf = ({ nodeId }: WakeItem) => board?.nodes.find(({ id }) => id === nodeId)
	const isGone = (item: WakeItem) => board !== null && item.nodeId !== undefined && !nodeOf(item)
	const decisions = outcomes.map(({ outcome, summary }) => {
		const told = outcome === 'applied' ? 'may continue with next steps' : 'related tasks cancelled'
		return `- Plan "${summary || 'untitled'}" was ${outcome} by the user, ${told}`
	})
	const results = items.map((item) => {
		const { nodeId, jobId, type, ok, error } = item
		const node = nodeOf(item)
		const name = item.nodeLabel || (node && nodeDisplayName(node)) || nodeId || jobId
		const outcome = ok ? 'completed' : `failed: ${error || 'unknown error'}`
		const place = isGone(item) ? ', its node is no longer on the canvas' : ok ? ', asset bound' : ''
		return `- "${name}" (${type}) ${outcome}${place}`
	})
	const isRejected = outcomes.some(({ outcome }) => outcome === 'rejected')
	return [
		'[Vellora System Notification]',
		...(decisions.length > 0 ? ['User decided on the following canvas plans:', ...decisions] : []),
		...(results.length > 0 ? ['The following generation tasks just settled:', ...results] : []),
		...(items.some(isGone) ? ['The user has removed what is no longer there: ask before you make it again.'] : []),
		isRejected
			? 'Rejected plans were not applied. Check if subsequent steps depend on rejected content; ask the user what to adjust instead of continuing blindly.'
			: 'Continue executing the plan; if all done, summarize output for the user.',
	].join('\n')
}
