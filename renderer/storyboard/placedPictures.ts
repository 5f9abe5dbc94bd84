import { useQuery } from '@tanstack/react-query'
import {
	definedOnly,
	errorText,
	findReason,
	frameKey,
	hasEnded,
	nearestShape,
	newUuid,
	pixelSizeOf,
	TASK_BY_JOB_TYPE,
} from '#shared'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import type { ModelRef } from '../nodes/models'
import { createInProjects, openProject, useOpenProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { storeEdit } from './storeEdit'
import { unlessEdited } from './unlessEdited'

/** A picture that was ordered for the storyboard, with its place there. */
export type PlacedPicture = Awaited<ReturnType<typeof ipcClient.jobs.listPlacedPictures.invoke>>[number]

/** A slot of a shot or of an entity; an entity's cover where none is named. */
export type PicturePlace = Pick<PlacedPicture, 'shotId' | 'imgIdx' | 'entityId' | 'slot'>

export function placeKey({ shotId, imgIdx, entityId, slot = '' }: PicturePlace): string {
	if (!shotId) return `${entityId}/${slot}`
	// Its slot was deleted.
	return imgIdx === undefined ? '' : frameKey(shotId, imgIdx)
}

/** How far the newest picture of a place is. */
interface PictureRun {
	isRunning: boolean
	/** Why some of them, or all, could not be made. */
	error?: string
}

type ByPlace = Readonly<Record<string, PictureRun | undefined>>

interface Runs {
	/** On their way into the queue, or kept from it. */
	sent: ByPlace
	/** By their jobs. */
	ordered: ByPlace
}

const useRuns = createInProjects<Runs>({ sent: {}, ordered: {} })
const NONE: PictureRun = { isRunning: false }

const runAt = (place: string) => (runs: Runs) => runs.sent[place] ?? runs.ordered[place] ?? NONE

export const usePictureRun = (place: string): PictureRun => useRuns(runAt(place))
/** Answers whether a place has pictures on their way. */
export function useIsDrawn(): (place: string) => boolean {
	const runs = useRuns()
	return (place) => runAt(place)(runs).isRunning
}
export const isDrawn = (place: string): boolean => runAt(place)(useRuns.getState()).isRunning

const setSent = (projectId: string, place: string, run?: PictureRun): void =>
	useRuns.of(projectId).setState(({ sent }) => ({ sent: { ...sent, [place]: run } }))

export const wasCancelled = (error: string | undefined): boolean => findReason(error ?? '')?.name === 'cancelled'

function showRuns(pictures: readonly PlacedPicture[], projectId: string): void {
	const before = useRuns.of(projectId).getState().ordered
	const ordered: Record<string, PictureRun> = {}
	for (const picture of pictures) {
		const isRunning = !hasEnded(picture)
		const error = isRunning || wasCancelled(picture.error) ? undefined : picture.error
		const place = placeKey(picture)
		const last = before[place]
		const isSame = last?.isRunning === isRunning && last.error === error
		// The newest one comes first.
		ordered[place] ??= isSame ? last : { isRunning, error }
	}
	useRuns.of(projectId).setState({ ordered })
}

const listQuery = (projectId: string) => queryCatalog.job.listPlacedPictures.queryOptions({ projectId })

/** All that still matters of them, newest first. */
export const placedQuery = (projectId: string) => ({
	...listQuery(projectId),
	async queryFn() {
		// No old answer brings a picture to where its slot was before.
		const pictures = await unlessEdited(listQuery(projectId).queryFn)
		showRuns(pictures, projectId)
		return pictures
	},
})

export const readPlaced = (projectId: string): Promise<PlacedPicture[]> =>
	mainQueryClient.fetchQuery({ ...placedQuery(projectId), staleTime: 0 })

const NO_PICTURES: PlacedPicture[] = []
export const usePlacedPictures = (): PlacedPicture[] => useQuery(placedQuery(useOpenProject())).data ?? NO_PICTURES

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0]

export interface PictureRequest
	extends Pick<JobRequest, 'prompt' | 'system' | 'styleLine' | 'resolution' | 'refAssetUrls' | 'briefs'> {
	/** "16:9", or a size such as "1536x1024" */
	ratio: string
	/** Nothing: whoever serves pictures, or pictures made after others. */
	model?: ModelRef
}

/** For plugins, which know only these; what others take is fitted to the model. */
const SHAPES = ['1:1', '16:9', '9:16', '4:3', '3:4', '3:2', '2:3', '21:9']

interface Placing extends PicturePlace {
	projectId: string
	count?: number
	batch?: string
}

export function toPictureJob({ model, ratio, ...request }: PictureRequest, placing: Placing) {
	const size = pixelSizeOf(ratio)
	const chosenRatio = size ? nearestShape(size, SHAPES) : ratio
	const { providerId, modelId } = model ?? {}
	const job = { ...request, ratio, chosenRatio, providerId, model: modelId, ...placing }
	return { ...definedOnly(job), type: 'image_gen', jobId: newUuid() }
}

/** Fails where nobody draws such pictures: nothing is ordered then. */
export async function findPainter({ model, refAssetUrls }: Pick<PictureRequest, 'model' | 'refAssetUrls'>) {
	if (!model) await ipcClient.routes.resolve.invoke(TASK_BY_JOB_TYPE.image_gen({ refAssetUrls }))
}

/** Orders pictures for a place of the open project, which has them once they are made; none while some are on their way. */
export async function orderPictures(place: PicturePlace, request: PictureRequest, count?: number): Promise<void> {
	const projectId = openProject()
	const key = placeKey(place)
	if (isDrawn(key)) return
	setSent(projectId, key, { isRunning: true })
	try {
		await findPainter(request)
		await ipcClient.jobs.enqueue.invoke(toPictureJob(request, { ...place, projectId, count }))
		await readPlaced(projectId)
		setSent(projectId, key)
	} catch (error) {
		setSent(projectId, key, { isRunning: false, error: errorText(error) })
	}
}

interface Move {
	from: number
	/** Nothing for a slot that was deleted. */
	to?: number
}

/** What is made for a shot's slots goes with them. */
export function movePictures(shotId: string, moves: readonly Move[]): void {
	const projectId = openProject()
	const moved = (runs: ByPlace): ByPlace => {
		const after = { ...runs }
		for (const { from } of moves) delete after[frameKey(shotId, from)]
		for (const { from, to } of moves) if (to !== undefined) after[frameKey(shotId, to)] = runs[frameKey(shotId, from)]
		return after
	}
	useRuns.of(projectId).setState(({ sent, ordered }) => ({ sent: moved(sent), ordered: moved(ordered) }))
	void storeEdit([listQuery(projectId).queryKey], () =>
		ipcClient.jobs.moveSlots.invoke({ projectId, shotId, moves: [...moves] }),
	)
}
