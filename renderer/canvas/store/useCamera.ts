import { create } from 'zustand'
import { clampZoom, type Point, type Viewport } from '#shared'
import { applyUpdate, type Update } from './update'
import { useCanvasBox } from './useView'

/**
 * The position and zoom of the view. They may change with every frame. To draw from them, use `useCamera.subscribe` and
 * set the style directly. In a component, only select what changes rarely, such as the level of detail.
 */
export const useCamera = create<Viewport>()(() => ({
	x: Math.round(globalThis.innerWidth / 2) || 0,
	y: Math.round(globalThis.innerHeight / 2) || 0,
	zoom: 1,
}))

export function setCamera(view: Update<Viewport>): void {
	const before = useCamera.getState()
	const { x, y, zoom } = applyUpdate(view, before)
	if (x !== before.x || y !== before.y || zoom !== before.zoom) useCamera.setState({ x, y, zoom })
}

/**
 * The view at another zoom, with the canvas point under `anchor` held in place. The zoom is rounded before the offset is
 * worked out: far from the origin a rounding error of 0.005 would throw the view by dozens of pixels.
 */
export function zoomAbout(view: Viewport, zoom: number, anchor: Point): Viewport {
	const rounded = Math.round(clampZoom(zoom) * 100) / 100
	const ratio = rounded / view.zoom
	return { x: anchor.x - (anchor.x - view.x) * ratio, y: anchor.y - (anchor.y - view.y) * ratio, zoom: rounded }
}

/** Zooms with the middle of the canvas held in place. */
export function zoomTo(zoom: number): void {
	const { width, height } = useCanvasBox.getState()
	setCamera((view) => zoomAbout(view, zoom, { x: width / 2, y: height / 2 }))
}
