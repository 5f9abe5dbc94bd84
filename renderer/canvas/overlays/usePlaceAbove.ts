import { type RefObject, useLayoutEffect } from 'react'
import { boardIndex, liveBox, useCamera, useCanvas, useCanvasBox, useLive } from '../store'

const GAP = 12
const TOP_INSET = 56

/** Keeps an element centred above a node, inside the canvas, without drawing it again as the view moves. */
export function usePlaceAbove(element: RefObject<HTMLElement | null>, nodeId: string): void {
	useLayoutEffect(() => {
		const toolbar = element.current
		if (!toolbar) return
		let toolbarWidth = toolbar.offsetWidth
		const place = () => {
			const box = boardIndex().boxes.get(nodeId)
			if (!box) return
			const { x, y, width } = liveBox(nodeId, box)
			const view = useCamera.getState()
			const centre = (x + width / 2) * view.zoom + view.x
			const end = useCanvasBox.getState().width - toolbarWidth - GAP
			const left = Math.min(Math.max(centre - toolbarWidth / 2, GAP), end)
			const bottom = Math.max(y * view.zoom + view.y - GAP, TOP_INSET)
			toolbar.style.transform = `translate(${left}px, ${bottom}px) translateY(-100%)`
		}
		place()
		const observer = new ResizeObserver(() => {
			toolbarWidth = toolbar.offsetWidth
			place()
		})
		observer.observe(toolbar)
		const stops = [useCamera, useCanvasBox, useLive, useCanvas].map((store) => store.subscribe(place))
		return () => {
			observer.disconnect()
			for (const stop of stops) stop()
		}
	}, [element, nodeId])
}
