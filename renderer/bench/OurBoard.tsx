import { useState } from 'react'
import { LocaleProvider } from '../app/locale'
import { setBoard, setCamera, setToolMode, updateNode } from '../canvas/store'
import { CanvasViewport } from '../canvas/view/CanvasViewport'
import { seededBoard } from './seededBoard'

const nothing = () => {}
Object.assign(globalThis, { useSelectTool: () => setToolMode('select') })

export function OurBoard({ count }: { count: number }) {
	useState(() => {
		setBoard(seededBoard(count))
		setToolMode('pan')
		setCamera({ x: 0, y: 0, zoom: 1 })
	})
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
