import type { JobStats, JobStatus } from '#shared'
import type { Prepare } from './jobsConnection'

const IS_PAID = "WHERE status = 'completed' AND cost_usd > 0"

export function readJobStats(prepare: Prepare): JobStats {
	const counts = prepare('SELECT status, COUNT(*) FROM jobs GROUP BY status').raw().all() as [string, number][]
	const countOf = (status: JobStatus) => counts.find(([counted]) => counted === status)?.[1] ?? 0
	const completed = countOf('completed')
	const failed = countOf('failed')
	const duration = prepare("SELECT AVG(finished_at - started_at) FROM jobs WHERE status = 'completed'").pluck().get() as
		| number
		| null

	const costsBy = (column: string) =>
		prepare(`SELECT ${column} AS name, SUM(cost_usd) FROM jobs ${IS_PAID} GROUP BY name ORDER BY name DESC`)
			.raw()
			.all() as [string | null, number][]
	const costByName = (column: string) =>
		Object.fromEntries(costsBy(column).flatMap(([name, usd]) => (name ? [[name, roundUsd(usd)]] : [])))
	const months = costsBy("strftime('%Y-%m', created_at / 1000, 'unixepoch')")

	return {
		total: counts.reduce((sum, [, count]) => sum + count, 0),
		active: countOf('queued') + countOf('active'),
		completed,
		failed,
		successRate: completed / (completed + failed) || 0,
		avgDurationMs: Math.round(duration ?? 0),
		totalCostUsd: roundUsd(months.reduce((sum, [, usd]) => sum + usd, 0)),
		costByProvider: costByName('provider_id'),
		costByModel: costByName('model_id'),
		costByMonth: months.map(([month, usd]) => ({ month: String(month), costUsd: roundUsd(usd) })),
	}
}

/** Prices go down to a millionth of a dollar; what lies below is the error of binary fractions. */
export const roundUsd = (usd: number): number => Math.round(usd * 1_000_000) / 1_000_000
