import type { KnownRunners } from '#ai'
import {
	type CanvasNode,
	collectMaterial,
	hashRequest,
	lentBy,
	lentSoon,
	newUuid,
	nodeDisplayName,
	type PlannedOp,
	takeOutPending,
	textsOf,
	type WiredNodes,
} from '#shared'
import type { ChainDraft } from '../../../jobs/chains/pendingChains'
import type { JobInput } from '../../../jobs/jobInput'
import type { GenerationOrder } from '../agentTool'
import { buildGenerationInput, JOB_TYPE_BY_MODALITY, type Modality } from './generationInput'
import { uselessSources } from './upstream'

/** A node's generation: with an `order` if it can begin at once, or with a `chain` if it waits for other nodes. */
export interface PlannedGeneration {
	jobId: string
	/** The change that shows the generation in the node, which then receives the result. */
	update: PlannedOp
	order?: GenerationOrder
	chain?: ChainDraft
	/** Remarks that the agent gets with the answer. */
	notes: string[]
}

interface Surroundings {
	board: WiredNodes
	runners: KnownRunners
	/** The ids of the jobs that the same proposal has planned so far, by node id. */
	jobByNode?: ReadonlyMap<string, string>
}

/**
 * Turns a picture's node into a video node that uses the picture as its reference, for an agent that asks this node for
 * a video. The node's model is left out, because it makes pictures.
 */
function asFilm<Node extends Pick<CanvasNode, 'type' | 'data'>>(picture: Node): Node {
	const noModel = { genModelKey: undefined, providerId: undefined, model: undefined }
	const refFileIds = textsOf([lentBy(picture)?.assetUrl])
	return { ...picture, type: 'video', data: { ...picture.data, ...noModel, refFileIds } }
}

/** Plans the generation that the node's button would order. Rejects if the model can't take the node's references. */
export async function planGeneration(
	node: Pick<CanvasNode, 'id' | 'type' | 'label' | 'name' | 'data'>,
	modality: Modality,
	asked: JobInput & { prompt: string },
	{ board, runners, jobByNode = new Map() }: Surroundings,
): Promise<PlannedGeneration> {
	const nodeId = node.id
	const targetLabel = nodeDisplayName(node)
	const { prompt } = asked
	const lent = (source: CanvasNode) => lentSoon(source, jobByNode.get(source.id))
	const maker = modality === 'video' && node.type === 'image' ? asFilm(node) : node
	const wish = { node: maker, prompt, material: collectMaterial(maker, board, lent), runners }
	const request = await buildGenerationInput(modality, wish, asked)
	const { input, slots } = takeOutPending(request)
	const isWaiting = slots.length > 0
	const jobId = newUuid()
	const type = JOB_TYPE_BY_MODALITY[modality]
	const state = {
		...(isWaiting ? { status: 'waiting-upstream' } : { jobId, status: 'active' }),
		// If the job fails, the node's button compares `requestMark` to see whether it can retry this job.
		requestMark: hashRequest({ type, ...request }),
	}
	return {
		jobId,
		update: { op: 'update_node', id: nodeId, patch: { data: { prompt, ...state } } },
		...(isWaiting
			? { chain: { jobId, nodeId, jobType: type, input, slots, targetLabel } }
			: { order: { jobId, type, input, nodeId } }),
		notes: uselessSources(nodeId, board, lent),
	}
}
