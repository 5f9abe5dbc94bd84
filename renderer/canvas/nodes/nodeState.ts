import type { CanvasNode } from '#shared'
import { boardIndex, useCanvas, useView } from '../store'

let selection: { ids: readonly string[]; set: ReadonlySet<string> } = { ids: [], set: new Set() }

/** Thousands of nodes ask this after every change of the selection. */
export const useIsSelected = (id: string): boolean =>
	useCanvas(({ selectedNodeIds: ids }) => {
		if (selection.ids !== ids) selection = { ids, set: new Set(ids) }
		return selection.set.has(id)
	})

export const useIsFocused = (id: string): boolean => useView((view) => view.focusedNodeId === id)
export const useIsSearchHit = (id: string): boolean => useView((view) => view.searchHits?.has(id) ?? false)

export const useIsLocked = ({ layerId }: CanvasNode): boolean =>
	useCanvas(({ layers }) => layers.some((layer) => layer.id === layerId && layer.locked))

/** Where a node's element lies: in its container, or on the canvas itself. */
export const usePlace = (id: string): string =>
	useCanvas(({ nodes }) => {
		const { boxes, containerOf } = boardIndex(nodes)
		const box = boxes.get(id)
		const place = containerOf.has(id) ? box?.node : box
		return `translate(${place?.x}px, ${place?.y}px)`
	})
