import type { JobStats } from '#shared'
import type { Prepare } from './jobsConnection'

/** Reads everything in one pass, because there may be many jobs. Months are those of the computer's time zone. */
const GROUPS = `
SELECT status, provider_id AS provider, model_id AS model, strftime('%Y-%m', created_at / 1000, 'unixepoch', 'localtime') AS month,
	COUNT(*) AS jobs, total(CASE WHEN cost_usd > 0 THEN cost_usd END) AS usd,
	COUNT(*) - COUNT(cost_usd) AS unpriced, total(finished_at - started_at) AS ms, COUNT(finished_at - started_at) AS timed
FROM jobs GROUP BY 1, 2, 3, 4`

interface Group {
	status: string
	provider: string | null
	model: string | null
	month: string
	jobs: number
	/** The sum of all known costs. */
	usd: number
	/** How many jobs have no known cost. */
	unpriced: number
	ms: number
	/** How many jobs have a known duration. */
	timed: number
}

export function readJobStats(prepare: Prepare): JobStats {
	const groups = prepare(GROUPS).all() as Group[]
	const countOf = (...statuses: string[]) => sum(groups.filter(({ status }) => statuses.includes(status)).map(jobsOf))
	const ended = groups.filter(({ status }) => status === 'completed')
	const completed = countOf('completed')
	const failed = countOf('failed')
	const byMonth = Object.entries(costsBy(ended, 'month')).toSorted(([a], [b]) => b.localeCompare(a))
	return {
		total: sum(groups.map(jobsOf)),
		active: countOf('queued', 'active'),
		completed,
		failed,
		successRate: completed / (completed + failed) || 0,
		avgDurationMs: Math.round(sum(ended.map(({ ms }) => ms)) / sum(ended.map(({ timed }) => timed)) || 0),
		totalCostUsd: roundUsd(sum(ended.map(({ usd }) => usd))),
		// Joined films, cuts and posts are made without a model, and cost nothing.
		unpriced: sum(ended.filter(({ model }) => model).map(({ unpriced }) => unpriced)),
		costByProvider: costsBy(ended, 'provider'),
		costByModel: costsBy(ended, 'model'),
		costByMonth: byMonth.map(([month, costUsd]) => ({ month, costUsd })),
	}
}

const jobsOf = ({ jobs }: Group): number => jobs

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0)

function costsBy(groups: Group[], key: 'provider' | 'model' | 'month'): Record<string, number> {
	const costs = new Map<string, number>()
	for (const { [key]: name, usd } of groups) if (name && usd > 0) costs.set(name, (costs.get(name) ?? 0) + usd)
	return Object.fromEntries(Array.from(costs, ([name, usd]) => [name, roundUsd(usd)]))
}

/** Rounds to a millionth of a dollar, because sums may have errors in their last digits: 0.1 + 0.2 is not quite 0.3. */
export const roundUsd = (usd: number): number => Math.round(usd * 1_000_000) / 1_000_000
