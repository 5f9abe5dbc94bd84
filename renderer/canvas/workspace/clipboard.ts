import * as z from 'zod'
import { absoluteRects, type Board, boundsOf, newUuid, portAnchor } from '#shared'
import { holdFiles } from '../../core/heldFiles'
import { parseJson } from '../../core/pageStorage'
import { nodeById, useCanvas } from '../store'
import { deleteSelection } from './actions/changeBoard'
import { addCopies, type Piece, pieceOf } from './actions/duplicateNodes'
import { besideOthers, layerForNewNodes, viewCentre } from './actions/place'
import { completeBoard } from './completeBoard'
import { canvasHasClipboard } from './keyOwner'
import { useWorkspace } from './useWorkspace'
import { whenOpen } from './whenOpen'

const NODES_MIME = 'application/x-vellora-nodes'

const Records = z.array(z.record(z.string(), z.unknown()))
/** Any page may have written it. */
const Copied = z.object({ ids: z.array(z.string()), nodes: Records, edges: Records, cutId: z.string().optional() })

/**
 * What was copied or cut last: maybe no board names its files any more. Once cut nodes are on a board again, pasted or
 * undone, `cutId` goes: from then on they are copied, or two boards would share them.
 */
let taken: (Piece & { cutId?: string }) | undefined
holdFiles(() => taken)

/** Takes selected nodes to another board, or to another place of this one. */
export function followClipboard(signal: AbortSignal): void {
	const copy = (event: ClipboardEvent) => {
		const { selectedNodeIds } = useCanvas.getState()
		if (selectedNodeIds.length === 0 || !useWorkspace.getState().isOpen || !isForCanvas(event)) return
		event.preventDefault()
		const piece = onItsOwn(pieceOf(selectedNodeIds))
		const cutId = event.type === 'cut' ? newUuid() : undefined
		event.clipboardData?.setData(NODES_MIME, JSON.stringify({ ...piece, cutId }))
		if (cutId) deleteSelection()
		taken = { ...piece, cutId }
	}
	const noteReturn = () => {
		if (taken?.cutId && taken.nodes.some(({ id }) => nodeById(id))) taken.cutId = undefined
	}
	const paste = (event: ClipboardEvent) => {
		const { data } = Copied.safeParse(parseJson(event.clipboardData?.getData(NODES_MIME) ?? null))
		if (!data || !isForCanvas(event)) return
		event.preventDefault()
		// Who goes on to another canvas may be quicker than that.
		whenOpen(() => addPiece(data))
	}
	document.addEventListener('copy', copy, { signal })
	document.addEventListener('cut', copy, { signal })
	document.addEventListener('paste', paste, { signal })
	signal.addEventListener('abort', useCanvas.subscribe(noteReturn))
}

const isForCanvas = (event: ClipboardEvent): boolean => !event.defaultPrevented && canvasHasClipboard(event)

/** What lay in a group or frame that stays behind lies on the canvas itself. */
function onItsOwn(piece: Piece): Piece {
	const boxes = absoluteRects(useCanvas.getState().nodes)
	const taken = new Set(piece.nodes.map(({ id }) => id))
	const nodes = piece.nodes.map((node) => {
		if (taken.has(node.parentId ?? '')) return node
		const { x, y } = boxes.get(node.id)!
		return { ...node, parentId: undefined, x, y }
	})
	return { ...piece, nodes }
}

/** In the middle of the view, beside what was pasted there before. */
function addPiece({ ids, cutId, ...piece }: z.output<typeof Copied>): void {
	const isCut = cutId !== undefined && cutId === taken?.cutId
	const { nodes, edges } = completeBoard({ ...piece, layers: [] } as unknown as Board)
	const bounds = boundsOf(nodes.filter(({ parentId }) => !parentId))
	if (!bounds) return
	const [middle, centre] = [portAnchor(bounds), viewCentre()]
	const corner = { x: bounds.x + centre.x - middle.x, y: bounds.y + centre.y - middle.y }
	const free = besideOthers(corner)
	const [dx, dy] = [Math.round(free.x - bounds.x), Math.round(free.y - bounds.y)]
	const layerId = layerForNewNodes()
	addCopies({ ids, isCut, edges, nodes: nodes.map((node) => ({ ...node, layerId })) }, (node) => ({
		...node,
		x: node.x + dx,
		y: node.y + dy,
	}))
}
