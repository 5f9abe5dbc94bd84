import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { coverArea } from './coverArea'
import { useDrawnView } from './view/drawnView'

interface RasterProps extends Omit<ComponentProps<'canvas'>, 'ref'> {
	/** Paints in canvas units. Without `paint`, the surface is hidden. */
	paint?(surface: CanvasRenderingContext2D): void
	sharpness: number
}

/** One `<canvas>` over the drawn part of the board. It takes the place of thousands of elements. */
export function Raster({ paint, sharpness, ...rest }: RasterProps) {
	const canvas = useRef<HTMLCanvasElement>(null)
	const { area, zoom } = useDrawnView()

	useLayoutEffect(() => {
		const surface = paint && canvas.current?.getContext('2d')
		if (!surface) return
		coverArea(surface, area, { zoom, sharpness })
		paint(surface)
	}, [area, zoom, sharpness, paint])

	return <canvas {...rest} ref={canvas} className="raster" hidden={!paint} />
}
