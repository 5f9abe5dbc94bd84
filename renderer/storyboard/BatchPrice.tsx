import { formatDollars } from '../core/formatDollars'
import { useLocale } from '../core/locale'
import type { BatchEstimate } from './useBatchEstimate'

/** The estimated price of everything that one button would order. */
export function BatchPrice({ usd, complete, asOf }: BatchEstimate) {
	const { t } = useLocale()
	return (
		<span data-tooltip={t('batch.estimateHint')} className="shrink-0 text-muted-foreground tabular-nums">
			{`≈ $${formatDollars(usd)}${complete ? '' : '+'}${asOf ? ` · ${asOf}` : ''}`}
		</span>
	)
}
