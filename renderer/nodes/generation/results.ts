import type { CanvasNode, JobRecord } from '#shared'
import { type MediaKind, mediaKindOfType } from '../../canvas/registry/nodeRegistry'
import {
	aspectHeightRatio,
	type ResultGrid,
	resultCellRatio,
	resultCellWidth,
	resultCount,
	resultGridSize,
} from '../../canvas/schemas/resultGrid'
import { type NodeData, textsOf } from '../nodeFields'

/** What a job made. The two lists are parallel, the first output first. */
export interface GenerationResult {
	assetUrls: string[]
	fileIds: string[]
	providerId?: string
	modelId?: string
}

export function resultOf({ result = {}, providerId, modelId }: JobRecord): GenerationResult {
	const urls = textsOf(result.assetUrls)
	return {
		assetUrls: urls.length > 0 ? urls : textsOf([result.assetUrl]),
		fileIds: textsOf(result.fileIds ?? [result.fileId]),
		providerId,
		modelId,
	}
}

type Assets = Pick<GenerationResult, 'assetUrls' | 'fileIds'>

/** The new results, then those that the node had. */
export function mergeResultAssets(data: NodeData = {}, { assetUrls, fileIds }: Assets): Assets {
	const oldUrls = textsOf(data.assetUrls)
	const oldIds = Array.isArray(data.fileIds) ? data.fileIds : []
	const kept = oldUrls.flatMap((url, index) => (assetUrls.includes(url) ? [] : [{ url, fileId: oldIds[index] }]))
	return {
		assetUrls: [...assetUrls, ...kept.map(({ url }) => url)],
		fileIds: [...fileIds, ...textsOf(kept.map(({ fileId }) => fileId))],
	}
}

/** Moves a result to the front of both lists. */
export function makePrimaryResult(data: NodeData = {}, index: number): Assets {
	const lists = { assetUrls: textsOf(data.assetUrls), fileIds: textsOf(data.fileIds) }
	if (index <= 0 || index >= lists.assetUrls.length) return lists
	const toFront = (list: string[]) =>
		index < list.length ? [list[index]!, ...list.filter((_, other) => other !== index)] : list
	return { assetUrls: toFront(lists.assetUrls), fileIds: toFront(lists.fileIds) }
}

interface Landing {
	/** New results take the place of those that the node had. */
	replaces?: boolean
	/** Where the node keeps its results. */
	place(data: NodeData, result: GenerationResult): NodeData
}

const LANDINGS: Partial<Record<MediaKind, Landing>> = {
	image: {
		replaces: true,
		place: (_data, { assetUrls, fileIds }) => ({ assetUrls, fileIds, imageUrl: assetUrls[0] }),
	},
	video: {
		place: (data, result) => {
			const merged = mergeResultAssets(data, result)
			return { ...merged, videoUrl: merged.assetUrls[0] }
		},
	},
}

/** Does the node lose results that it has when the next ones land? */
export function losesResults({ type, data }: CanvasNode): boolean {
	const kind = mediaKindOfType(type)
	return kind !== undefined && LANDINGS[kind]?.replaces === true && resultCount(data) > 0
}

const KIND_OF_JOB: Record<string, MediaKind | undefined> = { image_gen: 'image', video_gen: 'video' }

/** The kind of node that a job's results belong into. */
export const resultKindOf = (job: Pick<JobRecord, 'type'>): MediaKind | undefined => KIND_OF_JOB[job.type]

/** The results as the data of a node of that kind. The model that made them makes the next ones too. */
export const resultData = (kind: MediaKind, data: NodeData, result: GenerationResult): NodeData => ({
	...LANDINGS[kind]?.place(data, result),
	...(result.modelId && { model: result.modelId, providerId: result.providerId }),
	status: 'completed',
	expanded: false,
})

/** The node with the results in place of its running job, closed to one cell. */
export function withResults(node: CanvasNode, result: GenerationResult): CanvasNode {
	const { jobId, error, ...data } = node.data ?? {}
	const kind = mediaKindOfType(node.type)
	if (!kind) return node
	return { ...node, ...oneCell(node), data: { ...data, ...resultData(kind, data, result) } }
}

/** The results of a node as they are laid out now. */
export const gridOf = ({ data = {} }: Pick<CanvasNode, 'data'>): ResultGrid => ({
	count: resultCount(data),
	expanded: data.expanded === true,
})

/** The size of the node with its results closed to one cell, as wide as its cells are now. */
export function oneCell(node: CanvasNode): { width: number; height: number } {
	const grid = gridOf(node)
	const ratio = grid.count > 0 ? resultCellRatio(node, grid) : aspectHeightRatio(node.data?.aspectRatio)
	return resultGridSize(resultCellWidth(node.width, grid), ratio, { count: 1, expanded: false })
}

export function withFailure(node: CanvasNode, error: string | undefined): CanvasNode {
	const { jobId, error: before, ...data } = node.data ?? {}
	return { ...node, data: { ...data, status: 'failed', ...(error && { error }) } }
}
