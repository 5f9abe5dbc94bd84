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
	/** It is on its way into the queue. */
	isPending: boolean
	/** Why it was not sent, or not all of it. */
	error?: string
}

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
	/** The shots of which that one is drawn anew, though it still fits. */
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

/** How a shot gets what is wanted of it. */
interface Step {
	shot: ShotRecord
	/** It has that already: a former film takes its place again. */
	film?: string
	/** What it is filmed from. */
	frame?: string
	/** The job of the picture that it is filmed from, which is on its way. */
	drawing?: string
	/** The picture in whose place a new one is made. */
	redrawn?: string
}

/** One that still waits is never drawn once its shot has changed. */
const willBeDrawn = (picture: PlacedPicture, shot: ShotRecord): boolean =>
	picture.status === 'active' || !picture.shotMark || picture.shotMark === shotMark(shot)

/** The first picture of a shot that is being made for what it is to be now, and will stand there. */
export const drawingFor = (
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

/** The shots of which something is wanted. */
export function planShotVideos(
	shots: readonly ShotRecord[],
	{ skipExisting, picturesOnly, redrawnShots = [] }: Wish,
	{ media, films, pictures, look }: Known,
): Step[] {
	const open = openFilms(films)
	return shots.flatMap((shot): Step[] => {
		const frame = openingFrame(shot, media, look) ?? undefined
		if (!canBeFilmed(shot, frame !== undefined)) return []
		const drawing = drawingFor(briefOf(shot, look), shot, pictures, media)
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
 * Films shots, each from its first frame, which is made where it is missing. All of it is in the queue when this answers
 * that it is on its way; `useBatch` holds what keeps it.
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
		const [known] = await Promise.all([readAll(shots, projectId), loadReferences(projectId)])
		const steps = planShotVideos(shots, { ...settings, skipExisting }, { ...known, look })
		const order = toOrder(steps, { ...settings, ...look, projectId, frames: known.media.frames })
		await findMakers(order)
		for (const { shot, film, frame } of steps) {
			if (film) await adoptFrame(frameKey(shot.id, FILM_SLOT), film, projectId)
			// A candidate takes the place of what was made for something else.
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

/** What is just done isn't among what is shown yet. */
async function readAll(shots: readonly ShotRecord[], projectId: string): Promise<Omit<Known, 'look'>> {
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

/** Nobody pays for first frames that can't be filmed, nor for some of them where others find nobody. */
async function findMakers({ pictures, films }: Order): Promise<void> {
	const tasks = [
		...films.map(() => 'image-to-video' as const),
		...pictures.map((job) => TASK_BY_JOB_TYPE.image_gen(job)),
	]
	for (const task of new Set(tasks)) await ipcClient.routes.resolve.invoke(task)
}
