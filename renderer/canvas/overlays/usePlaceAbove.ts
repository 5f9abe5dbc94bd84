import { type RefObject, useLayoutEffect } from 'react'
import { boardIndex, liveBox, useCamera, useCanvas, useCanvasBox, useLive } from '../store'

const GAP = 12
const TOP_INSET = 56

/** Keeps an element centred above a node, inside the canvas, without drawing it again as the view moves. */
export function usePlaceAbove(element: RefObject<HTMLElement | null>, nodeId: string): void {
	useLayoutEffect(() => {
		const toolbar = element.current
		if (!toolbar) return
		let { offsetWidth, offsetHeight } = toolbar
		const corner = document.querySelector('[data-canvas-name]')?.getBoundingClientRect()
		const place = () => {
			const box = boardIndex().boxes.get(nodeId)
			if (!box) return
			const { x, y, width } = liveBox(nodeId, box)
			const view = useCamera.getState()
			const centre = (x + width / 2) * view.zoom + view.x
			const bottom = Math.max(y * view.zoom + view.y - GAP, TOP_INSET)
			// The name of the canvas stands in the top left corner.
			const start = corner && bottom - offsetHeight < corner.bottom ? corner.right + GAP : GAP
			const end = useCanvasBox.getState().width - offsetWidth - GAP
			const left = Math.min(Math.max(centre - offsetWidth / 2, start), end)
			toolbar.style.transform = `translate(${left}px, ${bottom}px) translateY(-100%)`
		}
		place()
		const observer = new ResizeObserver(() => {
			;({ offsetWidth, offsetHeight } = toolbar)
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
