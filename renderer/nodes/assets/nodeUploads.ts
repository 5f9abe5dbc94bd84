import { create } from 'zustand'
import { type CanvasNode, errorText } from '#shared'
import { nodeById, useView } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { showToast } from '../../canvas/workspace/feedback'

interface NodeUpload {
	isBusy: boolean
	/** Why the last file didn't arrive, until the next one is chosen. */
	error?: string
}

/** By node, wherever it is selected or drawn meanwhile. */
const useUploads = create<Record<string, NodeUpload>>()(() => ({}))
const NO_UPLOAD: NodeUpload = { isBusy: false }

export const useNodeUpload = (nodeId: string): NodeUpload => useUploads((uploads) => uploads[nodeId] ?? NO_UPLOAD)

export const forgetUploadError = (nodeId: string): void => useUploads.setState({ [nodeId]: NO_UPLOAD })

/** Loads a file for a node, and changes the node as it is by then. A failure is shown where the file was chosen. */
export async function fillNode(
	nodeId: string,
	load: () => Promise<(node: CanvasNode) => Partial<CanvasNode>>,
): Promise<void> {
	useUploads.setState({ [nodeId]: { isBusy: true } })
	try {
		const fill = await load()
		const node = nodeById(nodeId)
		if (node) changeNode(nodeId, fill(node))
		useUploads.setState({ [nodeId]: NO_UPLOAD })
	} catch (problem) {
		const error = errorText(problem)
		useUploads.setState({ [nodeId]: { isBusy: false, error } })
		if (useView.getState().focusedNodeId !== nodeId) showToast(error, 'error')
	}
}
