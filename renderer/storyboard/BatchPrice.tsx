import { inCents } from '../core/inCents'
import { useLocale } from '../core/locale'
import type { BatchEstimate } from './useBatchEstimate'

/** What all that one press orders would cost. */
export function BatchPrice({ usd, complete, asOf }: BatchEstimate) {
	const { t } = useLocale()
	return (
		<span data-tooltip={t('batch.estimateHint')} className="shrink-0 text-muted-foreground tabular-nums">
			{`≈ $${inCents(usd)}${complete ? '' : '+'}${asOf ? ` · ${asOf}` : ''}`}
		</span>
	)
}
