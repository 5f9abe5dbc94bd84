import { type CanvasOp, LAYOUT_KINDS, type OpNode } from './canvasOp'
import { normalizeAspectFields } from './normalizeAspectFields'

/** What a batch is checked against: the ids of a board. */
export interface BoardIdSets {
	nodeIds: Iterable<string>
	edgeIds: Iterable<string>
	/** From a node's id to its parent's. */
	parentOf?: ReadonlyMap<string, string>
}

/** A checked op. All its references are real ids, and a new node or edge already has its id. */
export type PlannedOp =
	| { op: 'add_node'; id: string; node: OpNode }
	| Exclude<CanvasOp, { op: 'add_node' | 'add_edge' }>
	| (Extract<CanvasOp, { op: 'add_edge' }> & { id: string })

export type PlanOpsErrorCode =
	| 'malformed'
	| 'duplicate-temp-id'
	| 'empty-label'
	| 'unknown-parent'
	| 'unknown-node'
	| 'unknown-edge'
	| 'unknown-layout'
	| 'cycle'
	| 'self-loop'

export interface PlanOpsError {
	/** The op's position in the batch; -1 for the batch as a whole. */
	index: number
	code: PlanOpsErrorCode
	message: string
}

export type PlanOpsResult =
	{ ok: true; ops: PlannedOp[]; tempIds: Record<string, string> } | { ok: false; errors: PlanOpsError[] }

class Refusal {
	constructor(
		readonly code: PlanOpsErrorCode,
		readonly message: string,
	) {}
}

/** Checks each op, taking into account the ops before it. If one is wrong, the whole batch is refused. */
export function planOps(ops: readonly CanvasOp[], board: BoardIdSets, newId: () => string): PlanOpsResult {
	const planner = new BatchPlanner(board, newId)
	const planned: PlannedOp[] = []
	const errors: PlanOpsError[] = []
	for (const [index, op] of ops.entries()) {
		const outcome = planner.plan(op)
		if (outcome instanceof Refusal) errors.push({ index, code: outcome.code, message: outcome.message })
		else planned.push(outcome)
	}
	if (errors.length > 0) return { ok: false, errors }
	return { ok: true, ops: planned, tempIds: Object.fromEntries(planner.tempIds) }
}

class BatchPlanner {
	readonly tempIds = new Map<string, string>()
	private readonly nodes: Set<string>
	private readonly edges: Set<string>
	private readonly parentOf: Map<string, string>

	constructor(
		board: BoardIdSets,
		private readonly newId: () => string,
	) {
		this.nodes = new Set(board.nodeIds)
		this.edges = new Set(board.edgeIds)
		this.parentOf = new Map(board.parentOf)
	}

	plan(op: CanvasOp): PlannedOp | Refusal {
		switch (op.op) {
			case 'add_node':
				return this.addNode(op)
			case 'add_edge':
				return this.addEdge(op)
			case 'delete_edge':
				return this.edges.delete(op.id) ? op : missing(op.op, 'edge', op.id)
			case 'layout':
				return LAYOUT_KINDS.includes(op.kind) ? op : new Refusal('unknown-layout', `unknown layout kind "${op.kind}"`)
			case 'update_node':
			case 'move_node':
			case 'delete_node': {
				const id = this.resolve(op.id)
				if (id === undefined) return missing(op.op, 'node', op.id)
				if (op.op === 'update_node') return this.updateNode(op, id)
				// Nodes nested in the deleted one stay known, so a batch may delete a group and then its children.
				if (op.op === 'delete_node') this.nodes.delete(id)
				return { ...op, id }
			}
		}
	}

	/** The real id of a node that exists. A temporary id hides a node of the board with the same id. */
	private resolve(reference: string): string | undefined {
		const id = this.tempIds.get(reference) ?? reference
		return this.nodes.has(id) ? id : undefined
	}

	private addNode({ op, tempId, node }: Extract<CanvasOp, { op: 'add_node' }>): PlannedOp | Refusal {
		if (this.tempIds.has(tempId))
			return new Refusal('duplicate-temp-id', `tempId "${tempId}" was already used earlier in this batch`)
		if (node.label.trim() === '') return new Refusal('empty-label', 'add_node requires a non-empty label')
		const { parentId: parent, ...spec } = node
		const parentId = parent && this.resolve(parent)
		if (parent && !parentId) return missing(op, 'parent', parent)

		const id = this.newId()
		this.tempIds.set(tempId, id)
		this.nodes.add(id)
		if (parentId) this.parentOf.set(id, parentId)
		return { op, id, node: { ...withOneAspect(spec, spec.type), ...(parentId && { parentId }) } }
	}

	private updateNode({ op, patch }: Extract<CanvasOp, { op: 'update_node' }>, id: string): PlannedOp | Refusal {
		const planned = withOneAspect(patch, patch.type)
		if (patch.parentId === undefined) return { op, id, patch: planned }
		const parentId = this.resolve(patch.parentId)
		if (parentId === undefined) return missing(op, 'parent', patch.parentId)
		if (this.isWithin(parentId, id))
			return new Refusal('cycle', `update_node would make "${id}" a parent of its own ancestor "${parentId}" (cycle)`)
		this.parentOf.set(id, parentId)
		return { op, id, patch: { ...planned, parentId } }
	}

	private addEdge(op: Extract<CanvasOp, { op: 'add_edge' }>): PlannedOp | Refusal {
		const sourceId = this.resolve(op.sourceId)
		if (sourceId === undefined) return missing(op.op, 'node', op.sourceId)
		const targetId = this.resolve(op.targetId)
		if (targetId === undefined) return missing(op.op, 'node', op.targetId)
		if (sourceId === targetId) return new Refusal('self-loop', 'add_edge would connect a node to itself')
		const id = this.newId()
		this.edges.add(id)
		return { ...op, id, sourceId, targetId }
	}

	private isWithin(nodeId: string, containerId: string): boolean {
		let at: string | undefined = nodeId
		// A board may already hold a cycle of parents, so the climb is limited.
		for (let steps = this.nodes.size + 1; at !== undefined && steps > 0; steps--) {
			if (at === containerId) return true
			at = this.parentOf.get(at)
		}
		return false
	}
}

const missing = (op: CanvasOp['op'], what: 'node' | 'edge' | 'parent', id: string): Refusal =>
	new Refusal(`unknown-${what}`, `${op} references ${what} "${id}", which does not exist at this point in the batch`)

const withOneAspect = <Spec extends Partial<OpNode>>(spec: Spec, type?: string): Spec =>
	spec.data ? { ...spec, data: normalizeAspectFields(spec.data, type) } : spec
