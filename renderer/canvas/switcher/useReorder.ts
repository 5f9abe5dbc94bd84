import { type KeyboardEvent, type PointerEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { distance, followPointer } from '../pointer/followPointer'
import { elementUnderEdges } from '../pointer/hitBoard'

const DRAG_THRESHOLD_PX = 4
const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }

/** The dragged id takes the place that the other one has. */
const moveTo = (ids: readonly string[], draggedId: string, targetId: string): string[] =>
	ids.filter((id) => id !== draggedId).toSpliced(ids.indexOf(targetId), 0, draggedId)

/**
 * Lets the rows of a list be dragged into another order, which the list shows at once. Alt with an arrow key moves a
 * row by one. The browser's own drag and drop isn't used, because it loses rows that are dropped after a quick drag.
 */
export function useReorder<Item extends { id: string }>(
	items: readonly Item[],
	onReorder: (ids: string[], draggedId: string) => Promise<unknown>,
) {
	const [drag, setDrag] = useState<{ id: string; ids: readonly string[] }>()

	const start = (id: string, down: PointerEvent) => {
		if (down.button !== 0) return
		const before = items.map((item) => item.id)
		let ids: string[] | undefined
		followPointer({
			onMove(at) {
				if (!ids && distance(down, at) < DRAG_THRESHOLD_PX) return
				ids ??= before
				const row = elementUnderEdges(at)?.closest<HTMLElement>('[data-entry-id]')
				const overId = row?.dataset.entryId ?? id
				if (overId !== id && ids.includes(overId)) ids = moveTo(ids, id, overId)
				const order = ids
				// Drawn at once, because the next move looks for the row that is then below the pointer.
				flushSync(() => setDrag({ id, ids: order }))
			},
			async onEnd(at) {
				try {
					if (at && ids?.some((moved, place) => moved !== before[place])) await onReorder(ids, id)
				} finally {
					setDrag(undefined)
				}
			},
		})
	}
	const moveByKey = (id: string, event: KeyboardEvent) => {
		const step = event.altKey && STEPS[event.key]
		const ids = items.map((item) => item.id)
		const next = step && ids[ids.indexOf(id) + step]
		if (!next) return
		event.preventDefault()
		void onReorder(moveTo(ids, id, next), id)
	}
	return {
		items: drag ? items.toSorted((a, b) => drag.ids.indexOf(a.id) - drag.ids.indexOf(b.id)) : items,
		/** The props of each row. A row that is the only one can't be dragged. */
		rowProps: (id: string) => ({
			id,
			isDragged: drag?.id === id,
			onDragStart: items.length > 1 ? (down: PointerEvent) => start(id, down) : undefined,
			onKeyDown: (event: KeyboardEvent) => moveByKey(id, event),
		}),
	}
}
