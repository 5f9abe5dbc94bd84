import type { KnownRunners } from '#ai'
import {
	type CanvasNode,
	collectMaterial,
	lentBy,
	lentSoon,
	markOf,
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

/** A node's generation: it begins at once, or when what is wired into the node is made. */
export interface PlannedGeneration {
	jobId: string
	/** Binds what comes out to the node. */
	update: PlannedOp
	order?: GenerationOrder
	chain?: ChainDraft
	/** For the agent. */
	notes: string[]
}

interface Surroundings {
	board: WiredNodes
	runners: KnownRunners
	/** The jobs that nodes of the same proposal have got so far. */
	jobByNode?: ReadonlyMap<string, string>
}

/** Whoever asks a picture for a film wants it to move. The model that has made the picture makes no films. */
function asFilm<Node extends Pick<CanvasNode, 'type' | 'data'>>(picture: Node): Node {
	const noModel = { genModelKey: undefined, providerId: undefined, model: undefined }
	const refFileIds = textsOf([lentBy(picture)?.assetUrl])
	return { ...picture, type: 'video', data: { ...picture.data, ...noModel, refFileIds } }
}

/** Rejects with what also keeps the node's button from it. */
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
		// When the job fails, the button takes it up again for the same request.
		requestMark: markOf({ type, ...request }),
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
