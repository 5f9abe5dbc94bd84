import { useQuery } from '@tanstack/react-query'
import { errorText, frameKey, hasEnded, wasCancelled } from '#shared'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { followByHand } from './byHand'
import { createInProjects, openProject, useOpenProject } from './openProject'
import { type PictureRequest, requirePainter, toPictureJob } from './pictureJob'
import { queryCatalog } from './queryCatalog'
import { readAfterEdits } from './readAfterEdits'
import { storeEdit } from './storeEdit'

/** A picture that was ordered for the storyboard, with its place there. */
export type PlacedPicture = Awaited<ReturnType<typeof ipcClient.jobs.listPlacedPictures.invoke>>[number]

/** A slot of a shot or of an entity. `entityId` without `slot` stands for the entity's cover. */
export type PicturePlace = Pick<PlacedPicture, 'shotId' | 'imgIdx' | 'entityId' | 'slot'>

export function placeKey({ shotId, imgIdx, entityId, slot = '' }: PicturePlace): string {
	if (!shotId) return `${entityId}/${slot}`
	// `imgIdx` is `undefined` once the shot's slot was deleted.
	return imgIdx === undefined ? '' : frameKey(shotId, imgIdx)
}

/** The state of the newest order of pictures for a place. */
interface PictureRun {
	isRunning: boolean
	/** Why some or all of the pictures could not be made. */
	error?: string
	/** The first frame that the new pictures are to replace. */
	redrawn?: string
}

type ByPlace = Readonly<Record<string, PictureRun | undefined>>

interface Runs {
	/** Orders that are on their way into the queue, or that failed before they got there. */
	sent: ByPlace
	/** Orders that have become jobs. */
	ordered: ByPlace
}

const useRuns = createInProjects<Runs>({ sent: {}, ordered: {} })
const NONE: PictureRun = { isRunning: false }

const runAt = (place: string) => (runs: Runs) => runs.sent[place] ?? runs.ordered[place] ?? NONE

export const usePictureRun = (place: string): PictureRun => useRuns(runAt(place))
/** Answers whether a place has pictures on their way. */
export function useIsBeingDrawn(): (place: string) => boolean {
	const runs = useRuns()
	return (place) => runAt(place)(runs).isRunning
}
export const isBeingDrawn = (place: string): boolean => runAt(place)(useRuns.getState()).isRunning

const setSent = (projectId: string, place: string, run?: PictureRun): void =>
	useRuns.of(projectId).setState(({ sent }) => ({ sent: { ...sent, [place]: run } }))

function showRuns(pictures: readonly PlacedPicture[], projectId: string): void {
	const before = useRuns.of(projectId).getState().ordered
	const ordered: Record<string, PictureRun> = {}
	for (const picture of pictures) {
		const { redrawn } = picture
		const isRunning = !hasEnded(picture)
		const error = isRunning || wasCancelled(picture) ? undefined : picture.error
		const place = placeKey(picture)
		const last = before[place]
		const isSame = last?.isRunning === isRunning && last.error === error && last.redrawn === redrawn
		// `pictures` begins with the newest, so only the first one of each place counts.
		ordered[place] ??= isSame ? last : { isRunning, error, redrawn }
	}
	useRuns.of(projectId).setState({ ordered })
}

const listQuery = (projectId: string) => queryCatalog.job.listPlacedPictures.queryOptions({ projectId })

/** The pictures ordered for a storyboard, newest first. Older ones that no longer matter are left out. */
export const placedQuery = (projectId: string) => ({
	...listQuery(projectId),
	async queryFn() {
		// Waits until all edits are stored, because an outdated answer could put a picture into the wrong slot.
		const pictures = await readAfterEdits(listQuery(projectId).queryFn)
		showRuns(pictures, projectId)
		return pictures
	},
})

export const readPlaced = (projectId: string): Promise<PlacedPicture[]> =>
	mainQueryClient.fetchQuery({ ...placedQuery(projectId), staleTime: 0 })

const NO_PICTURES: PlacedPicture[] = []
const knownPictures = (projectId = openProject()): PlacedPicture[] =>
	mainQueryClient.getQueryData<PlacedPicture[]>(listQuery(projectId).queryKey) ?? NO_PICTURES
export const usePlacedPictures = (): PlacedPicture[] => useQuery(placedQuery(useOpenProject())).data ?? NO_PICTURES

/** Orders pictures for a place of the open project. Does nothing while earlier ones for that place are being made. */
export async function orderPictures(place: PicturePlace, request: PictureRequest, count?: number): Promise<void> {
	const projectId = openProject()
	const key = placeKey(place)
	if (isBeingDrawn(key)) return
	setSent(projectId, key, { isRunning: true })
	try {
		await requirePainter(request)
		await ipcClient.jobs.enqueue.invoke(toPictureJob(request, { ...place, projectId, count }))
		await readPlaced(projectId)
		setSent(projectId, key)
	} catch (error) {
		setSent(projectId, key, { isRunning: false, error: errorText(error) })
	}
}

interface Move {
	from: number
	/** `undefined` for a slot that was deleted. */
	to?: number
}

/** Pictures that are still to arrive follow the slot that they were ordered for. */
export function movePictures(shotId: string, moves: readonly Move[]): void {
	const projectId = openProject()
	const left = knownPictures(projectId).filter((picture) => picture.shotId === shotId && !picture.isTaken)
	useRuns.of(projectId).setState(({ sent }) => {
		const after = { ...sent }
		for (const { from } of moves) delete after[frameKey(shotId, from)]
		for (const { from, to } of moves) if (to !== undefined) after[frameKey(shotId, to)] = sent[frameKey(shotId, from)]
		return { sent: after }
	})
	const moved = left.flatMap(({ jobId, imgIdx }) => {
		const move = moves.find(({ from }) => from === imgIdx)
		return move ? [[jobId, move.to]] : []
	})
	setSlots(Object.fromEntries(moved))
}

/** The slot of each job's pictures, by the job's id. `undefined` for a slot that was deleted. */
type Slots = Readonly<Record<string, number | undefined>>

function setSlots(slots: Slots): void {
	const places = Object.entries(slots).map(([jobId, imgIdx]) => ({ jobId, imgIdx }))
	if (places.length === 0) return
	const projectId = openProject()
	const { queryKey } = listQuery(projectId)
	const pictures = knownPictures(projectId).map((picture) =>
		picture.jobId in slots ? { ...picture, imgIdx: slots[picture.jobId] } : picture,
	)
	mainQueryClient.setQueryData(queryKey, pictures)
	showRuns(pictures, projectId)
	void storeEdit([queryKey], () => ipcClient.jobs.setSlots.invoke(places))
}

followByHand({
	shown: () => Object.fromEntries(knownPictures().map(({ jobId, imgIdx }) => [jobId, imgIdx])),
	putBack: setSlots,
})
