import { useMemo } from 'react'
import { frameKey } from '#shared'
import { FILM_SLOT } from './finishedMedia'
import { useCanvasShotProduction } from './useCanvasShotProduction'

/** The films in the places of all shots, in the order of the shots, and how many shots have none. */
export function useShotFilms() {
	const { production, ratio } = useCanvasShotProduction()
	const { decoratedSource: shots } = production
	return useMemo(() => {
		const films = shots.flatMap(({ id, frames }) => frames[frameKey(id, FILM_SLOT)] ?? [])
		return { films, missing: shots.length - films.length, ratio }
	}, [shots, ratio])
}
