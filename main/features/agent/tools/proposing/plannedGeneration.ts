import { type CanvasNode, newUuid, type PlannedOp } from '#shared'
import type { ChainDraft } from '../../../jobs/chains/pendingChains'
import type { JobInput } from '../../../jobs/jobInput'
import type { GenerationOrder } from '../agentTool'
import { JOB_TYPE_BY_MODALITY, type Modality } from './generationInput'
import { fillUpstreamInput, planWaitSlots, type Upstream } from './upstream'

/** A node's generation: it begins at once, or when what is wired into the node is made. */
export interface PlannedGeneration {
	jobId: string
	/** Binds what comes out to the node. */
	update: PlannedOp
	order?: GenerationOrder
	chain?: ChainDraft
}

export function planGeneration(
	{ id: nodeId, label: targetLabel, data = {} }: Pick<CanvasNode, 'id' | 'label' | 'data'>,
	modality: Modality,
	request: JobInput,
	{ ready, pending, notes }: Upstream,
): PlannedGeneration {
	const [flf, allRefs] = [data.flf === true, data.allRefs === true]
	const jobId = newUuid()
	const type = JOB_TYPE_BY_MODALITY[modality]
	const input = fillUpstreamInput(request, modality, ready, allRefs)
	const update = (state: Record<string, unknown>): PlannedOp => ({
		op: 'update_node',
		id: nodeId,
		patch: { data: { prompt: request.prompt, ...state } },
	})
	if (pending.length === 0)
		return { jobId, update: update({ jobId, status: 'active' }), order: { jobId, type, input, nodeId } }
	const slots = planWaitSlots({ ready, pending, notes }, modality, { flf, allRefs })
	const waiting = modality === 'video' && allRefs ? { ...input, mode: 'mref' } : input
	return {
		jobId,
		update: update({ status: 'waiting-upstream' }),
		chain: { jobId, nodeId, jobType: type, input: waiting, slots, targetLabel },
	}
}
