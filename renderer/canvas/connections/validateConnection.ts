import type { CanvasEdge, CanvasNode } from '#shared'
import { connectionRuleOf } from './connectionRules'

export type ConnectionCheck = { valid: true } | { valid: false; reason: string }

type End = Pick<CanvasNode, 'id' | 'type' | 'label'>

// Refusals are English in both languages, so these names are too.
const TYPE_NAMES = new Map([
	['start', 'Start node'],
	['end', 'End node'],
	['process', 'Process node'],
	['decision', 'Decision node'],
	['database', 'Database node'],
	['ai', 'AI node'],
	['note', 'Annotation node'],
	['custom', 'Custom node'],
])

export const typeDisplayName = (type: string): string => TYPE_NAMES.get(type) ?? type

/** Whether an edge may lead from one node to another. */
export function validateConnection(source: End, target: End, edges: readonly CanvasEdge[] = []): ConnectionCheck {
	const reason = refusal(source, target, edges)
	return reason ? { valid: false, reason } : { valid: true }
}

function refusal(source: End, target: End, edges: readonly CanvasEdge[]): string | undefined {
	if (source.id === target.id) return 'A node cannot connect to itself'
	if (edges.some((edge) => edge.sourceId === source.id && edge.targetId === target.id))
		return 'An identical connection already exists between these two nodes'

	const from = connectionRuleOf(source.type)
	const to = connectionRuleOf(target.type)
	const [sourceType, targetType] = [typeDisplayName(source.type), typeDisplayName(target.type)]
	if (!from.allowOutput) return `[${source.label}] (${sourceType}) does not allow outgoing connections`
	if (!to.allowInput) return `[${target.label}] (${targetType}) does not allow incoming connections`
	if (from.allowedOutputTypes?.includes(target.type) === false)
		return `[${source.label}] cannot connect to a ${targetType} type`
	if (to.allowedInputTypes?.includes(source.type) === false)
		return `[${target.label}] cannot accept input from a ${sourceType} type`

	const outgoing = () => edges.filter((edge) => edge.sourceId === source.id).length
	if (from.maxOutputs !== undefined && outgoing() >= from.maxOutputs)
		return `[${source.label}] has reached the maximum outgoing connections (${from.maxOutputs})`
	const incoming = () => edges.filter((edge) => edge.targetId === target.id).length
	if (to.maxInputs !== undefined && incoming() >= to.maxInputs)
		return `[${target.label}] has reached the maximum incoming connections (${to.maxInputs})`
	return undefined
}

/** Whether a style node already feeds the target: each node takes one style at most. */
export function hasWiredStyle(targetId: string, nodes: readonly CanvasNode[], edges: readonly CanvasEdge[]): boolean {
	const sources = new Set(edges.filter((edge) => edge.targetId === targetId).map((edge) => edge.sourceId))
	return nodes.some((node) => node.type === 'style' && sources.has(node.id))
}
