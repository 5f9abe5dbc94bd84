import { VendorRefusal } from '#ai'
import { type JobRecord, reason, withDetail } from '#shared'
import { providerNameOf } from '../providers/store'
import type { Order } from './orderLines'
import { type StepOutcome, type StepTools, WITHOUT_TASK } from './stepTools'

type SentOrder = Order & Pick<JobRecord, 'nodeId'>

/** What follows when the vendor takes no such order, and says why; nothing for other troubles. */
export async function afterRefusal(
	order: SentOrder,
	error: unknown,
	tools: StepTools,
): Promise<StepOutcome | undefined> {
	const { lines, refusedModels } = tools
	const kind = error instanceof VendorRefusal ? error.kind : undefined
	const refusal = error as VendorRefusal
	const again = { status: 'queued', vendorTaskId: undefined, ...WITHOUT_TASK } as const
	if (kind === 'busy') {
		lines.refused(order, refusal)
		return { patch: { ...again, error: refusal.message }, delayMs: 0 }
	}
	if (error) lines.passed(order)
	if (kind === 'gone' || kind === 'closed') {
		refusedModels.push({ modelId: order.modelId!, refusal })
		return { patch: again, delayMs: 0 }
	}
	if (kind !== 'broke') return undefined
	const provider = await providerNameOf(order.providerId!)
	const message = withDetail(reason('accountEmpty', { provider }), refusal.message)
	return { patch: { status: 'failed', error: message, ...WITHOUT_TASK }, cause: refusal }
}

/** The vendor is at work on it. */
export async function noteTaken(order: SentOrder, { lines, refusedModels, keepSuccessor }: StepTools): Promise<void> {
	lines.passed(order)
	const [first] = refusedModels.splice(0)
	if (!first) return
	const { nodeId, providerId, modelId } = order
	await keepSuccessor({ nodeId, providerId: providerId!, model: first.modelId, successor: modelId! })
}
