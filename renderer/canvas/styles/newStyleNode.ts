/*
 * Builds a style node by laying the preset's fields over the data of a newly created node and
 * normalizing the result.
 */
import { type CanvasNode, newNodeId, type Point } from '#shared'
import { createNode } from '../registry/nodeRegistry'
import { normalizeNode } from '../schemas/normalizeNode'
import { type StyleChoice, styleNodeData } from './stylePreset'

/** A node that gives this style to those it is wired to. */
export function newStyleNode(preset: StyleChoice, layerId: string, place: Point = { x: 0, y: 0 }): CanvasNode {
	const node = createNode('style', newNodeId(), place)
	// `||` also replaces an empty description, so the one from `createNode` stays.
	const description = preset.description || node.description
	const data = { ...node.data, ...styleNodeData(preset) }
	return normalizeNode({ ...node, label: preset.name, description, layerId, data })
}
