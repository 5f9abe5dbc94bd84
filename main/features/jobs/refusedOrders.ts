import { PartlyRefusedError, VendorRefusal } from '#ai'
import { errorText, type JobRecord, sentenceOf } from '#shared'
import { explainRefusal } from '../providers/explainRefusal'
import { isWithoutModel } from '../providers/findServing'
import { noteRefusal } from '../providers/store'
import type { QueuedOrder } from './orderLines'
import { type StepOutcome, type StepTools, UNORDERED, WITHOUT_TASK } from './stepTools'

type SentOrder = QueuedOrder & Pick<JobRecord, 'nodeId' | 'result'>

/** The outcome of a step if the vendor has refused its order for a reason that the app knows. Otherwise `undefined`. */
export async function afterRefusal(
	order: SentOrder,
	cause: unknown,
	{ lines, refusedModels }: StepTools,
): Promise<StepOutcome | undefined> {
	const refusal = cause instanceof VendorRefusal ? cause : undefined
	const again = { status: 'queued', ...UNORDERED } as const
	if (refusal?.kind === 'busy') {
		lines.refused(order, refusal)
		const rest = refusal instanceof PartlyRefusedError && {
			result: { ...order.result, missing: refusal.count, failure: errorText(refusal.failure) },
		}
		return { patch: { ...again, error: refusal.message, ...rest }, delayMs: 0 }
	}
	if (cause) lines.passed(order)
	if (isWithoutModel(cause)) {
		refusedModels.push({ modelId: order.modelId!, refusal: cause })
		return { patch: again, delayMs: 0 }
	}
	const why = await explainRefusal(cause, order.providerId!)
	return why ? { patch: { status: 'failed', error: sentenceOf(why), ...WITHOUT_TASK }, cause } : undefined
}

/**
 * Call this when the vendor has taken the order. If it had refused the model that was asked first, the model of this
 * order replaces that one from now on.
 */
export async function noteTaken(order: SentOrder, { lines, refusedModels, replaceModel }: StepTools): Promise<void> {
	lines.passed(order)
	void noteRefusal(order.providerId!, undefined)
	const [first] = refusedModels.splice(0)
	if (!first) return
	const { nodeId, providerId, modelId } = order
	await replaceModel({ nodeId, providerId: providerId!, model: first.modelId, successor: modelId! })
}
