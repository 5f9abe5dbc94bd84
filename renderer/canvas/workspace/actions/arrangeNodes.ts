import type { CanvasNode, Rect } from '#shared'
import { translateStored } from '../../../core/locale'
import { arrangeBoard } from '../../layout/arrangeBoard'
import { setNodes, useCanvas } from '../../store'
import { showToast } from '../feedback'
import { edit } from '../steps'
import { fitView } from './moveView'

const ANIMATION_MS = 320

let finishRunning: (() => void) | undefined
/** Ends a running animation at once, with all nodes at their new places, and records the undo step. */
export const finishArranging = (): void => finishRunning?.()

/** Arranges the selected nodes, or all nodes of the board if fewer than two are selected. */
export function arrangeNodes(): void {
	const { selectedNodeIds } = useCanvas.getState()
	arrange(selectedNodeIds.length > 1 ? selectedNodeIds : undefined)
}

/** Arranges the nodes in the selected groups and frames. */
export function arrangeInsideSelected(): void {
	const { nodes, selectedNodeIds } = useCanvas.getState()
	arrange(nodes.flatMap((node) => (selectedNodeIds.includes(node.parentId ?? '') ? node.id : [])))
}

function arrange(onlyIds?: readonly string[]): void {
	finishArranging()
	const { nodes, edges, layers } = useCanvas.getState()
	const arranged = onlyIds?.length === 0 ? undefined : arrangeBoard(nodes, edges, 'tree', { onlyIds, layers })
	const count = nodes.filter(
		({ x, y }, index) => arranged && (arranged[index]!.x !== x || arranged[index]!.y !== y),
	).length
	if (!arranged || count === 0) {
		if (nodes.length === 0) showToast(translateStored('canvas.toast.noNodes'), 'warning')
		else showToast(translateStored(arranged ? 'canvas.toast.layoutOptimal' : 'canvas.toast.noLayout'))
		return
	}
	animate(nodes, arranged, () => {
		if (!onlyIds) fitView()
		showToast(translateStored(onlyIds ? 'canvas.toast.layoutScoped' : 'canvas.toast.layoutAll', { count }), 'success')
	})
}

function animate(before: CanvasNode[], after: CanvasNode[], onEnd: () => void): void {
	const changes = after.flatMap((end, index) => (end === before[index] ? [] : [{ start: before[index]!, end }]))
	const boxesAt = (part: number) => new Map(changes.map(({ start, end }) => [end.id, between(start, end, part)]))
	// Other changes may arrive meanwhile, so each frame starts from the nodes as they are.
	const placed = (part: number) => {
		const boxes = boxesAt(part)
		return useCanvas.getState().nodes.map((node) => (boxes.has(node.id) ? { ...node, ...boxes.get(node.id) } : node))
	}
	const began = performance.now()
	const duration = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : ANIMATION_MS
	let frame = 0
	finishRunning = () => {
		cancelAnimationFrame(frame)
		finishRunning = undefined
		edit({ nodes: placed(1) })
		onEnd()
	}
	const step = () => {
		const t = (performance.now() - began) / duration
		if (!(t < 1)) return finishArranging()
		setNodes(placed(1 - (1 - t) ** 3))
		frame = requestAnimationFrame(step)
	}
	frame = requestAnimationFrame(step)
}

const between = (start: Rect, end: Rect, part: number): Rect => ({
	x: start.x + (end.x - start.x) * part,
	y: start.y + (end.y - start.y) * part,
	width: start.width + (end.width - start.width) * part,
	height: start.height + (end.height - start.height) * part,
})
