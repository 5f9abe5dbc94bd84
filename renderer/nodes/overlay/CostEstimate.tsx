import { cn } from '#shared'
import { formatEstimate } from '../../core/formatDollars'
import { useLocale } from '../../core/locale'
import type { CostRequest } from '../kinds/nodeKind'
import { useCostEstimate } from './useCostEstimate'

interface CostEstimateProps {
	request?: CostRequest
	className?: string
}

/** What an order would cost, beside the button that sends it. */
export function CostEstimate({ request, className }: CostEstimateProps) {
	const { t } = useLocale()
	const quote = useCostEstimate(request)
	if (!quote || (!quote.priced && quote.reason !== 'unknown-model')) return null
	if (!quote.priced) {
		return (
			<span
				data-tooltip={t('node.overlay.costEstimate.unpriced')}
				// With a smaller factor, the model's name beside it would shrink by a part of a pixel and be cut.
				className={cn('min-w-0 shrink-[99999] truncate text-muted-foreground text-xs', className)}
			>
				{t('node.overlay.costEstimate.unpriced')}
			</span>
		)
	}
	const { costUsd, asOf } = quote
	return (
		<span
			data-tooltip={t('node.overlay.costEstimate.title', { asOf })}
			// The price never shrinks, even beside a long model name, so that the user sees it before sending.
			className={cn('shrink-0 text-muted-foreground text-xs tabular-nums', className)}
		>
			{costUsd === 0 ? t('node.overlay.costEstimate.free') : formatEstimate(costUsd)}
		</span>
	)
}
