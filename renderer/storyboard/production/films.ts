import { definedOnly, FILM_SLOT, hasEnded, type JobRecord, jobPhase, takeOutPending, textsOf, videoSize } from '#shared'
import type { FilmOutput } from '#vendors'
import { mainQueryClient } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { openProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { inStyle, materialNow } from '../storyMaterial'
import type { ShotFilm } from './finishedMedia'

export const filmsQuery = (projectId: string) => queryCatalog.job.listShotFilms.queryOptions({ projectId })

export const readFilms = (projectId = openProject()): Promise<ShotFilm[]> =>
	mainQueryClient.fetchQuery({ ...filmsQuery(projectId), staleTime: 0 })

/**
 * The film that is being made for each shot. If there is none, the shot's newest film if that failed. Other shots are
 * left out. `films` has the newest first.
 */
export function openFilms(films: readonly ShotFilm[]): ReadonlyMap<string, ShotFilm> {
	const open = new Map<string, ShotFilm>()
	for (const film of films) {
		const newer = open.get(film.shotId)
		if (!newer || (!hasEnded(film) && hasEnded(newer))) open.set(film.shotId, film)
	}
	for (const [shotId, { status }] of open) if (status === 'completed') open.delete(shotId)
	return open
}

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0]

export interface FilmOrder
	extends Partial<FilmOutput>,
		Pick<
			JobRequest,
			| 'prompt'
			| 'wordsAlone'
			| 'imageAssetUrl'
			| 'lastImageAssetUrl'
			| 'providerId'
			| 'model'
			| 'batch'
			| 'briefs'
			| 'shotMark'
			| 'isFirstFilm'
			| 'redrawn'
		> {
	/** The open project if `undefined`. */
	projectId?: string
	/** The storyboard's style as a text. It is added at the end of the prompt. */
	styleLine?: string
	shotId: string
	mode: 't2v' | 'i2v' | 'flf'
}

/** Reads the films anew, so that the page shows new orders. */
const refreshFilms = (projectId: string): Promise<void> =>
	mainQueryClient.invalidateQueries({ queryKey: filmsQuery(projectId).queryKey })

/** Orders a film of a shot, in the storyboard's style. */
export async function orderFilm(order: Omit<FilmOrder, 'styleLine'>): Promise<void> {
	const { projectId = openProject() } = order
	await sendOrders({ films: [{ ...order, projectId, styleLine: materialNow().styleLine }] }, projectId)
}

interface Orders {
	/** Orders of first frames. Some of the films may begin with them. */
	pictures?: readonly JobRequest[]
	films: readonly FilmOrder[]
}

const beingOrdered = new Set<string>()

/**
 * Orders films of the shots that aren't being filmed already. If a shot's last film failed and the same one is ordered
 * again, that job is retried instead, because its vendor may still have the film that was paid for.
 */
export async function sendOrders({ pictures = [], films }: Orders, projectId: string): Promise<void> {
	const placeOf = ({ shotId }: FilmOrder) => `${projectId} ${shotId}`
	const free = films.filter((film) => !beingOrdered.has(placeOf(film)))
	for (const film of free) beingOrdered.add(placeOf(film))
	try {
		const open = openFilms(await readFilms(projectId))
		const orders = free.map(async (film) => {
			const last = open.get(film.shotId)
			if (last && !hasEnded(last)) return []
			const request = toFilmJob({ ...film, projectId })
			const isWaiting = takeOutPending(request).slots.length > 0
			// While the film's first frame is still being made, no vendor can have this film, so no failed job is retried.
			const failed = last && !isWaiting && (await ipcClient.jobs.get.invoke(last.jobId))
			const isTriedAgain = failed && (isSameRequest(failed.input, request) || isPaidFor(failed, request))
			if (!isTriedAgain) return [{ type: 'video_gen', ...request }]
			await ipcClient.jobs.retry.invoke(failed.id)
			return []
		})
		const jobs = [...pictures, ...(await Promise.all(orders)).flat()]
		if (jobs.length > 0) await ipcClient.jobs.enqueueAll.invoke(jobs)
	} finally {
		for (const film of free) beingOrdered.delete(placeOf(film))
	}
	await refreshFilms(projectId)
}

const toFilmJob = ({ styleLine, ...order }: FilmOrder) =>
	definedOnly({
		...order,
		prompt: inStyle(order.prompt, styleLine),
		size: order.ratio?.includes(':') ? videoSize(order.ratio, order.resolution) : undefined,
		chosenRatio: order.ratio,
		imgIdx: FILM_SLOT,
	})

/**
 * Fields that don't count when a request is compared with a failed job. Earlier releases stored no `projectId`, and
 * only the queue adds `typedPrompt`. `shotMark` isn't needed, because the prompt says what the film has to show.
 */
const UNCOMPARED = ['projectId', 'typedPrompt', 'batch', 'briefs', 'shotMark', 'isFirstFilm', 'redrawn']

const isSameRequest = (a: Record<string, unknown>, b: Record<string, unknown>, passedOver = UNCOMPARED): boolean =>
	Object.keys({ ...a, ...b }).every((name) => passedOver.includes(name) || a[name] === b[name])

/** Fields of an order that are the same for every vendor. Prompts and sizes differ from vendor to vendor. */
const EQUAL_ANYWHERE = ['shotId', 'mode', 'imageAssetUrl', 'lastImageAssetUrl', 'shotMark'] as const

/**
 * Whether the vendor of the failed job may still have the same film. The job is then retried even if another vendor is
 * the default by now. If the user has chosen another model since, a new film is ordered instead.
 */
function isPaidFor(failed: JobRecord, request: ReturnType<typeof toFilmJob>): boolean {
	const { input, providerId, modelId } = failed
	const isChosenElsewhere = request.providerId && (request.providerId !== providerId || request.model !== modelId)
	if (jobPhase(failed) !== 'reclaimable' || isChosenElsewhere) return false
	const [brief] = request.briefs ?? []
	const hasSameBrief = brief !== undefined && textsOf(input.briefs)[0] === brief
	if (hasSameBrief && EQUAL_ANYWHERE.every((name) => input[name] === request[name])) return true
	return isSameRequest(input, request, [...UNCOMPARED, 'providerId', 'model'])
}
