import { useShallow } from 'zustand/react/shallow'
import type { CanvasNode, Layer } from '#shared'
import { boardIndex, useCanvas, useView } from '../store'

/** What a node's element shows of the state around it. */
export interface NodeView {
	node: CanvasNode
	/** Where the element lies: in its container, or on the canvas itself. */
	x: number
	y: number
	isSelected: boolean
	isLocked: boolean
	isFocused: boolean
	isSearchHit: boolean
}

/** Two subscriptions a node, not one for each mark: boards hold thousands. */
export function useNodeView(id: string): NodeView | undefined {
	const { node, ...ofCanvas } = useCanvas(
		useShallow(({ nodes, layers, selectedNodeIds }) => {
			const { boxes, containerOf } = boardIndex(nodes)
			const box = boxes.get(id)
			const place = containerOf.has(id) ? box?.node : box
			return {
				node: box?.node,
				x: place?.x ?? 0,
				y: place?.y ?? 0,
				isSelected: selectedSet(selectedNodeIds).has(id),
				isLocked: lockedLayers(layers).has(box?.node.layerId ?? ''),
			}
		}),
	)
	const ofView = useView(
		useShallow(({ focusedNodeId, searchHits }) => ({
			isFocused: focusedNodeId === id,
			isSearchHit: searchHits?.has(id) ?? false,
		})),
	)
	return node && { node, ...ofCanvas, ...ofView }
}

/** The last answer, kept: every node asks the same question after a change. */
function remember<Input extends object, Result>(work: (input: Input) => Result): (input: Input) => Result {
	let last: { input: Input; result: Result } | undefined
	return (input) => {
		if (last?.input !== input) last = { input, result: work(input) }
		return last.result
	}
}

const selectedSet = remember((ids: string[]) => new Set(ids))
const lockedLayers = remember((layers: Layer[]) => new Set(layers.filter((layer) => layer.locked).map(({ id }) => id)))
