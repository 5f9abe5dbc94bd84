import { delayOf, FILM_SLOT, frameKey, hasEnded, type ShotRecord, wasCancelled } from '#shared'
import { FRAME_SLOT_COUNT, type Frames } from '../frameSlots'
import type { ShotStatus } from '../shotStatus'
import { openFilms } from './films'
import type { ShotFilm } from './finishedMedia'
import { chosenAt } from './shotMedia'

/** A shot with what has been made for it. */
export interface DecoratedShot extends ShotRecord {
	/** The shot's pictures and its film, by `frameKey`. */
	frames: Frames
	/** The picture that the shot's next film can begin with. */
	opening: string | null
	/** The shown film counts for the chosen aspect ratio, as the function `isFilmed` decides. */
	isFilmed: boolean
	/** The job of the film that is being made, or of the last film if the user still has to see that it failed. */
	film?: ShotFilm
	/** An earlier film that begins with `opening`. A batch of films shows it again instead of ordering another. */
	formerFilm?: string
	/** The picture that the shown film begins with, if known. The shot may have another first frame by now. */
	filmFrame?: string
	/** A picture that the shot's film can begin with is being made. */
	isBeingDrawn: boolean
}

const NO_FRAMES: Frames = {}

/** Groups pictures and films by the id of their shot. Cleared slots are left out. */
export function framesByShot(frames: Frames): Readonly<Record<string, Frames>> {
	const groups: Record<string, Record<string, string>> = {}
	for (const [key, url] of Object.entries(frames)) {
		if (!url) continue
		const shotId = key.slice(0, key.lastIndexOf(':'))
		groups[shotId] ??= {}
		groups[shotId][key] = url
	}
	return groups
}

const stateOf = (film: ShotFilm): ShotStatus =>
	delayOf(film) ? 'delayed' : film.status === 'queued' ? 'queued' : 'rendering'

interface ReviewState {
	reviewStatus?: unknown
	hasVideo: boolean
	hasImage: boolean
}

export function shotReviewStatus({ reviewStatus, hasVideo, hasImage }: ReviewState): ShotStatus {
	if (reviewStatus === 'approved' || reviewStatus === 'changes') return reviewStatus
	return hasVideo ? 'filmed' : hasImage ? 'drawn' : 'pending'
}

export const variantList = (count: number) => ({
	variants: Array.from({ length: Math.max(0, count) }, (_, index) => `${index + 1}`),
	active: count > 0 ? '1' : '',
})

const decorated = new WeakMap<ShotRecord, DecoratedShot>()

interface Made {
	/** The pictures and the film of each shot, by the shot's id. */
	frames: Readonly<Record<string, Frames>>
	films: readonly ShotFilm[]
	filmed: ReadonlySet<string>
	openings: ReadonlyMap<string, string | null>
	formerFilms: ReadonlyMap<string, string | undefined>
	filmFrames: ReadonlyMap<string, string | undefined>
	drawn: ReadonlySet<string>
}

/**
 * Adds to each shot what was made for it. An unchanged shot stays the same object, so its card doesn't render again.
 */
export function decorateShots(
	shots: readonly ShotRecord[],
	{ frames, films, filmed, openings, formerFilms, filmFrames, drawn }: Made,
): DecoratedShot[] {
	const open = openFilms(films)
	return shots.map((shot) => {
		const own = frames[shot.id] ?? NO_FRAMES
		const filmKey = frameKey(shot.id, FILM_SLOT)
		const last = open.get(shot.id)
		// An old failure isn't shown if the user has chosen another film since.
		const isOver = last?.status === 'failed' && own[filmKey] && (last.finishedAt ?? 0) < chosenAt(filmKey)
		const film = isOver || (last && wasCancelled(last)) ? undefined : last
		const before = decorated.get(shot)
		const changing = {
			frames: own,
			isFilmed: filmed.has(shot.id),
			film,
			opening: openings.get(shot.id) ?? null,
			formerFilm: formerFilms.get(shot.id),
			filmFrame: filmFrames.get(shot.id),
			isBeingDrawn: drawn.has(shot.id),
		}
		const names = Object.keys(changing) as (keyof typeof changing)[]
		if (before && names.every((name) => before[name] === changing[name])) return before
		const images = Object.keys(own).filter((key) => isImageKey(key)).length
		const made = shotReviewStatus({
			reviewStatus: shot.parsed.extras?.reviewStatus,
			hasVideo: own[filmKey] !== undefined,
			hasImage: images > 0,
		})
		const status = film && !hasEnded(film) ? stateOf(film) : made
		const row = { ...shot, status, ...variantList(images), ...changing }
		decorated.set(shot, row)
		return row
	})
}

function isImageKey(key: string): boolean {
	const slot = Number(key.slice(key.lastIndexOf(':') + 1))
	return slot >= 0 && slot < FRAME_SLOT_COUNT
}
