import { frameKey, type JobRecord, reasonText } from '#shared'
import type { ipcClient } from '../../core/ipcClient'
import { FRAME_SLOT_COUNT, type Frames } from '../frameSlots'
import { joined, type MediaChanges, type ShotMedia } from './shotMedia'

export const FILM_SLOT = -1

type AnswerOf<Procedure extends { invoke(input: never): Promise<unknown[]> }> = Awaited<
	ReturnType<Procedure['invoke']>
>[number]
export type ShotFilm = AnswerOf<typeof ipcClient.jobs.listShotFilms>
type ShotPicture = AnswerOf<typeof ipcClient.jobs.listShotImages>

/** What finished films change, newest first: each joins its shot once, and the newest one takes the place. */
export function filmChanges(
	films: readonly ShotFilm[],
	shotIds: ReadonlySet<string>,
	{ frames, variants }: ShotMedia,
): MediaChanges {
	const changes = { frames: {} as Record<string, string>, variants: {} as Record<string, string[]> }
	const byShot = new Map<string, string[]>()
	for (const { shotId, assetUrl } of films) {
		if (assetUrl && shotIds.has(shotId)) byShot.set(shotId, [...(byShot.get(shotId) ?? []), assetUrl])
	}
	for (const [shotId, urls] of byShot) {
		const key = frameKey(shotId, FILM_SLOT)
		const fresh = urls.filter((url) => url !== frames[key] && !variants[key]?.includes(url))
		if (fresh.length === 0) continue
		changes.variants[key] = joined({ frames, variants }, key, fresh.toReversed())
		// One that was asked for earlier may be done later.
		if (fresh[0] === urls[0] || !frames[key]) changes.frames[key] = fresh[0]!
	}
	return changes
}

/** Why shots have no first frame, by shot. One that was taken away isn't missed. */
export function refusedFrames(failed: readonly JobRecord[], frames: Frames): ReadonlyMap<string, string> {
	const refused = new Map<string, string>()
	// The newest one last: it stays.
	for (const { input, error } of failed.toReversed()) {
		const [shotId, slot] = [String(input.shotId), Number(input.imgIdx ?? 0)]
		const isWanted = error && !error.includes(reasonText('cancelled'))
		if (slot === 0 && isWanted && frames[frameKey(shotId, 0)] === undefined) refused.set(shotId, error)
	}
	return refused
}

/** What finished pictures change, newest first. They fill places that were never set: a removed picture stays away. */
export function pictureChanges(
	pictures: readonly ShotPicture[],
	shotIds: ReadonlySet<string>,
	media: ShotMedia,
): MediaChanges {
	const frames: Record<string, string> = {}
	for (const { shotId, imgIdx, assetUrl } of pictures) {
		if (!shotIds.has(shotId) || imgIdx === null || imgIdx < 0 || imgIdx >= FRAME_SLOT_COUNT) continue
		const key = frameKey(shotId, imgIdx)
		if (media.frames[key] === undefined) frames[key] ??= assetUrl
	}
	const variants = Object.fromEntries(Object.entries(frames).map(([key, url]) => [key, joined(media, key, [url])]))
	return { frames, variants }
}
