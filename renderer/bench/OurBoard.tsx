import { useEffect, useState } from 'react'
import { LocaleProvider } from '../app/locale'
import { setBoard, setCamera, setToolMode, updateNode } from '../canvas/store'
import { CanvasViewport } from '../canvas/view/CanvasViewport'
import { followRuns, registerNodes } from '../nodes'
import type { SeededBoard } from './seededBoard'
import { standInBridge } from './standInBridge'

const nothing = () => {}
Object.assign(globalThis, { useSelectTool: () => setToolMode('select') })

export function OurBoard({ board }: { board: SeededBoard }) {
	useState(() => {
		globalThis.pageBridge = standInBridge()
		registerNodes()
		setBoard(board)
		setToolMode('pan')
		setCamera({ x: 0, y: 0, zoom: 1 })
	})
	useEffect(followRuns, [])
	return (
		<LocaleProvider>
			<CanvasViewport
				onUpdateNodePosition={(id, x, y) => updateNode(id, { x, y })}
				onNodeDragEnd={nothing}
				onUpdateNodeSize={updateNode}
				onUpdateNode={updateNode}
				onDeleteNode={nothing}
				onDuplicateNode={nothing}
				onAddEdge={nothing}
				onUpdateEdge={nothing}
				onQuickAddNode={nothing}
			/>
		</LocaleProvider>
	)
}
