/*
 * Puts an order into words for the cards that ask about it or report on it, with the things and
 * the price kept apart so that each sentence can place them.
 */
import type { OrderSummary } from '#shared'
import { formatEstimate } from '../core/formatDollars'
import { type Translate, useLocale } from '../core/locale'

/**
 * Also the order in which the things are named. A kind with a count of 0 is skipped.
 */
const COUNTED = ['image', 'video', 'audio', 'music'] as const

/** What is made and what it costs, such as "5 images and 1 video" and "≈ $0.61". */
export function orderWords({ made, costUsd, unpriced }: OrderSummary, t: Translate): { things: string; price: string } {
	const things = COUNTED.flatMap((kind) => (made[kind] ? [t(`agent.order.${kind}`, { count: made[kind] })] : []))
	if (made.text) things.push(t('agent.order.text'))
	const known = costUsd > 0 ? formatEstimate(costUsd) : t('node.overlay.costEstimate.free')
	// Without this, an order with no known cost would be called free in part.
	const isUnknown = costUsd === 0 && unpriced > 0
	const price = unpriced > 0 ? t('agent.order.partly', { price: known, count: unpriced }) : known
	return {
		things: things.join(t('agent.order.and')),
		price: isUnknown ? t('agent.order.unknown') : price,
	}
}

export function useOrderWords() {
	const { t } = useLocale()
	return (order: OrderSummary) => orderWords(order, t)
}
