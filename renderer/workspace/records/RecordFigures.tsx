/*
 * Formats the job statistics for display and computes nothing beyond units and order. The main
 * figures are shown in one grid, and below them two lists break the spending down by provider and
 * by month. Both lists are brought into the same shape of name and dollars, so that Spending can
 * draw either.
 */
import type { ComponentProps } from 'react'
import type { JobStats } from '#shared'
import { formatDollars } from '../../core/formatDollars'
import { knownName, useLocale } from '../../core/locale'
import { Figures } from '../../ui'

const dollars = (usd: number): string => `$${formatDollars(usd)}`

/** The statistics of all jobs, such as their number and costs. */
export function RecordFigures({ stats }: { stats: JobStats }) {
	const { t } = useLocale()
	// The most expensive provider comes first. Months keep the order in which they arrive.
	const byProvider = Object.entries(stats.costByProvider).toSorted(([, a], [, b]) => b - a)
	const byMonth = stats.costByMonth.map(({ month, costUsd }): [string, number] => [month, costUsd])
	// Goes with the total as a note, because jobs without a price can't be part of that sum.
	const unpriced = stats.unpriced > 0 ? t('records.kpi.unpriced', { count: stats.unpriced }) : undefined
	// The rate is a fraction and the duration is in milliseconds: 0.875 becomes "87.5%" and 2500
	// becomes "2.5s".
	const figures: ComponentProps<typeof Figures>['figures'] = [
		[t('records.kpi.successRate'), `${(stats.successRate * 100).toFixed(1)}%`],
		[t('records.kpi.active'), stats.active],
		[t('records.kpi.completed'), stats.completed],
		[t('records.kpi.failed'), stats.failed],
		[t('records.kpi.avgDuration'), `${(stats.avgDurationMs / 1000).toFixed(1)}s`],
		[t('records.kpi.totalCost'), dollars(stats.totalCostUsd), false, unpriced],
	]
	// The lists are left out together if both are empty. If only one is, its card still appears
	// with just the title.
	return (
		<>
			<Figures figures={figures} className="grid-cols-3 sm:grid-cols-6" />
			{byProvider.length + byMonth.length > 0 && (
				<div className="grid gap-2 sm:grid-cols-2">
					<Spending title={t('records.spend.byProvider')} lines={byProvider} />
					<Spending title={t('records.spend.byMonth')} lines={byMonth} />
				</div>
			)}
		</>
	)
}

/**
 * Names serve as React keys, so they have to be unique within a list.
 */
const Spending = ({ title, lines }: { title: string; lines: [name: string, usd: number][] }) => (
	<section className="surface-card rounded-lg px-3 py-2.5">
		<h2 className="mb-1 font-medium text-xs">{title}</h2>
		<dl className="max-h-24 overflow-y-auto text-xs">
			{lines.map(([name, usd]) => (
				<div key={name} className="flex justify-between gap-3 py-0.5">
					<dt className="truncate text-muted-foreground">{knownName(name)}</dt>
					<dd className="tabular-nums">{dollars(usd)}</dd>
				</div>
			))}
		</dl>
	</section>
)
