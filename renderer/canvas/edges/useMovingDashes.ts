import { type RefObject, useEffect } from 'react'
import { isViewMoving } from '../view/drawnView'

const TICK_MS = 100
const STEP = 1.2
const DASH_AND_GAP = 12

/**
 * Lets the dashes of animated edges flow. Ten steps a second are enough to tell the direction: a style sheet's animation
 * would paint the board sixty times a second for as long as it is open.
 */
export function useMovingDashes(layer: RefObject<SVGSVGElement | null>, isNeeded: boolean): void {
	useEffect(() => {
		if (!isNeeded || matchMedia('(prefers-reduced-motion: reduce)').matches) return
		let offset = 0
		const timer = setInterval(() => {
			if (document.hidden || isViewMoving()) return
			offset = (offset - STEP) % DASH_AND_GAP
			// The edges inherit this property from the layer.
			layer.current?.style.setProperty('stroke-dashoffset', String(offset))
		}, TICK_MS)
		return () => clearInterval(timer)
	}, [layer, isNeeded])
}
