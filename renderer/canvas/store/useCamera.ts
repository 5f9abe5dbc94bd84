import { create } from 'zustand'
import type { Viewport } from '#shared'
import { applyUpdate, type Update } from './update'

/**
 * Where the view stands. It changes with every frame of a pan: draw from it with `useCamera.subscribe` and a direct
 * style, and select from it in a component only what changes rarely, such as the level of detail.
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
