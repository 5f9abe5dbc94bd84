import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import type { Rect } from '#shared'
import { coverArea } from './coverArea'
import { useDrawnView } from './view/drawnView'

interface Painting {
	/** The box around the painted nodes, in canvas units. */
	bounds: Rect
	/** How far the painting reaches beyond `bounds`. */
	overhang: number
	/** Paints in canvas units. */
	paint(surface: CanvasRenderingContext2D): void
}

interface RasterProps extends Omit<ComponentProps<'canvas'>, 'ref'> {
	/** Without a painting, the surface is hidden. */
	painting: Painting | undefined
	sharpness: number
}

/** One `<canvas>` over the drawn part of the board. It takes the place of thousands of elements. */
export function Raster({ painting, sharpness, ...rest }: RasterProps) {
	const canvas = useRef<HTMLCanvasElement>(null)
	const { area, zoom } = useDrawnView()

	useLayoutEffect(() => {
		const surface = painting && canvas.current?.getContext('2d')
		if (!surface) return
		const pixel = 1 / (zoom * devicePixelRatio * sharpness)
		coverArea(surface, neededPart(area, painting, pixel), { zoom, sharpness })
		painting.paint(surface)
	}, [area, zoom, sharpness, painting])

	return <canvas {...rest} ref={canvas} className="raster" hidden={!painting} />
}

/**
 * The part of an area that a painting needs. It begins a whole number of pixels from the area's corner, because a surface
 * looks blurred if its pixels lie between those of the screen.
 */
function neededPart(area: Rect, { bounds, overhang }: Painting, pixel: number): Rect {
	const x = area.x + wholePixels(bounds.x - overhang - area.x, pixel)
	const y = area.y + wholePixels(bounds.y - overhang - area.y, pixel)
	const right = Math.min(area.x + area.width, bounds.x + bounds.width + overhang)
	const bottom = Math.min(area.y + area.height, bounds.y + bounds.height + overhang)
	return { x, y, width: Math.max(pixel, right - x), height: Math.max(pixel, bottom - y) }
}

const wholePixels = (distance: number, pixel: number): number => Math.max(0, Math.floor(distance / pixel)) * pixel
