import { type CanvasNode, type JobRecord, type NodeData, oneCell, type ResultFiles, resultCount } from '#shared'
import type { NodeKind } from '../kinds/nodeKind'
import { generationOf, kindOfType } from '../kinds/nodeKinds'
import { textsOf, withData } from '../nodeFields'

/** What a job made. The two lists are parallel, the first output first. */
export interface GenerationResult {
	assetUrls: string[]
	fileIds: string[]
	/** Which jobs its model does. */
	jobType: string
	/** What it was made from. */
	input: JobRecord['input']
	providerId?: string
	modelId?: string
	/** Why it is less than was asked for. */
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

/** Does the node lose results that it has when the next ones land? */
export const losesResults = ({ type, data }: CanvasNode): boolean =>
	generationOf(kindOfType(type))?.replacesResults === true && resultCount(data) > 0

/** The results as the data of a node of that kind. The model that made them makes the next ones too, if it can. */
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

/** The node with the results in place of its running job; one that has their shape closes to one cell. */
export function withResults(node: CanvasNode, result: GenerationResult): CanvasNode {
	const { jobId, requestMark, error, ...data } = node.data ?? {}
	const kind = kindOfType(node.type)
	return { ...node, ...(kind.isShapedByRatio && oneCell(node)), ...withData({ data }, resultData(kind, data, result)) }
}

/** The same for a node of a plugin's type, which finds them under these names whatever they are. */
export function withOwnResults(node: CanvasNode, result: GenerationResult): CanvasNode {
	const { jobId, error, ...data } = node.data ?? {}
	const { assetUrls, fileIds, modelId, providerId } = result
	const [imageUrl = data.imageUrl] = assetUrls
	// Without its provider, another one would be asked for the model next time.
	const madeBy = modelId && { model: modelId, providerId }
	return { ...node, ...withData({ data }, { fileIds, assetUrls, imageUrl, ...madeBy, status: 'completed' }) }
}

/** It remembers the job: what its vendor has made can still be had. */
export function withFailure(node: CanvasNode, error: string | undefined): CanvasNode {
	const { jobId, ...data } = node.data ?? {}
	const failedJobId = jobId ?? data.failedJobId
	return { ...node, ...withData({ data }, { status: 'failed', failedJobId, error: error || undefined }) }
}
