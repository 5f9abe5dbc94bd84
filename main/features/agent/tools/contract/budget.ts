import { reasonText } from '#shared'
import { awakeMs } from '../../../../core/awakeMs'

/** What one turn of an agent may use. */
export interface JobBudget {
	/** How many tool calls are allowed. */
	maxSteps: number
	/**
	 * How often tools may give up on a clip, counted over all tools and clips. A tool gives up when its results for the
	 * clip have failed their checks more than `MAX_FAILED_CHECKS` times.
	 */
	maxRetries: number
	timeoutSec: number
}

export const DEFAULT_JOB_BUDGET: JobBudget = { maxSteps: 40, maxRetries: 2, timeoutSec: 1800 }

/** What the turn has used of its budget. */
export interface JobSpend {
	steps: number
	retries: number
	/** When the turn began, on the clock of `awakeMs`. Times in which the user was asked something are added. */
	startedAt: number
	/** When the open question to the user was asked. The time until the answer doesn't count. */
	askingSince?: number
}

export const freshSpend = (now = awakeMs()): JobSpend => ({ steps: 0, retries: 0, startedAt: now })

/** Stops the turn's clock while the user is asked something, and lets it go on afterwards. */
export function countAsking(spend: JobSpend, isAsking: boolean, now = awakeMs()): void {
	if (isAsking) {
		spend.askingSince ??= now
		return
	}
	spend.startedAt += now - (spend.askingSince ?? now)
	spend.askingSince = undefined
}

/** The reason why the turn must end; `undefined` if it may go on. */
export function budgetBreach(spend: JobSpend, budget: JobBudget, now = awakeMs()): string | undefined {
	if (spend.steps > budget.maxSteps) return reasonText('tooManySteps')
	if (spend.retries > budget.maxRetries) return reasonText('tooManyCorrections')
	if ((spend.askingSince ?? now) - spend.startedAt > budget.timeoutSec * 1000) return reasonText('tooLongTurn')
	return undefined
}
