import { type RefObject, useLayoutEffect } from 'react'
import { useView } from '../store'
import { centredOnNode, useFollowNode } from './useFollowNode'

const GAP_PX = 12

/**
 * Keeps a bar below a node, or higher if the canvas's toolbar would cover it. The bar's height is stored, because the
 * camera leaves room for the bar when it moves to a node.
 */
export function usePlaceBelow(bar: RefObject<HTMLElement | null>, nodeId: string): void {
	useFollowNode(bar, nodeId, (followed) => {
		const { node, size, canvas } = followed
		const lowest = Math.max(GAP_PX, canvas.freeHeight - GAP_PX - size.height)
		const y = Math.min(node.y + node.height + GAP_PX, lowest)
		return { x: centredOnNode(followed, y < canvas.name.bottom ? canvas.name.right : 0), y }
	})
	useLayoutEffect(() => {
		const element = bar.current
		if (!element) return
		const measure = () => {
			if (element.offsetHeight > 0) useView.setState({ promptBarHeight: element.offsetHeight })
		}
		measure()
		const observer = new ResizeObserver(measure)
		observer.observe(element)
		return () => {
			observer.disconnect()
			useView.setState({ promptBarHeight: undefined })
		}
	}, [bar])
}
