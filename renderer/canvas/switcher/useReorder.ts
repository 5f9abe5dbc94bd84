import { useRef } from 'react'

/** The dragged id takes the place that the other one had. */
export function moveTo(ids: readonly string[], draggedId: string, targetId: string): string[] {
	const place = ids.indexOf(targetId)
	return ids.filter((id) => id !== draggedId).toSpliced(place, 0, draggedId)
}

/** Drag handlers for the rows of one list; none when it has a single row. */
export function useReorder(ids: readonly string[], onReorder: (ids: string[]) => void) {
	const draggedId = useRef<string>(undefined)
	return (id: string) => {
		if (ids.length < 2) return undefined
		return {
			onStart: () => {
				draggedId.current = id
			},
			onDrop: () => {
				const dragged = draggedId.current
				draggedId.current = undefined
				// What is dragged may come from the other list.
				if (dragged && dragged !== id && ids.includes(dragged)) onReorder(moveTo(ids, dragged, id))
			},
		}
	}
}
