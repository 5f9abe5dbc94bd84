import { type MouseEvent, useDeferredValue, useEffect, useMemo, useRef } from 'react'
import { useLocale } from '../../core/locale'
import { readCssVar, useLook } from '../look'
import { boardIndex, setCamera, useCamera, useCanvas, useCanvasBox } from '../store'
import { stopCamera } from '../view/camera'
import { centreOn, MINIMAP_SIZE, minimapScale, viewOf } from './minimapGeometry'
import { paintMinimap } from './paintMinimap'

interface MinimapProps {
	/** The agent's panel is open and takes the minimap's usual corner. */
	isMovedUp: boolean
}

/**
 * A small map of the whole board. If the view moves, its nodes aren't painted again. Only the frame that marks the view
 * is moved.
 */
export function Minimap({ isMovedUp }: MinimapProps) {
	const { t } = useLocale()
	const surface = useRef<HTMLCanvasElement>(null)
	const frame = useRef<HTMLDivElement>(null)
	// Deferred, so that typing into a node doesn't wait for the minimap.
	const nodes = useDeferredValue(useCanvas((canvas) => canvas.nodes))
	const look = useLook()
	const { boxes } = boardIndex(nodes)
	const scale = useMemo(() => minimapScale(boxes.values()), [boxes])

	// biome-ignore lint/correctness/useExhaustiveDependencies: another look has other colours
	useEffect(() => {
		const context = surface.current?.getContext('2d')
		const outline = readCssVar('--muted-foreground', '#18181b')
		if (context) paintMinimap(context, boxes.values(), scale, { card: readCssVar('--card', '#090d16'), outline })
	}, [boxes, scale, look])

	useEffect(() => {
		const place = () => {
			if (!frame.current) return
			const { x, y, width, height } = scale
				? viewOf(useCamera.getState(), useCanvasBox.getState(), scale)
				: { x: 0, y: 0, width: 0, height: 0 }
			frame.current.style.transform = `translate(${x}px, ${y}px)`
			frame.current.style.width = `${width}px`
			frame.current.style.height = `${height}px`
		}
		place()
		const stops = [useCamera.subscribe(place), useCanvasBox.subscribe(place)]
		return () => {
			for (const stop of stops) stop()
		}
	}, [scale])

	const jump = (event: MouseEvent) => {
		if (!scale) return
		const { left, top } = event.currentTarget.getBoundingClientRect()
		const click = { x: event.clientX - left, y: event.clientY - top }
		stopCamera()
		setCamera((view) => centreOn(click, view, useCanvasBox.getState(), scale))
	}
	return (
		<div className="minimap surface-floating" data-moved-up={isMovedUp || undefined}>
			<button type="button" title={t('minimap.clickToPan')} onClick={jump} style={MINIMAP_SIZE}>
				<canvas ref={surface} />
				<div ref={frame} className="minimap-view" hidden={!scale} />
				<span className="minimap-caption">{t('minimap.radarView')}</span>
			</button>
		</div>
	)
}
