import { useLocale } from '../core/locale'
import { OrderPrice } from '../nodes/overlay/OrderPrice'
import type { BatchEstimate } from './useBatchEstimate'

/** The estimated price of everything that one button would order, and whose account pays. */
export function BatchPrice({ complete, ...estimate }: BatchEstimate & { className?: string }) {
	const { t } = useLocale()
	return <OrderPrice {...estimate} isPartial={!complete} hint={t('batch.estimateHint')} />
}
