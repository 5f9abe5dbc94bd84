import { reasonText } from '#shared'
import { awakeMs } from '../../../../core/awakeMs'

/** What one turn of an agent may use. */
export interface JobBudget {
	/** Calls of tools. */
	maxSteps: number
	/** Results that failed their checks for good. */
	maxRetries: number
	/** What its generations cost, as far as their prices are known. */
	maxCostUsd: number
	timeoutSec: number
}

export const DEFAULT_JOB_BUDGET: JobBudget = { maxSteps: 40, maxRetries: 2, maxCostUsd: 5, timeoutSec: 1800 }

/** What it has used. */
export interface JobSpend {
	steps: number
	retries: number
	costUsd: number
	/** By `awakeMs`, as below. */
	startedAt: number
	/** Since when the person is asked something: that time is not the agent's. */
	askingSince?: number
}

export const freshSpend = (now = awakeMs()): JobSpend => ({ steps: 0, retries: 0, costUsd: 0, startedAt: now })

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
	if (exceeds(spend.costUsd, budget.maxCostUsd)) return reasonText('tooExpensiveTurn')
	if ((spend.askingSince ?? now) - spend.startedAt > budget.timeoutSec * 1000) return reasonText('tooLongTurn')
	return undefined
}

/** Sums of prices such as 0.1 + 0.2 are a little off. */
export const exceeds = (costUsd: number, ceilingUsd: number): boolean => costUsd - ceilingUsd > 1e-9

export const costRefusal = (totalUsd: number, ceilingUsd: number): string =>
	reasonText('tooExpensive', { total: `$${totalUsd.toFixed(2)}`, ceiling: `$${ceilingUsd.toFixed(2)}` })
