import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { coverArea } from './coverArea'
import { useDrawnView } from './view/drawnView'

interface RasterProps extends Omit<ComponentProps<'canvas'>, 'ref'> {
	/** In canvas units. Without it there is nothing to see. */
	paint?(surface: CanvasRenderingContext2D): void
	sharpness: number
}

/** A picture of the drawn part of the board, in place of an element for each of thousands of things. */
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
