/*
 * Shows the result of a check as a headline with a tick or a cross, and a line below it for each
 * row. The icon depends on `exhausted` alone, so a tick can stand above failed rows. A passed row
 * shows "ok", and a failed one puts the actual value first, such as "3 ≠ 5".
 */
import { Check, X } from 'lucide-react'
import { type ChatItemOf, cn } from '#shared'
import { useLocale } from '../core/locale'

/** What was checked in the result of a tool. */
export function AgentChecksEntry({ item: { title, rows, exhausted } }: { item: ChatItemOf<'checks'> }) {
	const { t } = useLocale()
	return (
		<div className="grid gap-0.5 font-mono text-muted-foreground text-xs">
			<div className="flex min-w-0 items-center gap-1.5 [&>svg]:size-3.5">
				{exhausted ? (
					<X aria-hidden className="text-destructive-ink" />
				) : (
					<Check aria-hidden className="text-success-ink" />
				)}
				<span className="truncate">{title}</span>
				{exhausted && <span className="shrink-0 text-destructive-ink">· {t('agent.checks.exhausted')}</span>}
			</div>
			{rows.map(({ name, expected, actual, pass }, index) => (
				<div key={index} className={cn('flex gap-2 pl-5', !pass && 'text-destructive-ink')}>
					<span className="w-24 shrink-0 truncate">{name}</span>
					<span className="wrap-anywhere min-w-0">{pass ? 'ok' : `${actual} ≠ ${expected}`}</span>
				</div>
			))}
		</div>
	)
}
