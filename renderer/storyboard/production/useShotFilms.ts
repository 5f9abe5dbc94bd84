import { type CanvasNode, FILM_SLOT, frameKey } from '#shared'
import { boundChapter, scenesIn } from '../chapters'
import { useCanvasShotProduction } from './useCanvasShotProduction'

/**
 * The shown films of each script node in the order of the shots, and how many shots have none. A node that is bound to
 * a chapter only has the films of that chapter. If several nodes show the same shot, only the first gets its film.
 */
export function useShotFilms(boards: readonly CanvasNode[]) {
	const { production, ratio, roots } = useCanvasShotProduction()
	const left = new Set(production.decoratedSource)
	const films = new Map<string, string[]>()
	let missing = 0
	for (const board of boards) {
		const chapter = roots[boundChapter(board, roots)]
		const scenes = chapter && scenesIn(chapter)
		const own = [...left].filter(({ scene }) => !scenes || scenes.includes(scene))
		for (const shot of own) left.delete(shot)
		const made = own.flatMap(({ id, frames }) => frames[frameKey(id, FILM_SLOT)] ?? [])
		films.set(board.id, made)
		missing += own.length - made.length
	}
	return { films, missing, ratio }
}
