import { VendorRefusal } from '#ai'
import { type JobRecord, reason, sentenceOf, withDetail } from '#shared'
import { isWithoutModel } from '../providers/findServing'
import { providerNameOf } from '../providers/store'
import type { Order } from './orderLines'
import { type StepOutcome, type StepTools, UNORDERED, WITHOUT_TASK } from './stepTools'

type Kind = NonNullable<VendorRefusal['kind']>
/** Of refusals that people can do something about. */
const REASONS_BY_KIND: Partial<Record<Kind, 'accountEmpty' | 'wrongKey' | 'contentRefused'>> = {
	broke: 'accountEmpty',
	stranger: 'wrongKey',
	unfit: 'contentRefused',
}

type SentOrder = Order & Pick<JobRecord, 'nodeId'>

/** What follows when the vendor takes no such order, and says why; nothing for other troubles. */
export async function afterRefusal(
	order: SentOrder,
	cause: unknown,
	{ lines, refusedModels }: StepTools,
): Promise<StepOutcome | undefined> {
	const refusal = cause instanceof VendorRefusal ? cause : undefined
	const again = { status: 'queued', ...UNORDERED } as const
	if (refusal?.kind === 'busy') {
		lines.refused(order, refusal)
		return { patch: { ...again, error: refusal.message }, delayMs: 0 }
	}
	if (cause) lines.passed(order)
	if (isWithoutModel(cause)) {
		refusedModels.push({ modelId: order.modelId!, refusal: cause })
		return { patch: again, delayMs: 0 }
	}
	const why = refusal?.kind && REASONS_BY_KIND[refusal.kind]
	if (!refusal || !why) return undefined
	const provider = await providerNameOf(order.providerId!)
	// Some adapters know the page where people pay.
	const isTold = refusal.reason?.gaps?.page !== undefined
	const error = isTold ? refusal.message : sentenceOf(withDetail(reason(why, { provider }), refusal.message))
	return { patch: { status: 'failed', error, ...WITHOUT_TASK }, cause }
}

/** The vendor is at work on it. */
export async function noteTaken(order: SentOrder, { lines, refusedModels, replaceModel }: StepTools): Promise<void> {
	lines.passed(order)
	const [first] = refusedModels.splice(0)
	if (!first) return
	const { nodeId, providerId, modelId } = order
	await replaceModel({ nodeId, providerId: providerId!, model: first.modelId, successor: modelId! })
}
