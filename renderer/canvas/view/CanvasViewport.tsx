/*
 * Puts the canvas together and connects it to input. React handlers on the surface take the
 * gestures, while an effect adds the native listeners that need the element itself. The callbacks
 * pass through one stable object, which both the handlers and the node views get, so a new set of
 * props disturbs neither. Banners, overlays and menus are siblings of the surface, so events in
 * them don't bubble to its handlers.
 */
import { useEffect, useMemo, useRef } from 'react'
import '../canvas.css'
import { NodeOverlay } from '../overlays/NodeOverlay'
import { joinDoubleClicks } from '../pointer/passOn'
import { surfaceHandlers } from '../pointer/surfaceHandlers'
import { useCanvas, useView } from '../store'
import { Background } from './Background'
import { Banners } from './Banners'
import { CallbacksProvider, useLatestCallbacks } from './CallbacksContext'
import type { CanvasCallbacks } from './callbacks'
import { followSelection } from './camera'
import { holdKeyboard } from './holdKeyboard'
import { NodeSearch } from './NodeSearch'
import { QuickAdd } from './QuickAdd'
import { showFocused } from './showFocused'
import { followTouches } from './touch'
import { trackCanvasBox } from './trackCanvasBox'
import { World } from './World'
import { zoomWithWheel } from './wheelZoom'

/**
 * The canvas on the screen. It draws the document of `useCanvas` as seen by the camera of `useCamera`. Gestures, such
 * as dragging a node, change the document through the callbacks.
 */
export function CanvasViewport(props: CanvasCallbacks) {
	const callbacks = useLatestCallbacks(props)
	// `callbacks` keeps its identity, so the handlers are made once and still reach the newest
	// props.
	const handlers = useMemo(() => surfaceHandlers(callbacks), [callbacks])
	const surface = useRef<HTMLDivElement>(null)
	const toolMode = useCanvas((canvas) => canvas.toolMode)
	const cursor = useView(cursorOf)
	// Passed on as `isPicking || undefined`, because React would write a false value into a data
	// attribute as the text "false", which a selector for the bare attribute would match.
	const isPicking = useView((view) => view.refTargetId !== undefined)

	useEffect(followSelection, [])
	useEffect(holdKeyboard, [])
	useEffect(() => {
		const element = surface.current
		if (!element) return
		// One signal is shared by all listeners below, so a single abort on unmounting ends them
		// together. A listener added here without the signal would outlive the canvas.
		const listening = new AbortController()
		const { signal } = listening
		// React's own wheel listeners can't keep the page from zooming.
		element.addEventListener('wheel', zoomWithWheel, { passive: false, signal })
		// `focusin` bubbles, unlike `focus`, so one listener on the surface hears of every element
		// focused inside it.
		element.addEventListener('focusin', showFocused, { signal })
		followTouches(element, signal)
		trackCanvasBox(element, signal)
		joinDoubleClicks(signal)
		return () => listening.abort()
	}, [])

	return (
		<CallbacksProvider value={callbacks}>
			<div className="canvas" data-vellora-canvas-container data-canvas-bg="true">
				<div
					ref={surface}
					{...handlers}
					className="canvas-surface"
					data-tool={toolMode}
					data-cursor={cursor}
					data-picking={isPicking || undefined}
				>
					<Background />
					<World />
				</div>
			</div>
			<div className="canvas-overlays">
				<Banners />
				<NodeOverlay />
			</div>
			<QuickAdd />
			<NodeSearch />
		</CallbacksProvider>
	)
}

/**
 * Panning wins over a mere press. With neither, the result is undefined and the attribute is left
 * out.
 */
const cursorOf = (view: ReturnType<typeof useView.getState>): string | undefined =>
	view.isPanning ? 'grabbing' : view.isPressed ? 'grab' : undefined
