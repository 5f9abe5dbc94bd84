import {
	errorText,
	FILM_SLOT,
	frameByNow,
	frameKey,
	hasEnded,
	newUuid,
	pendingAssetUrl,
	type ShotMedia,
	type ShotRecord,
	shotMark,
	TASK_BY_JOB_TYPE,
} from '#shared'
import type { FilmOutput } from '#vendors'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { runnerOf } from '../../nodes/models'
import { loadReferences } from '../castReferences'
import { type Frames, firstFrame } from '../frameSlots'
import { secondsOf } from '../generation/prompts'
import { createInProjects, openProject } from '../openProject'
import { toPictureJob } from '../pictureJob'
import { pictureOfShot } from '../pictureOfShot'
import { type PlacedPicture, readPlaced } from '../placedPictures'
import { inStyle, materialNow, type StoryMaterial } from '../storyMaterial'
import { canBeFilmed, wordsOfShot } from '../wordsOfShot'
import { briefOf, type FilmLook, openingFrame } from './briefs'
import { type FilmOrder, openFilms, readFilms, sendOrders } from './films'
import { fittingFilm, isFilmed, picturesQuery, type ShotFilm, takeFilms, takePictures } from './finishedMedia'
import { landPictures } from './landPictures'
import { adoptFrame, readMedia } from './shotMedia'

interface Batch {
	/** The batch is being sent to the queue. */
	isPending: boolean
	/** Why the last batch, or a part of it, was not sent. */
	error?: string
}

export const useBatch = createInProjects<Batch>({ isPending: false })

/** Forgets why the last batch was not sent. Called when the user closes the dialog with that error. */
export function dismissBatchError(): void {
	if (!useBatch.getState().isPending) useBatch.setState({ error: undefined })
}

export interface BatchSettings {
	ratio: string
	/** The aspect ratio that the user chose for the film. `ratio` may be only the nearest one that the models offer. */
	filmRatio?: string
	/** The resolution that the user has chosen. First frames may only get one near it. */
	resolution?: string
	audio: boolean
	/** Makes only the first frames, for example for a picture book. */
	picturesOnly?: boolean
	/** The ids of shots that get a new first frame although the present one still fits. Only used with `picturesOnly`. */
	redrawnShots?: readonly string[]
}

export const filmWords = (shot: ShotRecord, isFramed: boolean): string => {
	const { type: vendorType } = runnerOf({ data: {} }, isFramed ? 'image-to-video' : 'text-to-video')
	return wordsOfShot(shot, 'video', { isFramed, vendorType })
}

interface Known {
	media: ShotMedia
	films: readonly ShotFilm[]
	pictures: readonly PlacedPicture[]
	look: FilmLook
}

interface Wish extends Pick<BatchSettings, 'picturesOnly' | 'redrawnShots'> {
	skipExisting: boolean
}

/** How one shot gets its film, or only its first frame. */
interface Step {
	shot: ShotRecord
	/** An earlier film that is shown again, so no new one is ordered. */
	film?: string
	/** A picture that the shot already has and that fits as its first frame. */
	frame?: string
	/** The id of the job that is still making the first frame. */
	drawing?: string
	/** The first frame that a new picture replaces. */
	redrawn?: string
}

/** Whether an ordered picture will be made. A queued order is dropped if its shot has to show something else by now. */
const willBeDrawn = (picture: PlacedPicture, shot: ShotRecord): boolean =>
	picture.status === 'active' || !picture.shotMark || picture.shotMark === shotMark(shot)

/**
 * The id of the job that is making the shot's first frame. `brief` says what that frame has to show now. Jobs whose
 * picture won't be used any more don't count.
 */
export const frameJobFor = (
	brief: string,
	shot: ShotRecord,
	pictures: readonly PlacedPicture[],
	media: ShotMedia,
): string | undefined =>
	pictures.find(
		(picture) =>
			!hasEnded(picture) &&
			picture.shotId === shot.id &&
			picture.imgIdx === 0 &&
			picture.briefs.includes(brief) &&
			willBeDrawn(picture, shot) &&
			!frameByNow(picture, media),
	)?.jobId

/** Plans how each shot gets its film or first frame. Shots that say too little to be filmed are left out. */
export function planShotVideos(
	shots: readonly ShotRecord[],
	{ skipExisting, picturesOnly, redrawnShots = [] }: Wish,
	{ media, films, pictures, look }: Known,
): Step[] {
	const open = openFilms(films)
	return shots.flatMap((shot): Step[] => {
		const frame = openingFrame(shot, media, look) ?? undefined
		if (!canBeFilmed(shot, frame !== undefined)) return []
		const drawing = frameJobFor(briefOf(shot, look), shot, pictures, media)
		if (picturesOnly && drawing) return []
		if (picturesOnly) return [redrawnShots.includes(shot.id) ? { shot, redrawn: frame } : { shot, frame }]
		const last = open.get(shot.id)
		if (last && !hasEnded(last)) return []
		if (skipExisting && isFilmed(shot.id, media, look.filmRatio)) return []
		if (drawing) return [{ shot, drawing, redrawn: frame }]
		return [{ shot, film: fittingFilm(shot.id, frame, media), frame }]
	})
}

/**
 * Orders the films and first frames that `planShotVideos` plans for these shots. Returns `true` once all orders are in
 * the queue. If they can't be sent, `useBatch` holds the error.
 */
export async function filmShots(
	shots: readonly ShotRecord[],
	skipExisting: boolean,
	settings: BatchSettings,
): Promise<boolean> {
	const { filmRatio = settings.ratio } = settings
	const projectId = openProject()
	const look = { filmRatio, material: materialNow() }
	const batch = useBatch.of(projectId)
	if (batch.getState().isPending) return false
	batch.setState({ isPending: true, error: undefined })
	let isSent = false
	let error: string | undefined
	try {
		const [known] = await Promise.all([landAndReadMedia(shots, projectId), loadReferences(projectId)])
		const steps = planShotVideos(shots, { ...settings, skipExisting }, { ...known, look })
		const order = toOrder(steps, { ...settings, ...look, projectId, frames: known.media.frames })
		await requireProviders(order)
		for (const { shot, film, frame } of steps) {
			if (film) await adoptFrame(frameKey(shot.id, FILM_SLOT), film, projectId)
			// A fitting picture that is only a candidate is put into the first slot.
			if (frame && frame !== firstFrame(shot.id, known.media.frames))
				await adoptFrame(frameKey(shot.id, 0), frame, projectId)
		}
		await sendOrders(order, projectId)
		await readPlaced(projectId)
		isSent = steps.length > 0
	} catch (failure) {
		error = errorText(failure)
	}
	batch.setState({ isPending: false, error })
	return isSent
}

/** Reads the orders anew and puts finished files into their slots, because the page may not show the latest yet. */
async function landAndReadMedia(shots: readonly ShotRecord[], projectId: string): Promise<Omit<Known, 'look'>> {
	const byId = new Map(shots.map((shot) => [shot.id, shot]))
	const [films, pictures, others] = await Promise.all([
		readFilms(projectId),
		readPlaced(projectId),
		mainQueryClient.fetchQuery({ ...picturesQuery(projectId), staleTime: 0 }),
	])
	await takeFilms(films, byId, projectId)
	await takePictures(others, byId, projectId)
	await landPictures(pictures, byId, projectId)
	return { films, pictures, media: await readMedia(projectId) }
}

interface Order {
	pictures: ReturnType<typeof toPictureJob>[]
	films: FilmOrder[]
}

interface Ordering extends BatchSettings {
	material: StoryMaterial
	projectId: string
	frames: Frames
}

function toOrder(steps: readonly Step[], settings: Ordering): Order {
	const { projectId, material, ratio, filmRatio = ratio, resolution, audio, picturesOnly, frames } = settings
	const batch = newUuid()
	const pictures: Order['pictures'] = []
	const films: FilmOrder[] = []
	for (const { shot, film, frame, drawing, redrawn } of steps) {
		// Right before an order is sent, `lastLook.ts` uses these fields to check whether the user still wants it.
		// `jobsRouter.ts` explains each field.
		const isFirstFilm = (!picturesOnly && !frames[frameKey(shot.id, FILM_SLOT)]) || undefined
		const asOfNow = { projectId, batch, shotId: shot.id, shotMark: shotMark(shot), isFirstFilm }
		let jobId = drawing
		if (!frame && !drawing) {
			const request = pictureOfShot(shot, { slot: 0, frames, ratio, filmRatio, projectId, material })
			const job = toPictureJob({ ...request, resolution }, { ...asOfNow, imgIdx: 0, redrawn })
			pictures.push(job)
			jobId = job.jobId
		}
		if (picturesOnly || film) continue
		const { styleLine } = material
		const output: FilmOutput = { ratio, resolution, durationSec: secondsOf(shot), audio }
		films.push({
			...output,
			...asOfNow,
			mode: 'i2v',
			prompt: filmWords(shot, true),
			styleLine,
			briefs: [briefOf(shot, { filmRatio, material })],
			imageAssetUrl: frame ?? pendingAssetUrl(jobId!),
			redrawn,
			...(!frame && !redrawn && { wordsAlone: inStyle(filmWords(shot, false), styleLine) }),
		})
	}
	return { pictures, films }
}

/** Throws if a task has no provider, so that the user doesn't pay for first frames that can't be filmed. */
async function requireProviders({ pictures, films }: Order): Promise<void> {
	const tasks = [
		...films.map(() => 'image-to-video' as const),
		...pictures.map((job) => TASK_BY_JOB_TYPE.image_gen(job)),
	]
	for (const task of new Set(tasks)) await ipcClient.routes.resolve.invoke(task)
}
