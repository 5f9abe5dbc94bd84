import { type RefObject, useLayoutEffect } from 'react'
import type { Point, Rect } from '#shared'
import { drawnArea } from '../pointer/dropTargets'
import { boardIndex, liveBox, nodeElements, useCamera, useCanvas, useCanvasBox, useLive } from '../store'
import { cornerOfCanvasName, followPanel, freeHeight, freeWidth, heightAbovePanel } from './surroundings'

/** The least distance of an element from the sides of the free part of the canvas. */
export const EDGE_PX = 8

export interface FollowedNode {
	/** The node as it is drawn, in pixels from the canvas's corner. */
	node: Rect
	zoom: number
	/** The size of the element that follows the node. */
	size: { width: number; height: number }
	/**
	 * The free part of the canvas, left of the side panel and above the toolbar. `name` is the lower right corner of the
	 * canvas's name, which lies at the upper left.
	 */
	canvas: {
		width: number
		freeHeight: number
		heightAbovePanel: number
		name: ReturnType<typeof cornerOfCanvasName>
	}
}

/**
 * Keeps an element by a node while the view moves, the node is dragged or either changes size, without drawing the
 * element again. `place` returns the element's upper left corner.
 */
export function useFollowNode(
	element: RefObject<HTMLElement | null>,
	nodeId: string,
	place: (followed: FollowedNode) => Point,
): void {
	// biome-ignore lint/correctness/useExhaustiveDependencies: a new function of the same element places it alike
	useLayoutEffect(() => {
		const follower = element.current
		if (!follower) return
		const measure = () => {
			const canvas = {
				width: freeWidth(),
				freeHeight: freeHeight(),
				heightAbovePanel: heightAbovePanel(),
				name: cornerOfCanvasName(),
			}
			// Wide bars use this variable to leave room for the side panel.
			follower.style.setProperty('--free-width', `${canvas.width}px`)
			return { size: { width: follower.offsetWidth, height: follower.offsetHeight }, canvas }
		}
		let measured = measure()
		const follow = () => {
			const box = boardIndex().boxes.get(nodeId)
			const area = box && drawnArea(box)
			follower.style.visibility = area ? '' : 'hidden'
			if (!area) return
			const { x, y, zoom } = useCamera.getState()
			const live = liveBox(nodeId, area)
			const node = { x: live.x * zoom + x, y: live.y * zoom + y, width: live.width * zoom, height: live.height * zoom }
			follower.toggleAttribute('data-node-is-away', !isSeen(node, measured.canvas.width))
			const at = place({ node, zoom, ...measured })
			follower.style.transform = `translate(${Math.round(at.x)}px, ${Math.round(at.y)}px)`
		}
		follow()
		const measureAndFollow = () => {
			measured = measure()
			follow()
		}
		const observer = new ResizeObserver(measureAndFollow)
		observer.observe(follower)
		// The drawn element is observed, because collapsing a container doesn't change its size in the document.
		const drawn = nodeElements.get(nodeId)
		if (drawn) observer.observe(drawn)
		const stops = [
			useCanvasBox.subscribe(measureAndFollow),
			followPanel(measureAndFollow),
			...[useCamera, useLive, useCanvas].map((store) => store.subscribe(follow)),
		]
		return () => {
			observer.disconnect()
			for (const stop of stops) stop()
		}
	}, [element, nodeId])
}

function isSeen({ x, y, width, height }: Rect, freeWidth: number): boolean {
	return x < freeWidth && y < useCanvasBox.getState().height && x + width > 0 && y + height > 0
}

/**
 * The left edge of an element that is centred on its node, but stays in the free part of the canvas if it fits there.
 * `start` is the left edge of that part.
 */
export function centredOnNode({ node, size, canvas }: FollowedNode, start = 0, edgePx = EDGE_PX): number {
	const left = node.x + (node.width - size.width) / 2
	const [first, last] = [start + edgePx, canvas.width - size.width - edgePx]
	return last < first ? (canvas.width - size.width) / 2 : Math.min(Math.max(left, first), last)
}
