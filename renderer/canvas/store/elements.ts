import { useCallback } from 'react'

/** The elements of the drawn nodes and edges, by id. A drag moves these elements directly, without React. */
export const nodeElements = new Map<string, HTMLElement>()
export const edgeElements = new Map<string, SVGGElement>()

/** A `ref` that keeps the element in one of the maps while it is mounted. */
export const useElementOf = <Kind extends Element, Mounted extends Kind>(elements: Map<string, Kind>, id: string) =>
	useCallback(
		(element: Mounted) => {
			elements.set(id, element)
			return () => {
				if (elements.get(id) === element) elements.delete(id)
			}
		},
		[elements, id],
	)
