/*
 * Decides whether an edge may be drawn between two nodes, and words the reason if not.
 * `refuseWire` first asks `validateConnection`, which wraps the answer of `refusal`, and then adds
 * the limit of one style for each target. `validateConnection` alone doesn't check that limit, and
 * it gets no list of nodes in which to look for styles.
 */
import { type CanvasEdge, type CanvasNode, nodeDisplayName } from '#shared'
import { translateStored } from '../../core/locale'
import { typeDisplayName } from '../registry/typeNames'
import { connectionRuleOf } from './connectionRules'

export type ConnectionCheck = { valid: true } | { valid: false; reason: string }

type End = Pick<CanvasNode, 'id' | 'type' | 'label' | 'name'>

/** Whether an edge may lead from one node to another. `refuseWire` also refuses a second style. */
export function validateConnection(source: End, target: End, edges: readonly CanvasEdge[] = []): ConnectionCheck {
	const reason = refusal(source, target, edges)
	return reason ? { valid: false, reason } : { valid: true }
}

/**
 * The first reason found wins, so the order decides what the user reads: the pair itself, then the
 * types, then the counts. `end` to `start` breaks both rules, but only the source is named.
 */
function refusal(source: End, target: End, edges: readonly CanvasEdge[]): string | undefined {
	if (source.id === target.id) return translateStored('connection.refused.self')
	if (edges.some((edge) => edge.sourceId === source.id && edge.targetId === target.id))
		return translateStored('connection.refused.twice')

	const from = connectionRuleOf(source.type)
	const to = connectionRuleOf(target.type)
	const sourceEnd = { label: nodeDisplayName(source), type: typeDisplayName(source.type) }
	const targetEnd = { label: nodeDisplayName(target), type: typeDisplayName(target.type) }
	if (!from.allowOutput) return translateStored('connection.refused.noOutput', sourceEnd)
	if (!to.allowInput) return translateStored('connection.refused.noInput', targetEnd)
	// A missing list gives `undefined`, not `false`, and so allows each type.
	if (from.allowedOutputTypes?.includes(target.type) === false)
		return translateStored('connection.refused.outputType', { label: nodeDisplayName(source), type: targetEnd.type })
	if (to.allowedInputTypes?.includes(source.type) === false)
		return translateStored('connection.refused.inputType', { label: nodeDisplayName(target), type: sourceEnd.type })

	// A function, so the edges are counted only if the rule has a limit.
	const outgoing = () => edges.filter((edge) => edge.sourceId === source.id).length
	// The new edge isn't in `edges` yet, so with a limit of 1 and one edge present the next is
	// refused.
	if (from.maxOutputs !== undefined && outgoing() >= from.maxOutputs)
		return translateStored('connection.refused.maxOutputs', { label: nodeDisplayName(source), max: from.maxOutputs })
	const incoming = () => edges.filter((edge) => edge.targetId === target.id).length
	if (to.maxInputs !== undefined && incoming() >= to.maxInputs)
		return translateStored('connection.refused.maxInputs', { label: nodeDisplayName(target), max: to.maxInputs })
	return undefined
}

/** Whether a style node is wired into the target. */
export function hasWiredStyle(targetId: string, nodes: readonly CanvasNode[], edges: readonly CanvasEdge[]): boolean {
	// Only edges into the target count. An edge whose source isn't among `nodes` is ignored.
	const sources = new Set(edges.filter((edge) => edge.targetId === targetId).map((edge) => edge.sourceId))
	return nodes.some((node) => node.type === 'style' && sources.has(node.id))
}

/** The reason why the user can't connect these two nodes. `undefined` if they can be connected. */
export function refuseWire(
	source: End,
	target: End,
	{ nodes, edges }: { nodes: readonly CanvasNode[]; edges: readonly CanvasEdge[] },
): string | undefined {
	const check = validateConnection(source, target, edges)
	if (!check.valid) return check.reason || translateStored('canvas.toast.connectionInvalid')
	// Wiring the same style twice doesn't get this far, as the check above refuses it as a
	// duplicate. This catches a different style.
	const isSecondStyle = source.type === 'style' && hasWiredStyle(target.id, nodes, edges)
	return isSecondStyle ? translateStored('canvas.toast.styleLimit') : undefined
}
