import { errorText } from '#shared'
import { announceAbout } from '../canvas/workspace/feedback'
import { translateReason, translateStored } from '../core/locale'
import { makePicture, type PictureRequest } from './makePicture'
import { createInProjects, openProject } from './openProject'

/**
 * Pictures on their way to the place that they were asked for: a slot of a shot (its frame key) or of an entity. They
 * belong to the place, not to what is on screen, and go with it when it moves.
 */
interface PictureRun {
	isRunning: boolean
	/** Why some of them, or all, could not be made. */
	error?: string
	made: string[]
}

export interface PictureOrder {
	/** What the place is called. */
	name: string
	count: number
	/** That the place is in: the open one if none is named. */
	projectId?: string
	request: PictureRequest
	/** Called for each picture as it comes, with the place as it is by then. */
	keep(place: string, url: string, isFirst: boolean, projectId: string): void
}

const useRuns = createInProjects<Readonly<Record<string, PictureRun | undefined>>>({})
const NONE: PictureRun = { isRunning: false, made: [] }

export const usePictureRun = (place: string): PictureRun => useRuns((runs) => runs[place] ?? NONE)

interface Target {
	projectId: string
	/** Nothing once the place is gone: the pictures then stay among the jobs. */
	place: string | undefined
	/** Why some could not be made, if any. */
	outcome: Promise<string | undefined>
}

const underWay = new Set<Target>()

/** Answers why some could not be made, if any. Where some are being made already, these are waited for instead. */
export function makePictures(place: string, order: PictureOrder): Promise<string | undefined> {
	const { projectId = openProject() } = order
	const running = [...underWay].find((target) => target.projectId === projectId && target.place === place)
	if (running) return running.outcome
	useRuns.of(projectId).setState({ [place]: { isRunning: true, made: [] } })
	const target: Target = { projectId, place, outcome: Promise.resolve(undefined) }
	underWay.add(target)
	target.outcome = run(target, order)
	return target.outcome
}

async function run(target: Target, { name, count, request, keep }: PictureOrder): Promise<string | undefined> {
	const tell = (news: string) => announceAbout(name, news)
	tell(translateStored('canvas.generating'))
	const { projectId } = target
	const runs = useRuns.of(projectId)
	const change = (place: string, changes: Partial<PictureRun>) =>
		runs.setState((runs) => ({ [place]: { ...NONE, ...runs[place], ...changes } }))
	const pictures = Array.from({ length: count }, async () => {
		const url = await makePicture({ ...request, ...(request.shotId && { projectId }) })
		if (target.place === undefined) return
		const { made } = runs.getState()[target.place] ?? NONE
		change(target.place, { made: [...made, url] })
		keep(target.place, url, made.length === 0, projectId)
	})
	const outcomes = await Promise.allSettled(pictures)
	const failures = outcomes.filter((outcome) => outcome.status === 'rejected')
	const error = failures[0] && errorText(failures[0].reason)
	if (failures.length < count) tell(translateStored('canvas.made.image', { count: count - failures.length }))
	if (error) tell(translateReason(error))
	underWay.delete(target)
	if (target.place !== undefined) change(target.place, { isRunning: false, error })
	return error
}

/** In the open project, by their old places; one without a new place is gone. */
export function movePictureRuns(moves: ReadonlyMap<string, string | undefined>): void {
	const projectId = openProject()
	for (const target of underWay) {
		if (target.projectId === projectId && target.place !== undefined && moves.has(target.place))
			target.place = moves.get(target.place)
	}
	useRuns.of(projectId).setState((before) => {
		const after = { ...before }
		for (const place of moves.keys()) delete after[place]
		for (const [from, to] of moves) if (to !== undefined) after[to] = before[from]
		return after
	}, true)
}
