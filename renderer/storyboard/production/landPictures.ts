import { frameByNow, frameKey, type ShotMedia, type ShotRecord } from '#shared'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { unique } from '../../nodes/nodeFields'
import { landInEntity } from '../entities/slotPictures'
import { entitiesQuery } from '../entities/storedEntities'
import { type PlacedPicture, placeKey } from '../placedPictures'
import { changeMedia, joined, type MediaChanges } from './shotMedia'

/** The ids of the jobs whose pictures this page has put into their places. */
const landed = new Set<string>()

/** Puts finished pictures into the places they were ordered for, each only once, so a deleted one doesn't come back. */
export async function landPictures(
	pictures: readonly PlacedPicture[],
	shots: ReadonlyMap<string, ShotRecord>,
	projectId: string,
): Promise<void> {
	const made = pictures.filter((picture) => isMade(picture) && !picture.isTaken && !landed.has(picture.jobId))
	if (made.length === 0) return
	const entities = await mainQueryClient.ensureQueryData(entitiesQuery(projectId))
	// Pictures for a deleted slot are kept for later, because undo may bring the slot back.
	const isThere = ({ shotId, imgIdx, entityId = '' }: PlacedPicture) =>
		shotId ? shots.has(shotId) && imgIdx !== undefined : entityId in entities
	// Filtered again, because another call may have placed some of these pictures during the `await`.
	const fresh = made.filter((picture) => isThere(picture) && !landed.has(picture.jobId)).toReversed()
	if (fresh.length === 0) return
	for (const { jobId } of fresh) landed.add(jobId)

	const newest = new Map(
		pictures
			.filter(isMade)
			.toReversed()
			.map((picture) => [placeKey(picture), picture.jobId]),
	)
	const isNewest = (picture: PlacedPicture) => newest.get(placeKey(picture)) === picture.jobId
	const stored = await Promise.all([
		changeMedia((media) => placedChanges(fresh, isNewest, media), projectId),
		...fresh.filter(({ entityId }) => entityId).map((picture) => landInEntity(picture, isNewest(picture), projectId)),
	])
	const ids = fresh.map(({ jobId }) => jobId)
	if (stored.every(Boolean)) await ipcClient.jobs.markTaken.invoke(ids)
	// What couldn't be stored is placed again when the list is read the next time.
	else for (const id of ids) landed.delete(id)
}

const isMade = ({ status }: PlacedPicture): boolean => status === 'completed'

/**
 * How finished pictures change the shots. All become candidates, and a slot shows the first picture of its newest
 * order. An empty slot also shows a picture of an older order, because the newest one may have been for a deleted slot
 * with the same number. A picture of a batch doesn't replace the shown first frame if the shot has a fitting one by now
 * (`frameByNow`). `pictures` has the oldest first.
 */
export function placedChanges(
	pictures: readonly PlacedPicture[],
	isNewest: (picture: PlacedPicture) => boolean,
	media: ShotMedia,
): MediaChanges {
	const frames: Record<string, string> = {}
	const variants: Record<string, string[]> = {}
	const briefs: Record<string, string[]> = {}
	for (const picture of pictures) {
		const { shotId, imgIdx, assetUrls } = picture
		if (!shotId || imgIdx === undefined) continue
		const key = frameKey(shotId, imgIdx)
		const before = {
			frames: { [key]: frames[key] ?? media.frames[key] },
			variants: { [key]: variants[key] ?? media.variants[key] },
		}
		variants[key] = joined(before, key, assetUrls)
		const isKept = imgIdx === 0 && frameByNow(picture, media) !== undefined
		const isFree = !before.frames[key] || (isNewest(picture) && !isKept)
		if (isFree) frames[key] = assetUrls[0]!
		for (const brief of picture.briefs) {
			briefs[brief] = unique([...assetUrls, ...(briefs[brief] ?? media.briefs[brief] ?? [])])
		}
	}
	return { frames, variants, briefs }
}
