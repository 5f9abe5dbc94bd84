import { type AiTask, errorText, frameKey, isOutage, type ShotRecord, tasksInTurn } from '#shared'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { loadRunners, runnerOf } from '../../nodes/models'
import { loadReferences } from '../castReferences'
import { firstFrame } from '../frameSlots'
import { secondsOf } from '../generation/prompts'
import { createInProjects, openProject } from '../openProject'
import { pictureOfShot } from '../pictureOfShot'
import { makePictures } from '../pictureRuns'
import { shotsNow } from '../shotEdits'
import { materialNow, type StoryMaterial } from '../storyMaterial'
import { canBeFilmed, wordsOfShot } from '../wordsOfShot'
import { type FilmLook, openingFrame } from './briefs'
import { noteLeftOver, readLeftOver } from './cutOffBatch'
import { isUnderWay, openFilms, readFilms, refreshFilms, sendFilm } from './films'
import { FILM_SLOT, filmChanges, picturesQuery, type ShotFilm, takePictures } from './finishedMedia'
import { adoptFrame, changeMedia, readMedia, type ShotMedia } from './shotMedia'

interface Batch {
	isPending: boolean
	/** Why it was not sent, or not all of it. */
	error?: string
}

/** The films of many shots on their way, whether the dialog that has asked for them is open or not. */
export const useBatch = createInProjects<Batch>({ isPending: false })

/** Once somebody has read why the last one was not sent. */
export function dismissBatchError(): void {
	if (!useBatch.getState().isPending) useBatch.setState({ error: undefined })
}

export interface BatchSettings {
	ratio: string
	/** Of the film, where its models only come near it. */
	filmRatio?: string
	/** Of the films, and of the first frames as near as these come to it. */
	resolution?: string
	audio: boolean
	/** Only the first frames are wanted: a picture book, say. */
	picturesOnly?: boolean
}

interface Order extends BatchSettings, FilmLook {
	filmRatio: string
	/** Where the batch was begun, and when. */
	projectId: string
	begunAt: number
	skipExisting: boolean
	material: StoryMaterial
	/** Shots whose films are still to be ordered. */
	left: Set<string>
}

/** Who serves the task now, as far as that is known. */
const vendorFor = (task: AiTask): string | undefined => runnerOf({ data: {} }, task).type

export const filmWords = (shot: ShotRecord, isFramed: boolean): string =>
	wordsOfShot(shot, 'video', { isFramed, vendorType: vendorFor(isFramed ? 'image-to-video' : 'text-to-video') })

interface Known {
	media: ShotMedia
	films: readonly ShotFilm[]
	look: FilmLook
}

/** The shots to be filmed: those that have a first frame for what they are to be now, and those that need one. */
export function planShotVideos(
	shots: readonly ShotRecord[],
	skipExisting: boolean,
	{ media, films, look }: Known,
): { ready: { shot: ShotRecord; frame: string }[]; frameless: ShotRecord[] } {
	const open = openFilms(films)
	const wanted = shots.filter(({ id }) => {
		const film = open.get(id)
		return !(film && isUnderWay(film)) && !(skipExisting && media.frames[frameKey(id, FILM_SLOT)])
	})
	const planned = wanted
		.map((shot) => ({ shot, frame: openingFrame(shot, media, look) }))
		.filter(({ shot, frame }) => canBeFilmed(shot, frame !== null))
	return {
		ready: planned.flatMap(({ shot, frame }) => (frame === null ? [] : [{ shot, frame }])),
		frameless: planned.flatMap(({ shot, frame }) => (frame === null ? [shot] : [])),
	}
}

/**
 * Films shots, each from its first frame, which is made where it is missing. Answers whether all that was asked for is on
 * its way; `useBatch` holds what keeps the rest.
 */
export async function filmShots(
	shots: readonly ShotRecord[],
	skipExisting: boolean,
	settings: BatchSettings,
): Promise<boolean> {
	const filmRatio = settings.filmRatio ?? settings.ratio
	const begun = { projectId: openProject(), begunAt: Date.now(), skipExisting }
	const order: Order = { ...settings, ...begun, filmRatio, material: materialNow(), left: new Set() }
	const { projectId } = order
	const batch = useBatch.of(projectId)
	if (batch.getState().isPending) return false
	batch.setState({ isPending: true, error: undefined })
	let isSent = false
	let error: string | undefined
	try {
		const byId = new Map(shots.map((shot) => [shot.id, shot]))
		const [films, pictures] = await Promise.all([readFilms(projectId), readPictures(projectId)])
		// Those that are just done aren't among the shown ones yet.
		await changeMedia((media) => filmChanges(films, byId, media), projectId)
		await takePictures(pictures, byId, projectId)
		const { picturesOnly = false } = order
		const known = { media: await readMedia(projectId), films: picturesOnly ? [] : films, look: order }
		const { ready, frameless } = planShotVideos(shots, skipExisting && !picturesOnly, known)
		isSent = ready.length + frameless.length > 0
		order.left = new Set([...ready.map(({ shot }) => shot.id), ...frameless.map(({ id }) => id)])
		noteWhatIsLeft(order)
		// Nobody pays for first frames that can't be filmed.
		if (isSent && !picturesOnly) await ipcClient.routes.resolve.invoke('image-to-video')
		await loadReferences(projectId)
		const outcomes = await Promise.allSettled([
			...ready.map(({ shot, frame }) => filmFrom(frame, shot, order)),
			filmWithNewFrames(frameless, order),
		])
		const failure = outcomes.find((outcome) => outcome.status === 'rejected')
		if (failure) throw failure.reason
	} catch (failure) {
		error = errorText(failure)
	}
	// When the app is killed, its pages live on for a moment and see every order fail: the next start goes on with these.
	await readFilms(projectId).then(
		() => noteLeftOver(projectId),
		() => {},
	)
	await refreshFilms(projectId)
	batch.setState({ isPending: false, error })
	return isSent && error === undefined
}

const readPictures = (projectId: string) => mainQueryClient.fetchQuery({ ...picturesQuery(projectId), staleTime: 0 })

const noteWhatIsLeft = ({ projectId, begunAt, skipExisting, left, ...order }: Order): void => {
	const { ratio, filmRatio, resolution, audio, picturesOnly } = order
	noteLeftOver(projectId, {
		shotIds: [...left],
		begunAt,
		skipExisting,
		settings: { ratio, filmRatio, resolution, audio, picturesOnly },
	})
}

const ASK_AGAIN_MS = 1000

/** Goes on with the batch of the open project that ended with the app. */
export async function resumeBatch(shots: () => readonly ShotRecord[]): Promise<void> {
	const projectId = openProject()
	const isCutOff = () => !useBatch.of(projectId).getState().isPending && readLeftOver(projectId) !== undefined
	if (!isCutOff()) return
	await loadRunners()
	// They were ordered before, and go on in the queue.
	while (await isMakingFrames(projectId)) await new Promise((resolve) => setTimeout(resolve, ASK_AGAIN_MS))
	const [films, pictures] = await Promise.all([readFilms(projectId), readPictures(projectId)])
	const left = readLeftOver(projectId)
	if (!left || !isCutOff() || openProject() !== projectId) return
	// The app may have ended before it could note an order, and its film may be done by now.
	const ordered = films.filter(({ createdAt, status }) => createdAt >= left.begunAt && status !== 'failed')
	const wanted = new Set(left.shotIds)
	for (const { shotId } of ordered) wanted.delete(shotId)
	// Pictures that were on their way are there by now, but nobody was to put them in the place of former ones.
	const drawn = pictures.filter(({ shotId, imgIdx, createdAt }) => {
		return createdAt >= left.begunAt && imgIdx === 0 && wanted.has(shotId)
	})
	for (const { shotId, assetUrl } of drawn.toReversed()) {
		await adoptFrame(frameKey(shotId, 0), assetUrl, projectId)
		if (left.settings.picturesOnly) wanted.delete(shotId)
	}
	await filmShots(
		shots().filter(({ id }) => wanted.has(id)),
		left.skipExisting,
		left.settings,
	)
}

async function isMakingFrames(projectId: string): Promise<boolean> {
	const list = (status: 'queued' | 'active') => ipcClient.jobs.list.invoke({ type: 'image_gen', status, limit: 500 })
	const lists = await Promise.all([list('queued'), list('active')])
	return lists.some(({ rows }) => rows.some(({ input }) => input.shotId && input.projectId === projectId))
}

const FRAMES_AT_ONCE = 3

/**
 * Vendors refuse some of many: those shots are filmed from their words. When they refuse all, nothing is filmed. Nor is a
 * shot whose frame an outage has kept back: a later order makes both.
 */
async function filmWithNewFrames(shots: readonly ShotRecord[], settings: Order): Promise<void> {
	const inTurn = tasksInTurn(FRAMES_AT_ONCE)
	const refused = new Map<ShotRecord, string>()
	let outage: string | undefined
	await Promise.all(
		shots.map(async (shot) => {
			const error = await inTurn(() => makeFirstFrame(shot, settings))
			if (error === undefined)
				await filmShot(shot, firstFrame(shot.id, (await readMedia(settings.projectId)).frames), settings)
			else if (isOutage(error)) outage = error
			else refused.set(shot, error)
		}),
	)
	const [firstRefusal] = refused.values()
	const isNoneMade = shots.every((shot) => refused.has(shot) || isDeleted(shot, settings.projectId))
	if (firstRefusal !== undefined && (settings.picturesOnly || isNoneMade)) throw new Error(firstRefusal)
	await Promise.all([...refused.keys()].map((shot) => filmShot(shot, null, settings)))
	if (outage !== undefined) throw new Error(outage)
}

/** Long batches take their time: people may have deleted it meanwhile. */
const isDeleted = ({ scene, parsed }: ShotRecord, projectId: string): boolean =>
	shotsNow(scene, projectId)?.every(({ number }) => number !== parsed.number) === true

/** Answers why there is none. */
async function makeFirstFrame(shot: ShotRecord, order: Order): Promise<string | undefined> {
	const { projectId, resolution } = order
	if (isDeleted(shot, projectId)) return undefined
	const media = await readMedia(projectId)
	const error = await makePictures(frameKey(shot.id, 0), {
		name: shot.code,
		count: 1,
		projectId,
		request: { ...pictureOfShot(shot, { ...order, slot: 0, frames: media.frames }), resolution },
		keep: (place, url) => void adoptFrame(place, url, projectId),
	})
	// People may have asked for several before, of which only some were refused.
	const made = openingFrame(shot, await readMedia(projectId), order)
	return made && made !== openingFrame(shot, media, order) ? undefined : error
}

/** A candidate takes the place of what was made for something else. */
async function filmFrom(frame: string, shot: ShotRecord, order: Order): Promise<void> {
	const { frames } = await readMedia(order.projectId)
	if (firstFrame(shot.id, frames) !== frame) await adoptFrame(frameKey(shot.id, 0), frame, order.projectId)
	await filmShot(shot, frame, order)
}

async function filmShot(shot: ShotRecord, image: string | null, order: Order): Promise<void> {
	const { projectId, material, left, ratio, resolution, audio, picturesOnly } = order
	const source = image ? ({ mode: 'i2v', imageAssetUrl: image } as const) : ({ mode: 't2v' } as const)
	if (!picturesOnly && !isDeleted(shot, projectId))
		await sendFilm({
			shotId: shot.id,
			prompt: filmWords(shot, image !== null),
			styleLine: material.styleLine,
			durationSec: secondsOf(shot),
			...{ projectId, ratio, resolution, audio },
			...source,
		})
	left.delete(shot.id)
	noteWhatIsLeft(order)
}
