import { type CanvasNode, newNodeId, type Point } from '#shared'
import { nodeAt } from '../../canvas/pointer/hitBoard'
import { canvasPoint } from '../../canvas/pointer/moveCamera'
import { createNode } from '../../canvas/registry/nodeRegistry'
import { moveBelow } from '../../canvas/schemas/findFreeSlot'
import { normalizeNode } from '../../canvas/schemas/normalizeNode'
import { setSelectedNodeIds, useCanvas } from '../../canvas/store'
import { uncoverNodes } from '../../canvas/view/camera'
import { freeCentre, layerForNewNodes } from '../../canvas/workspace/actions/place'
import { keepOpenFor } from '../../canvas/workspace/documentLife'
import { showToast } from '../../canvas/workspace/feedback'
import { canvasHasClipboard, isInField } from '../../canvas/workspace/keyOwner'
import { amendNode, edit } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { whenOpen } from '../../canvas/workspace/whenOpen'
import { type TextKey, translateStored } from '../../core/locale'
import { addToLibrary } from './libraryEntries'
import { fillNode } from './nodeUploads'
import { takerOf } from './uploadIntoNode'

/** Some have a use of their own for files. */
const DIALOG = '[role="dialog"]'
const GAP = 40

/** Files that are dropped on the board, or pasted there as texts are, become nodes of their own; a library takes those dropped on it. */
export function takeFiles(): () => void {
	const listening = new AbortController()
	const options = { signal: listening.signal }
	document.addEventListener(
		'dragover',
		(event) => {
			if (!bringsFiles(event)) return
			event.preventDefault()
			event.dataTransfer!.dropEffect = 'copy'
		},
		options,
	)
	document.addEventListener(
		'drop',
		(event) => {
			if (!bringsFiles(event)) return
			event.preventDefault()
			const files = [...event.dataTransfer!.files]
			const node = nodeAt(event)
			void (node?.type === 'asset_library' ? addToLibrary(node.id, files) : addFiles(files, canvasPoint(event)))
		},
		options,
	)
	document.addEventListener(
		'paste',
		(event) => {
			const files = pastedFiles(event)
			if (files.length === 0 || !canvasHasClipboard(event)) return
			event.preventDefault()
			whenOpen(() => void addFiles(files))
		},
		options,
	)
	return () => listening.abort()
}

/** A text is one too, called as browsers call pictures, unless there is a field that could take it. */
function pastedFiles({ clipboardData }: ClipboardEvent): File[] {
	const files = [...(clipboardData?.files ?? [])]
	const text = clipboardData?.getData('text/plain').trim()
	return files.length > 0 || !text || isInField() ? files : [new File([text], 'text.txt')]
}

/** Also over the buttons of an empty board and the bars of a selected node, which lie where people aim at. */
function bringsFiles({ target, dataTransfer, defaultPrevented }: DragEvent): boolean {
	if (defaultPrevented || !useWorkspace.getState().isOpen || !dataTransfer?.types.includes('Files')) return false
	return target instanceof Element && !target.closest(DIALOG)
}

/** Side by side, around the place that was pointed at; one undo takes all of them back. */
async function addFiles(files: File[], place?: Point): Promise<void> {
	const answers = await keepOpenFor(Promise.allSettled(files.map(takerOf)))
	const refused = files.filter((_, index) => answers[index]!.status === 'rejected')
	const empty = files.filter((file) => file.size === 0 && !refused.includes(file))
	const isBoard = (file: File) => /\.json$/i.test(file.name)
	const complaints = [
		...complainOf('canvas.boardFileDropped', refused.filter(isBoard)),
		...complainOf(
			'canvas.uploadUnsupported',
			refused.filter((file) => !isBoard(file)),
		),
		...complainOf('canvas.uploadEmpty', empty),
	]
	if (complaints.length > 0) showToast(complaints.join(' '), 'error')
	const layerId = layerForNewNodes()
	const added = answers.flatMap((answer, index) => {
		const file = files[index]!
		if (answer.status === 'rejected' || empty.includes(file)) return []
		const node = createNode(answer.value.type, newNodeId(), { x: 0, y: 0 })
		const data = { ...node.data, awaitedFile: file.name }
		return [{ file, taker: answer.value, node: normalizeNode({ ...node, label: file.name, layerId, data }) }]
	})
	if (added.length === 0) return

	const placed = sideBySide(
		added.map(({ node }) => node),
		place,
	)
	const ids = placed.map(({ id }) => id)
	edit({ nodes: [...useCanvas.getState().nodes, ...placed] })
	setSelectedNodeIds(ids)
	uncoverNodes(ids)
	const put: Parameters<typeof fillNode>[2] = ({ id }, filling) =>
		amendNode(id, (node) => ({ ...node, ...filling(node) }))
	await Promise.all(
		added.map(({ node, file, taker }) => fillNode(node.id, (loading) => taker.load(file, loading), put)),
	)
}

const complainOf = (key: TextKey, files: readonly File[]): string[] =>
	files.length > 0 ? [translateStored(key, { name: files.map(({ name }) => name).join(', ') })] : []

/**
 * Each in a square: the file may turn its node on its side. One lies where people drop it; of several nobody knows how much
 * they would cover.
 */
function sideBySide(nodes: CanvasNode[], place?: Point): CanvasNode[] {
	const side = Math.max(...nodes.flatMap(({ width, height }) => [width, height]))
	const columns = Math.ceil(Math.sqrt(nodes.length))
	const size = {
		width: columns * (side + GAP) - GAP,
		height: Math.ceil(nodes.length / columns) * (side + GAP) - GAP,
	}
	const around = place && { x: place.x - size.width / 2, y: place.y - size.height / 2, ...size }
	const free = around && nodes.length > 1 ? moveBelow(around, around, useCanvas.getState().nodes) : around
	const corner = free ?? freeCentre(size)
	return nodes.map((node, index) => ({
		...node,
		x: Math.round(corner.x + (index % columns) * (side + GAP)),
		y: Math.round(corner.y + Math.floor(index / columns) * (side + GAP)),
	}))
}
