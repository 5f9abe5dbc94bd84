import type { z } from 'zod'
import type { CanvasNode } from '#shared'
import { NODE_DATA_SCHEMAS } from './nodeDataSchemas'

const schemas = new Map<string, z.ZodType<Record<string, unknown>>>(Object.entries(NODE_DATA_SCHEMAS))

/** Fills in the settings that a node's data lacks. Data that doesn't fit its type stays as it is. */
export function normalizeNode(node: CanvasNode): CanvasNode {
	const schema = schemas.get(node.type)
	if (!schema) return node
	const data = node.data ?? {}
	const checked = schema.safeParse(data)
	if (!checked.success) {
		const problem = `schema parse failed for node ${node.id} (type=${node.type}); keeping raw data`
		console.warn(`[normalizeNode] ${problem}`, checked.error.issues)
	}
	return { ...node, data: checked.success ? checked.data : data }
}
