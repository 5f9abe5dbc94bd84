import { type CanvasNode, hasEnded } from '#shared'
import { nodeById } from '../../canvas/store'
import { executeNode } from '../../nodes/defined/executeNode'
import { watchJob } from '../../nodes/generation/watchJob'
import { agentRegistry } from '../agents/agentRegistry'
import { applyPlannedOps } from './applyPlannedOps'
import { canvasFacade } from './canvasFacade'

interface TemplateNode extends Pick<CanvasNode, 'type'>, Partial<Omit<CanvasNode, 'id' | 'type'>> {
	/** The name that the template's edges use for this node. On the board the node gets another id. */
	id?: string
}

export interface WorkflowTemplate {
	nodes: TemplateNode[]
	/** Each end is a node of the template, or a node that is on the board already. */
	edges?: { sourceId: string; targetId: string }[]
	/**
	 * `steps[i]` belongs to `nodes[i]`. Before that node runs, the agent gets `decide` as input and changes the canvas.
	 */
	steps?: { agent?: { id: string; decide: unknown } }[]
}

export interface WorkflowDef {
	id: string
	template: WorkflowTemplate
}

export interface WorkflowStep {
	nodeId: string
	jobId: string
	status: 'started' | 'done' | 'error'
	error?: string
}

/** Kept until the page is closed or reloaded. */
const definitions = new Map<string, WorkflowDef>()

function find(id: string): WorkflowDef {
	const definition = definitions.get(id)
	if (!definition) throw new Error(`workflow "${id}" not registered`)
	return definition
}

/** Adds a template's nodes, and the edges whose ends exist, as one undo step. Returns the nodes in their order. */
function addTemplate({ nodes, edges = [] }: WorkflowTemplate): CanvasNode[] {
	return canvasFacade.runAtomic(() => {
		const added = nodes.map(({ id: _id, label, x = 100, y = 100, ...node }) =>
			canvasFacade.addNode({ ...node, label: label ?? node.type, x, y }),
		)
		const newIds = new Map(nodes.flatMap(({ id }, index) => (id ? [[id, added[index]!.id]] : [])))
		const idOf = (id: string) => newIds.get(id) ?? id
		for (const { sourceId, targetId } of edges) {
			const ends = { sourceId: idOf(sourceId), targetId: idOf(targetId) }
			if (nodeById(ends.sourceId) && nodeById(ends.targetId)) canvasFacade.addEdge(ends)
		}
		return added
	})
}

async function letDecide({ id, decide }: { id: string; decide: unknown }): Promise<void> {
	const ops = await agentRegistry.invoke(id, decide)
	// `applyPlannedOps` skips layouts other than `grid`, so a grid replaces each of them.
	const tidied = ops.map((op) => (op.op === 'layout' ? { ...op, kind: 'grid' as const } : op))
	canvasFacade.runAtomic(() => applyPlannedOps(tidied))
}

/** Waits until the job has ended. A job that no longer exists counts as failed. */
const waitForEnd = (jobId: string): Promise<Pick<WorkflowStep, 'status' | 'error'>> =>
	new Promise((resolve) => {
		const stop = watchJob(jobId, (job) => {
			if (job && !hasEnded(job)) return
			stop()
			if (job?.status === 'completed') resolve({ status: 'done' })
			else resolve({ status: 'error', error: job ? job.error : `The job ${jobId} no longer exists` })
		})
	})

/** Nodes that are put on the board together and run one after the other. */
export const workflows = {
	register: (definition: WorkflowDef): void => void definitions.set(definition.id, definition),
	instantiate: (id: string): CanvasNode[] => addTemplate(find(id).template),
	/**
	 * Adds the workflow's nodes and runs them one after another, even if the job of one fails. If `executeNode` or a
	 * node's agent fails, the run ends with that error.
	 */
	async run(id: string, { onStep }: { onStep?(step: WorkflowStep): void } = {}): Promise<void> {
		const { steps = [] } = find(id).template
		for (const [index, { id: nodeId }] of workflows.instantiate(id).entries()) {
			const { agent } = steps[index] ?? {}
			if (agent) await letDecide(agent)
			await executeNode(nodeId)
			const jobId = nodeById(nodeId)?.data?.jobId
			// There is no job to wait for, for example because `executeNode` has already written a text.
			if (typeof jobId !== 'string') continue
			onStep?.({ nodeId, jobId, status: 'started' })
			// Waits even without `onStep`, because the next node may use what this one makes.
			const end = await waitForEnd(jobId)
			onStep?.({ nodeId, jobId, ...end })
		}
	},
}
