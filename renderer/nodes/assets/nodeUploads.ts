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
	/** In percent, of a file that is on its way to a bucket: only such a one can be stopped. */
	progress?: number
	/** Why it stands still until the connection is back. */
	outage?: string
	/** Why the last file didn't arrive, until the next one is chosen. */
	error?: string
}

/** For whoever loads a file: when to stop, and whom to tell how far it is. */
export interface Loading {
	signal: AbortSignal
	/** Nothing: it can no longer be stopped. */
	tellProgress(percent: number | undefined, outage?: string): void
}

/** By node, wherever it is selected or drawn meanwhile. */
const useUploads = create<Record<string, NodeUpload>>()(() => ({}))
const NO_UPLOAD: NodeUpload = { isBusy: false }
/** Of all files that are on their way into a node. */
const endings = new Map<string, Set<AbortController>>()

export const useNodeUpload = (nodeId: string): NodeUpload => useUploads((uploads) => uploads[nodeId] ?? NO_UPLOAD)

export const isUploading = (nodeId: string): boolean => useUploads.getState()[nodeId]?.isBusy === true

/** Calls back whenever a file sets out for a node, gets on, or has arrived. The returned function ends that. */
export const followUploads = (listener: () => void): (() => void) => useUploads.subscribe(listener)

/** Others may still be on their way. */
export const forgetUploadError = (nodeId: string): void =>
	useUploads.setState(({ [nodeId]: upload = NO_UPLOAD }) => ({ [nodeId]: { ...upload, error: undefined } }))

export function stopNodeUpload(nodeId: string): void {
	for (const ending of endings.get(nodeId) ?? []) ending.abort()
}

/** People have stopped it, here or where all uploads are shown. */
export const isStopped = (problem: unknown): boolean => Object(problem).name === 'AbortError'

/**
 * Loads a file for a node, and changes the node as it is by then, also while another canvas is open. One that was deleted
 * gets it when that is undone. A failure is shown where the file was chosen.
 */
export async function fillNode(
	nodeId: string,
	load: (loading: Loading) => Promise<(node: CanvasNode) => Partial<CanvasNode>>,
): Promise<void> {
	const { canvasId } = useWorkspace.getState()
	const ending = new AbortController()
	const underWay = endings.get(nodeId) ?? new Set()
	endings.set(nodeId, underWay.add(ending))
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
		// Whoever ends the app before that canvas is open again would lose the file.
		const store = (node: CanvasNode) => inResultShape({ ...node, ...change(node) })
		if (await changeLeftNode(canvasId, nodeId, store)) return end(NO_UPLOAD)
		const node = openNode(nodeId) ?? (await nodeIsBack(nodeId))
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

/** A node that is called after its file, or is a copy of such a one, is called after the next. */
function named({ label, data = {} }: CanvasNode, filled: Partial<CanvasNode>): Partial<CanvasNode> {
	const key = FILE_NAMES.find((name) => data[name] === label.replace(COPY_MARKS, ''))
	const next = key && textOf(filled.data?.[key])
	return next ? { label: next, ...filled } : filled
}

/** What changes while canvases are switched would be saved nowhere. */
const openNode = (nodeId: string): CanvasNode | undefined =>
	useWorkspace.getState().isOpen ? nodeById(nodeId) : undefined

/** Another canvas is open, or the node was deleted, which may be undone. */
const nodeIsBack = (nodeId: string): Promise<CanvasNode> =>
	new Promise((resolve) => {
		const look = () => {
			const node = openNode(nodeId)
			if (!node) return
			for (const stop of stops) stop()
			resolve(node)
		}
		const stops = [useCanvas.subscribe(look), useWorkspace.subscribe(look)]
	})
