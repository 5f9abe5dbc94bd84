/*
 * Shows a given board on the app's own canvas for the bench. Moves, sizes and changes of nodes are
 * written to the store, while deleting, duplicating and edges do nothing. Three functions are put
 * on the global object, where code outside the modules can call them.
 */
import { useEffect, useState } from 'react'
import { setBoard, setCamera, setSelectedNodeIds, setToolMode, updateNode, useCamera, useCanvas } from '../canvas/store'
import { CanvasViewport } from '../canvas/view/CanvasViewport'
import { stopCamera } from '../canvas/view/camera'
import { togglePalette } from '../canvas/workspace/actions/openPanels'
import { followRuns, registerNodes } from '../nodes'
import { CommandPalette } from '../workspace/palette/CommandPalette'
import { AnsweringAgent } from './AnsweringAgent'
import type { SeededBoard } from './seededBoard'

const nothing = () => {}

/**
 * Opens one 3-D model that is in view, and returns whether there was one. The click also moves the view, so that is
 * undone.
 */
function openModel(): boolean {
	// Read before the click, which changes it.
	const view = useCamera.getState()
	for (const { id, type } of useCanvas.getState().nodes) {
		// A model that has no button in the document is passed over, and the next one is tried.
		const poster = type === 'model3d' && document.querySelector<HTMLElement>(`[data-node-id="${id}"] button`)
		if (!poster) continue
		poster.click()
		// Waits until the click has been handled. The camera is stopped before it is set, or a
		// movement under way could carry it off again.
		setTimeout(() => {
			setSelectedNodeIds([])
			stopCamera()
			setCamera(view)
		})
		return true
	}
	return false
}
Object.assign(globalThis, { useSelectTool: () => setToolMode('select'), openModel, togglePalette })

interface OurBoardProps {
	board: SeededBoard
	/** Whether an agent's long answer streams in beside the board. */
	isAnswering: boolean
}

export function OurBoard({ board, isAnswering }: OurBoardProps) {
	// The initializer runs before the children render, so the viewport finds the nodes registered
	// and the board in the store at its first render. An effect would come too late for that.
	useState(() => {
		registerNodes()
		setBoard(board)
		setToolMode('pan')
		setCamera({ x: 0, y: 0, zoom: 1 })
	})
	useEffect(followRuns, [])
	return (
		<>
			<CanvasViewport
				onUpdateNodePosition={(id, x, y) => updateNode(id, { x, y })}
				onNodeDragEnd={nothing}
				onUpdateNodeSize={updateNode}
				onUpdateNode={updateNode}
				onUpdateNodeInPlace={updateNode}
				onDeleteNode={nothing}
				onDuplicateNode={nothing}
				onAddEdge={nothing}
				onUpdateEdge={nothing}
				onQuickAddNode={nothing}
			/>
			<CommandPalette />
			{isAnswering && <AnsweringAgent />}
		</>
	)
}
