import { reasonText } from '#shared'
import { awakeMs } from '../../../../core/awakeMs'

/** What one turn of an agent may use. */
export interface JobBudget {
	/** Calls of tools. */
	maxSteps: number
	/** Results that failed their checks for good. */
	maxRetries: number
	timeoutSec: number
}

export const DEFAULT_JOB_BUDGET: JobBudget = { maxSteps: 40, maxRetries: 2, timeoutSec: 1800 }

/** What it has used. */
export interface JobSpend {
	steps: number
	retries: number
	/** By `awakeMs`, as below. */
	startedAt: number
	/** Since when the person is asked something: that time is not the agent's. */
	askingSince?: number
}

export const freshSpend = (now = awakeMs()): JobSpend => ({ steps: 0, retries: 0, startedAt: now })

/** Lets the clock stand while the person is asked something, and go on afterwards. */
export function countAsking(spend: JobSpend, isAsking: boolean, now = awakeMs()): void {
	if (isAsking) {
		spend.askingSince ??= now
		return
	}
	spend.startedAt += now - (spend.askingSince ?? now)
	spend.askingSince = undefined
}

/** Why the turn must end; nothing while it may go on. */
export function budgetBreach(spend: JobSpend, budget: JobBudget, now = awakeMs()): string | undefined {
	if (spend.steps > budget.maxSteps) return reasonText('tooManySteps')
	if (spend.retries > budget.maxRetries) return reasonText('tooManyCorrections')
	if ((spend.askingSince ?? now) - spend.startedAt > budget.timeoutSec * 1000) return reasonText('tooLongTurn')
	return undefined
}
