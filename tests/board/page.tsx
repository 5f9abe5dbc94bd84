/*
 * Mounts the canvas viewport alone on a page and exposes its controls as the global `testPage`,
 * which `testBoard.ts` drives from outside the browser. The canvas reports user actions through
 * `callbacks`. Each of them is logged in `calls`, and some also write to the store. The registered
 * bodies and the overlay give tests nodes with known sizes and behaviour.
 */
import { useRef } from 'react'
import { createRoot } from 'react-dom/client'
import type { CanvasNode } from '#shared'
import '../../renderer/ui/styles.css'
import { usePlaceAbove } from '../../renderer/canvas/overlays/usePlaceAbove'
import { usePlaceBelow } from '../../renderer/canvas/overlays/usePlaceBelow'
import { registerNodeBody, registerNodeOverlay } from '../../renderer/canvas/registry/nodeRegistry'
import * as store from '../../renderer/canvas/store'
import { CanvasViewport } from '../../renderer/canvas/view/CanvasViewport'
import type { CanvasCallbacks } from '../../renderer/canvas/view/callbacks'
import { stopCamera } from '../../renderer/canvas/view/camera'
import { resizeNode } from '../../renderer/canvas/workspace/actions/moveNodes'
import { LocaleProvider } from '../../renderer/core/locale'

localStorage.setItem('vellora:locale', 'en-US')

/** All callbacks that the canvas has called, as `[callback, ...arguments]`. */
const calls: unknown[][] = []
/**
 * Logs first and then applies `change`, so a call stays in the log even if the change throws.
 * Without `change` the callback leaves the store alone.
 */
const heard =
	<Args extends unknown[]>(name: keyof CanvasCallbacks, change?: (...args: Args) => void) =>
	(...args: Args) => {
		calls.push([name, ...args])
		change?.(...args)
	}

const callbacks: CanvasCallbacks = {
	onUpdateNodePosition: heard('onUpdateNodePosition', (id, x, y) => store.updateNode(id, { x, y })),
	onNodeDragEnd: heard('onNodeDragEnd', (id, framePatch) => framePatch && store.updateNode(id, framePatch)),
	onUpdateNodeSize: heard('onUpdateNodeSize', resizeNode),
	onUpdateNode: heard('onUpdateNode', store.updateNode),
	onUpdateNodeInPlace: heard('onUpdateNodeInPlace'),
	onDeleteNode: heard('onDeleteNode'),
	onDuplicateNode: heard('onDuplicateNode'),
	onAddEdge: heard('onAddEdge'),
	onUpdateEdge: heard('onUpdateEdge'),
	onQuickAddNode: heard('onQuickAddNode'),
	onUngroup: heard('onUngroup'),
}

/**
 * Setting up a new scene empties `calls` but not this counter, so tests should compare two
 * readings.
 */
let bodyRenders = 0
registerNodeBody('counted', ({ node }) => {
	bodyRenders++
	return <textarea defaultValue={node.label} />
})
// Throws until `data.text` is truthy, so a test can make the body recover by updating the node.
registerNodeBody('broken', ({ node }: { node: CanvasNode }) => {
	if (!node.data?.text) throw new Error('This body is broken')
	return <p>{String(node.data.text)}</p>
})
// The content is 70 pixels taller than its box, so the list can scroll.
registerNodeBody('list', () => (
	<div style={{ height: 60, overflow: 'auto' }}>
		<div style={{ height: 130 }}>A list</div>
	</div>
))

registerNodeOverlay('barred', ({ node }) => {
	const above = useRef<HTMLDivElement>(null)
	const below = useRef<HTMLDivElement>(null)
	usePlaceAbove(above, node.id)
	usePlaceBelow(below, node.id)
	return (
		<>
			<div ref={above} className="above-node" style={{ width: 300, height: 40 }} />
			<div ref={below} className="below-node">
				<button type="button" className="prompt-bar" style={{ height: 200 }} onClick={() => calls.push(['onBarClick'])}>
					Generate
				</button>
			</div>
		</>
	)
})

const testPage = {
	...store,
	stopCamera,
	calls,
	// A function, because a plain property would keep the count from when the object was made.
	bodyRenders: () => bodyRenders,
}
export type TestPage = typeof testPage
// Functions passed to `page.evaluate` run in the page and can't use the test's imports, so they
// need a global.
Object.assign(globalThis, { testPage })

createRoot(document.getElementById('root')!).render(
	<LocaleProvider>
		<CanvasViewport {...callbacks} />
	</LocaleProvider>,
)
