import { type CanvasNode, type JobRecord, type NodeData, oneCell, type ResultFiles, resultCount } from '#shared'
import type { NodeKind } from '../kinds/nodeKind'
import { generationOf, kindOfType } from '../kinds/nodeKinds'
import { textsOf, withData } from '../nodeFields'

/** What a job made. Both lists begin with the first output. */
export interface GenerationResult {
	assetUrls: string[]
	fileIds: string[]
	/** The type of the job that made it. Its model can do other jobs of this type. */
	jobType: string
	/** The input of that job. */
	input: JobRecord['input']
	providerId?: string
	modelId?: string
	/** Why there are fewer results than the user asked for. */
	error?: string
}

export function resultOf({ type, input, result = {}, providerId, modelId, error }: JobRecord): GenerationResult {
	const urls = textsOf(result.assetUrls)
	return {
		assetUrls: urls.length > 0 ? urls : textsOf([result.assetUrl]),
		fileIds: textsOf(result.fileIds ?? [result.fileId]),
		jobType: type,
		input,
		providerId,
		modelId,
		error,
	}
}

/** Moves a result to the front of both lists. */
export function makePrimaryResult(data: NodeData = {}, index: number): ResultFiles {
	const lists = { assetUrls: textsOf(data.assetUrls), fileIds: textsOf(data.fileIds) }
	if (index <= 0 || index >= lists.assetUrls.length) return lists
	const toFront = (list: string[]) =>
		index < list.length ? [list[index]!, ...list.filter((_, other) => other !== index)] : list
	return { assetUrls: toFront(lists.assetUrls), fileIds: toFront(lists.fileIds) }
}

/** Whether the node has results that its next ones will replace. */
export const losesResults = ({ type, data }: CanvasNode): boolean =>
	generationOf(kindOfType(type))?.replacesResults === true && resultCount(data) > 0

/**
 * The data with which a node of this kind shows the results. The model that made them becomes the node's model, unless
 * the job was of another type than the node's own generations.
 */
export function resultData(kind: NodeKind, data: NodeData, result: GenerationResult): NodeData {
	const generation = generationOf(kind)
	const isItsModel = result.modelId && generation?.jobType === result.jobType
	return {
		...generation?.place(data, result),
		...(isItsModel && { model: result.modelId, providerId: result.providerId }),
		...(result.error && { error: result.error }),
		status: 'completed',
		expanded: false,
	}
}

/** The node with the results in place of its running job. An expanded grid of pictures or films closes to one cell. */
export function withResults(node: CanvasNode, result: GenerationResult): CanvasNode {
	const { jobId, requestMark, error, ...data } = node.data ?? {}
	const kind = kindOfType(node.type)
	return { ...node, ...(kind.isShapedByRatio && oneCell(node)), ...withData({ data }, resultData(kind, data, result)) }
}

/**
 * As `withResults`, for a plugin's node that shows its results itself. Such a node finds its files in `assetUrls`,
 * `fileIds` and `imageUrl`, whatever their kind.
 */
export function withOwnResults(node: CanvasNode, result: GenerationResult): CanvasNode {
	const { jobId, error, ...data } = node.data ?? {}
	const { assetUrls, fileIds, modelId, providerId } = result
	const [imageUrl = data.imageUrl] = assetUrls
	// The provider is stored beside the model. Otherwise the next generation would ask the default provider for this
	// model.
	const madeBy = modelId && { model: modelId, providerId }
	return { ...node, ...withData({ data }, { fileIds, assetUrls, imageUrl, ...madeBy, status: 'completed' }) }
}

/** The node with its failure. It keeps the id of the failed job, because the vendor may still have the paid result. */
export function withFailure(node: CanvasNode, error: string | undefined): CanvasNode {
	const { jobId, ...data } = node.data ?? {}
	const failedJobId = jobId ?? data.failedJobId
	return { ...node, ...withData({ data }, { status: 'failed', failedJobId, error: error || undefined }) }
}
