import { type CanvasNode, type NodeData, newUuid } from '#shared'
import { getNodeDef, isOfOwnKind } from '../../canvas/registry/nodeRegistry'
import { nodeById } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import type { NodeExecutor, NodeTypeDef, RuntimeContext } from '../../contributions/nodeTypeDef'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { changeLeftNode } from '../assets/changeLeftNode'
import { orderInNode } from '../generation/orderInNode'
import { isRunning } from '../generation/runs'
import { textOf, withData } from '../nodeFields'
import { promptOf, usePrompts } from '../overlay/promptState'
import { markWorking, sendPrompt } from '../overlay/sendPrompt'

type Code = Exclude<NodeTypeDef['runtime'], string | undefined>

/**
 * The code that is running for each node, by node id. The code of an earlier plugin version may never end, so it
 * doesn't keep the node from running the current one.
 */
const atWork = new Map<string, Code>()

/**
 * Runs a node as its type's definition says, or as its prompt bar would if its kind is built in. Throws if the node
 * can't run. Does nothing while its job or the same code is still running, so that nothing is paid twice.
 */
export async function executeNode(nodeId: string): Promise<void> {
	const node = nodeById(nodeId)
	if (!node || isRunning(node)) return
	const runtime = getNodeDef(node.type)?.runtime
	if (runtime && atWork.get(nodeId) === runtime) return
	const jobType = textOf(node.data?.jobType ?? node.data?.type ?? (typeof runtime === 'string' ? runtime : undefined))
	if (typeof runtime === 'object') await runCode(node, runtime)
	else if (jobType || !isOfOwnKind(node.type)) await orderJob(node, jobType ?? 'image_gen')
	else await runAsPromptBar(node)
}

async function runAsPromptBar(node: CanvasNode): Promise<void> {
	const prompt = promptOf(node)
	if (!prompt.trim()) throw new Error(translateStored('plugin.node.needsPrompt'))
	await sendPrompt(node.id, prompt)
	const notice = usePrompts.getState()[node.id]?.notice
	if (notice?.isError) throw new Error(notice.text)
}

/** Only orders the job. `followRuns` puts the result into the node. */
async function orderJob({ id: nodeId, data = {} }: CanvasNode, type: string): Promise<void> {
	const jobId = newUuid()
	const request = {
		type,
		jobId,
		nodeId,
		prompt: textOf(data.prompt) ?? '',
		providerId: textOf(data.providerId),
		model: textOf(data.model),
	}
	if (!request.prompt.trim()) throw new Error(translateStored('plugin.node.needsPrompt'))
	await orderInNode(nodeId, { jobId, status: 'queued', submit: () => ipcClient.jobs.enqueue.invoke(request) })
}

async function runCode(node: CanvasNode, runtime: Code): Promise<void> {
	const { id: nodeId, type: nodeType, data: state = {} } = node
	const { canvasId } = useWorkspace.getState()
	const withChanges = (changes: NodeData) => (now: CanvasNode) => ({ ...now, ...withData(now, changes) })
	/** Changes that came while another canvas was open, to be stored together with the next ones. */
	let late: NodeData = {}
	/** Changes the node as it is by now. This is no undo step, because the user didn't make the change. */
	const updateState = (changes: NodeData) => {
		late = { ...late, ...changes }
		if (!nodeById(nodeId)) return
		amendNode(nodeId, withChanges(late))
		late = {}
	}
	const context: RuntimeContext = {
		nodeId,
		nodeType,
		state,
		setState: (key, value) => updateState({ [key]: value }),
		updateState,
	}
	const executor: NodeExecutor = 'create' in runtime ? runtime.create(context) : runtime

	atWork.set(nodeId, runtime)
	markWorking(nodeId, true)
	try {
		const checked = executor.validate?.(context)
		if (checked && !checked.valid) {
			throw new Error(['Node validation failed', (checked.errors ?? []).join('; ')].filter(Boolean).join(': '))
		}
		const { status, outputs, error } = (await executor.execute(context)) ?? {}
		const last = { ...late, ...outputs }
		const isAny = Object.keys(last).length > 0
		if (isAny && !(await changeLeftNode(canvasId, nodeId, withChanges(last)))) updateState(last)
		// `error` may also be a string, because most plugins are written without types.
		const why = typeof error === 'string' ? error : error?.message
		if (error || status === 'failed') throw new Error(why || translateStored('plugin.node.failed'))
	} finally {
		if (atWork.get(nodeId) === runtime) {
			atWork.delete(nodeId)
			markWorking(nodeId, false)
		}
	}
}
