import { useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef } from 'react'
import type { ShotRecord } from '#shared'
import { followJobList } from '../../core/jobEvents'
import { type PlacedPicture, placedQuery } from '../placedPictures'
import { announceJobs } from './announceJobs'
import { filmsQuery } from './films'
import { picturesQuery, type ShotFilm, takeFilms, takePictures } from './finishedMedia'
import { landPictures } from './landPictures'

const FILMS_EVERY_MS = 8000
const PICTURES_EVERY_MS = 6000

const NO_FILMS: ShotFilm[] = []
const NO_PICTURES: PlacedPicture[] = []

interface Place {
	projectId: string
	shots: ReadonlyMap<string, ShotRecord>
	/** The pictures and films that the shots already have were read. */
	isRead: boolean
}

/** Reads the ordered pictures and films every few seconds and places finished ones. Returns both, newest first. */
export function useFinishedMedia(
	projectId: string,
	source: readonly ShotRecord[],
	{ hasProject: enabled, isRead }: { hasProject: boolean; isRead: boolean },
): { films: readonly ShotFilm[]; pictures: readonly PlacedPicture[] } {
	// Read anew at once, because much may have been made since the storyboard was last on screen.
	const reading = { enabled, staleTime: 0 }
	const films = useQuery({ ...filmsQuery(projectId), ...reading, refetchInterval: FILMS_EVERY_MS })
	const pictures = useQuery({ ...placedQuery(projectId), ...reading, refetchInterval: PICTURES_EVERY_MS })
	/** The pictures made for shots. `takePictures` places those that plugins or earlier releases have ordered. */
	const others = useQuery({ ...picturesQuery(projectId), ...reading, refetchInterval: PICTURES_EVERY_MS })
	const shots = useMemo(() => new Map(source.map((shot) => [shot.id, shot])), [source])
	useEffect(() => {
		if (!enabled) return
		const read = () => void Promise.all([films.refetch(), pictures.refetch(), others.refetch()])
		return followJobList(({ shotId, entityId }) => (shotId ?? entityId) !== undefined, read)
	}, [enabled, films.refetch, pictures.refetch, others.refetch])
	const latest = useRef(shots)
	latest.current = shots
	// The code that the user sees. It differs from the id once a shot has moved.
	const codeOf = (shotId: string) => latest.current.get(shotId)?.code
	// biome-ignore lint/correctness/useExhaustiveDependencies: it looks them up when there is news
	useEffect(() => (enabled ? announceJobs(projectId, codeOf) : undefined), [enabled, projectId])
	const place = { projectId, shots, isRead }
	usePlacing(films, takeFilms, place)
	usePlacing(others, takePictures, place)
	usePlacing(pictures, landPictures, place)
	return { films: films.data ?? NO_FILMS, pictures: pictures.data ?? NO_PICTURES }
}

/** Calls `put` with each answer, even if it is the same as before, because what couldn't be stored is tried again. */
function usePlacing<Made>(
	{ data, dataUpdatedAt }: { data?: Made; dataUpdatedAt: number },
	put: (made: Made, shots: Place['shots'], projectId: string) => Promise<unknown>,
	{ projectId, shots, isRead }: Place,
): void {
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		if (isRead && data) void put(data, shots, projectId)
	}, [projectId, isRead, dataUpdatedAt, shots])
}
