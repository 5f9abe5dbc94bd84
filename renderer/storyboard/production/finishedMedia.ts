import { briefsOf, FILM_SLOT, frameKey, hasBrief, type ShotMedia, type ShotRecord } from '#shared'
import type { ipcClient } from '../../core/ipcClient'
import { FRAME_SLOT_COUNT } from '../frameSlots'
import { queryCatalog } from '../queryCatalog'
import { readFilmRatio, shapeOf } from '../ratio'
import { briefOf, ratioIn } from './briefs'
import { changeMedia, joined, type MediaChanges } from './shotMedia'

type AnswerOf<Procedure extends { invoke(input: never): Promise<unknown[]> }> = Awaited<
	ReturnType<Procedure['invoke']>
>[number]
export type ShotFilm = AnswerOf<typeof ipcClient.jobs.listShotFilms>
type ShotPicture = AnswerOf<typeof ipcClient.jobs.listShotImages>

/**
 * How finished films change the shots. Films that a shot doesn't have yet become its candidates, and the newest of them
 * may replace the shown one. `films` has the newest first.
 */
export function filmChanges(
	films: readonly ShotFilm[],
	shots: Pick<ReadonlyMap<string, unknown>, 'has'>,
	{ frames, variants, briefs }: ShotMedia,
): MediaChanges {
	const changes = {
		frames: {} as Record<string, string>,
		variants: {} as Record<string, string[]>,
		briefs: {} as Record<string, string[]>,
	}
	const byShot = new Map<string, string[]>()
	const firstOnes = new Set<string>()
	for (const { shotId, assetUrl, frame, isFirstFilm } of films) {
		if (!assetUrl || !shots.has(shotId)) continue
		if (isFirstFilm) firstOnes.add(assetUrl)
		byShot.set(shotId, [...(byShot.get(shotId) ?? []), assetUrl])
		if (frame === undefined) continue
		const begun = changes.briefs[frame] ?? briefs[frame] ?? []
		if (!begun.includes(assetUrl)) changes.briefs[frame] = [...begun, assetUrl]
	}
	for (const [shotId, urls] of byShot) {
		const key = frameKey(shotId, FILM_SLOT)
		const fresh = urls.filter((url) => url !== frames[key] && !variants[key]?.includes(url))
		if (fresh.length === 0) continue
		changes.variants[key] = joined({ frames, variants }, key, fresh.toReversed())
		// `fresh[0]` replaces the shown film only if no film that was ordered later is there already. If the shot had no
		// film when `fresh[0]` was ordered, the user has chosen the shown film since, so that film stays.
		const isNewest = fresh[0] === urls[0] && !firstOnes.has(fresh[0]!)
		if (isNewest || !frames[key]) changes.frames[key] = fresh[0]!
	}
	return changes
}

/** Puts finished films in their places. */
export const takeFilms = (
	films: readonly ShotFilm[],
	shots: ReadonlyMap<string, ShotRecord>,
	projectId: string,
): Promise<boolean> => changeMedia((media) => filmChanges(films, shots, media), projectId)

/**
 * Whether a shot's film counts for this aspect ratio. A film whose own ratio isn't named by a brief, such as an upload,
 * counts for every ratio.
 */
export function isFilmed(shotId: string, { frames, briefs }: Omit<ShotMedia, 'variants'>, filmRatio: string): boolean {
	const film = frames[frameKey(shotId, FILM_SLOT)]
	if (!film) return false
	const made = briefsOf(film, briefs).flatMap((frame) => briefsOf(frame, briefs))
	return made.length === 0 || made.some((brief) => ratioIn(brief) === filmRatio)
}

/**
 * An earlier film that begins with `opening`, if the shown film begins with another picture. If the shown film begins
 * with `opening` too, the answer is `undefined`, because the user wants another take.
 */
export function fittingFilm(
	shotId: string,
	opening: string | undefined,
	{ frames, variants, briefs }: ShotMedia,
): string | undefined {
	const place = frameKey(shotId, FILM_SLOT)
	const [shown, fitting] = [frames[place], (opening && briefs[opening]) || []]
	if (!shown || !hasBrief(shown, briefs) || fitting.includes(shown)) return undefined
	return fitting.find((url) => variants[place]?.includes(url))
}

export const picturesQuery = (projectId: string) => queryCatalog.job.listShotImages.queryOptions({ projectId })

/**
 * Puts finished pictures into the slots of their shots, but only into slots that were never set. Also stores the brief
 * of each picture, so that the storyboard can tell later whether the picture is outdated. This is for pictures that
 * plugins or earlier releases have ordered. `landPictures` places those that the storyboard has ordered.
 */
export async function takePictures(
	pictures: readonly ShotPicture[],
	shots: ReadonlyMap<string, ShotRecord>,
	projectId: string,
): Promise<void> {
	const filmRatio = await readFilmRatio(projectId)
	const others = pictures.filter(({ isPlaced }) => !isPlaced)
	await changeMedia((media) => pictureChanges(others, shots, media, filmRatio), projectId)
}

/**
 * How these pictures change the shots. They only fill slots that were never set, so a picture that the user has removed
 * doesn't come back. `pictures` has the newest first.
 */
export function pictureChanges(
	pictures: readonly ShotPicture[],
	shots: ReadonlyMap<string, ShotRecord>,
	media: ShotMedia,
	filmRatio: string,
): MediaChanges {
	const frames: Record<string, string> = {}
	const briefs: Record<string, string[]> = {}
	for (const picture of pictures) {
		const { shotId, imgIdx, assetUrl } = picture
		const shot = shots.get(shotId)
		if (!shot) continue
		const brief =
			picture.brief ?? (hasBrief(assetUrl, media.briefs) ? undefined : formerBrief(shot, picture, filmRatio))
		const made = brief === undefined ? undefined : (briefs[brief] ?? media.briefs[brief] ?? [])
		if (made && !made.includes(assetUrl)) {
			const isShown = media.frames[frameKey(shotId, imgIdx ?? 0)] === assetUrl
			briefs[brief!] = isShown ? [assetUrl, ...made] : [...made, assetUrl]
		}
		if (imgIdx === null || imgIdx < 0 || imgIdx >= FRAME_SLOT_COUNT) continue
		const key = frameKey(shotId, imgIdx)
		if (media.frames[key] === undefined) frames[key] ??= assetUrl
	}
	const variants = Object.fromEntries(Object.entries(frames).map(([key, url]) => [key, joined(media, key, [url])]))
	return { frames, variants, briefs }
}

/**
 * What a picture of an earlier release had to show, in the form of `briefOf`. Earlier releases didn't store this, so it
 * is made from the shot's present text. The model may have offered only a ratio near the film's, so a picture counts as
 * fitting if both are upright or both are wide.
 */
function formerBrief(shot: ShotRecord, { ratio }: ShotPicture, filmRatio: string): string | undefined {
	if (!ratio) return undefined
	const isNear = Math.sign(shapeOf(ratio) - 1) === Math.sign(shapeOf(filmRatio) - 1)
	return briefOf(shot, { filmRatio: isNear ? filmRatio : ratio, material: { styleLine: undefined, stylePictures: [] } })
}
