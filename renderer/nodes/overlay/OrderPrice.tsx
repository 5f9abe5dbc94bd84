import { type CostQuote, cn } from '#shared'
import { formatEstimate } from '../../core/formatDollars'
import { useLocale } from '../../core/locale'
import { type ModelRef, usePayers } from '../models'

interface OrderPriceProps {
	/** In dollars. `undefined` if no price is known. */
	usd?: number
	/** The price of a part isn't known, so all costs more than `usd`. */
	isPartial?: boolean
	/** The date of the prices. */
	asOf?: string
	makers: readonly Partial<ModelRef>[]
	hint: string
	className?: string
}

/**
 * What a button would order costs, for buttons beside which no model is named. The provider's name follows if the model
 * doesn't tell whose account pays.
 */
export function OrderPrice({ usd, isPartial, asOf, makers, hint, className }: OrderPriceProps) {
	const payers = usePayers(makers)
	const price = usd !== undefined && formatEstimate(usd) + (isPartial ? '+' : '')
	const words = [price, asOf, ...payers].filter(Boolean).join(' · ')
	return words ? (
		<span data-tooltip={[...payers, hint].join(' · ')} className={cn('text-muted-foreground tabular-nums', className)}>
			{words}
		</span>
	) : null
}

interface QuotedPriceProps {
	/** Without a quote, or if the order is free, nothing is shown. */
	quote?: CostQuote | null
	className?: string
}

/** As `OrderPrice`, for a single order. */
export function QuotedPrice({ quote, className }: QuotedPriceProps) {
	const { t } = useLocale()
	if (!quote || (quote.priced && quote.costUsd === 0)) return null
	const { usd, hint } = quote.priced
		? { usd: quote.costUsd, hint: t('node.overlay.costEstimate.title', { asOf: quote.asOf }) }
		: { usd: undefined, hint: t('node.overlay.costEstimate.unpriced') }
	return <OrderPrice usd={usd} makers={[quote]} hint={hint} className={cn('text-xs', className)} />
}
