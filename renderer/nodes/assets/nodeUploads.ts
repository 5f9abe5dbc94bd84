import { create } from 'zustand'
import { type CanvasNode, errorText, textOf } from '#shared'
import { nodeById, useCanvas, useView } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { showToast } from '../../canvas/workspace/feedback'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { arrive } from '../generation/arrive'
import { inResultShape, takeResultShape } from '../generation/takeResultShape'
import { changeLeftNode } from './changeLeftNode'

interface NodeUpload {
	isBusy: boolean
	/**
	 * In percent, shown beside a button that stops the upload. Only uploads to a bucket can be stopped, so others have no
	 * `progress`.
	 */
	progress?: number
	/** Why the upload is interrupted, while it waits for the connection to come back. */
	outage?: string
	/** Why the last file didn't arrive. */
	error?: string
}

/** What a function that loads a file gets: the signal to stop, and a callback for its progress. */
export interface Loading {
	signal: AbortSignal
	/** `undefined` as `percent` means that the upload can no longer be stopped. */
	tellProgress(percent: number | undefined, outage?: string): void
}

/** Keyed by node id, because the node's card and its toolbar both show its upload. */
const useUploads = create<Record<string, NodeUpload>>()(() => ({}))
const NO_UPLOAD: NodeUpload = { isBusy: false }
/** Keyed by node id. Each controller stops one file that is on its way into the node. */
const uploadAborts = new Map<string, Set<AbortController>>()

export const useNodeUpload = (nodeId: string): NodeUpload => useUploads((uploads) => uploads[nodeId] ?? NO_UPLOAD)

export const isUploading = (nodeId: string): boolean => useUploads.getState()[nodeId]?.isBusy === true

/** Calls back whenever an upload into a node starts, makes progress or ends. The returned function unsubscribes. */
export const followUploads = (listener: () => void): (() => void) => useUploads.subscribe(listener)

/** Removes only the error, because other files may still be on their way into the node. */
export const forgetUploadError = (nodeId: string): void =>
	useUploads.setState(({ [nodeId]: upload = NO_UPLOAD }) => ({ [nodeId]: { ...upload, error: undefined } }))

export function stopNodeUpload(nodeId: string): void {
	for (const ending of uploadAborts.get(nodeId) ?? []) ending.abort()
}

/** The user has stopped the upload, in the node or in the list of all uploads. */
export const isStopped = (problem: unknown): boolean => Object(problem).name === 'AbortError'

/**
 * Loads a file and puts it into the node, even if another canvas is open by then. A deleted node gets the file once the
 * user undoes the deletion. A failure is shown at the node, and as a toast if the node isn't focused.
 */
export async function fillNode(
	nodeId: string,
	load: (loading: Loading) => Promise<(node: CanvasNode) => Partial<CanvasNode>>,
): Promise<void> {
	const { canvasId } = useWorkspace.getState()
	const ending = new AbortController()
	const underWay = uploadAborts.get(nodeId) ?? new Set()
	uploadAborts.set(nodeId, underWay.add(ending))
	const end = (outcome: NodeUpload) => {
		underWay.delete(ending)
		useUploads.setState({ [nodeId]: { ...outcome, isBusy: underWay.size > 0 } })
	}
	const tellProgress: Loading['tellProgress'] = (progress, outage) =>
		useUploads.setState({ [nodeId]: { isBusy: true, progress, outage } })
	useUploads.setState({ [nodeId]: { isBusy: true } })
	try {
		const fill = await load({ signal: ending.signal, tellProgress })
		const change = (node: CanvasNode) => named(node, fill(node))
		// Stored now, because the file would be lost if the app ended before the node's canvas is opened again.
		const store = (node: CanvasNode) => inResultShape({ ...node, ...change(node) })
		if (await changeLeftNode(canvasId, nodeId, store)) return end(NO_UPLOAD)
		const node = nodeOnOpenCanvas(nodeId) ?? (await waitForNode(nodeId))
		await arrive(nodeId, () => {
			changeNode(nodeId, change(node))
			end(NO_UPLOAD)
			return takeResultShape(nodeId)
		})
	} catch (problem) {
		if (isStopped(problem)) return end(NO_UPLOAD)
		const error = errorText(problem)
		end({ isBusy: false, error })
		if (useView.getState().focusedNodeId !== nodeId) showToast(error, 'error')
	}
}

const FILE_NAMES = ['imageName', 'videoName', 'audioName', 'modelName', 'fileName'] as const
const COPY_MARKS = /(?: \(Copy\)|（副本）)+$/

/** Renames a node that has the name of its old file after the new one, also if it is a copy: "… (Copy)". */
function named({ label, data = {} }: CanvasNode, filled: Partial<CanvasNode>): Partial<CanvasNode> {
	const key = FILE_NAMES.find((name) => data[name] === label.replace(COPY_MARKS, ''))
	const next = key && textOf(filled.data?.[key])
	return next ? { label: next, ...filled } : filled
}

/** The node, if its canvas is open. A change while canvases are switched would be saved nowhere. */
const nodeOnOpenCanvas = (nodeId: string): CanvasNode | undefined =>
	useWorkspace.getState().isOpen ? nodeById(nodeId) : undefined

/** Waits until the node's canvas is open again, or until the user undoes the deletion of the node. */
const waitForNode = (nodeId: string): Promise<CanvasNode> =>
	new Promise((resolve) => {
		const look = () => {
			const node = nodeOnOpenCanvas(nodeId)
			if (!node) return
			for (const stop of stops) stop()
			resolve(node)
		}
		const stops = [useCanvas.subscribe(look), useWorkspace.subscribe(look)]
	})
