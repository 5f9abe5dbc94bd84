import { type CanvasNode, frameKey, hasEnded, type JobRecord, jobPhase } from '#shared'
import { getCanvasManifest } from '../canvas/projects'
import { storedBoards } from '../canvas/store'
import { pendingChains } from '../jobs/chains/pendingChains'
import { jobStore } from '../jobs/jobStore'
import type { PlacedPicture } from '../jobs/placedPictures'
import { toShotResult } from '../jobs/shotResult'
import { orphanedJobs } from './orphanedJobs'
import { filesOf, listShotJobs } from './shotJobs'
import { findStoryboard, type Storyboard } from './store'

let awaitedElsewhere = (): string[] => []
/**
 * The feature `agent` sets here the function that lists the jobs of agents' plans. The results of these jobs are still
 * needed, although their nodes aren't on a board yet.
 */
export const setAwaitedJobs = (list: () => string[]): void => {
	awaitedElsewhere = list
}

/**
 * The ids of jobs that must stay in the list because their results are still needed. A result may wait until its canvas
 * or storyboard is opened again, and other generations may need it.
 */
export async function findUntakenJobs(): Promise<string[]> {
	const orphaned = await findJobs(await orphanedJobs())
	const awaited = [...awaitedElsewhere(), ...pendingChains.sources()]
	const jobs = [...(await untakenByNodes(storedBoards(), awaited)), ...orphaned.filter(mayStillBeHad)]
	const untaken = jobs.map(({ id }) => id)
	const { projects } = await getCanvasManifest()
	for (const { id } of projects) untaken.push(...(await untakenByStoryboard(await findStoryboard(id))))
	return [...new Set(untaken)]
}

const findJobs = async (ids: Iterable<string>) =>
	(await Promise.all(Array.from(ids, (id) => jobStore.get(id)))).filter((job) => job !== undefined)

const mayStillBeHad = (job: JobRecord): boolean => ['completed', 'reclaimable'].includes(jobPhase(job))

interface Nodes {
	nodes: Partial<CanvasNode>[]
}

export async function untakenByNodes(
	boards: Iterable<Nodes> | AsyncIterable<Nodes>,
	others: string[] = [],
): Promise<JobRecord[]> {
	const awaited = new Set(others)
	const failed = new Set<string>()
	for await (const { nodes } of boards) {
		for (const { data = {} } of nodes) {
			const { status, jobId, failedJobId, lastRun } = data
			const { jobId: publishedBy, finishedAt } = Object(lastRun)
			if (typeof publishedBy === 'string' && !finishedAt) awaited.add(publishedBy)
			if (typeof jobId === 'string' && status !== 'completed') awaited.add(jobId)
			else if (typeof failedJobId === 'string' && status === 'failed') failed.add(failedJobId)
		}
	}
	return [...(await findJobs(awaited)).filter(hasEnded), ...(await findJobs(failed)).filter(mayStillBeHad)]
}

/** The ids of jobs whose pictures or films haven't reached their shots, characters, places or things yet. */
export async function untakenByStoryboard(storyboard: Storyboard): Promise<string[]> {
	const [pictures, films] = await Promise.all(
		['image_gen', 'video_gen'].map((type) => listShotJobs(storyboard, type, 'completed')),
	)
	const { storyboardFrames, storyboardVariants } = await storyboard.read()
	const taken = new Set(filesOf({ storyboardFrames, storyboardVariants }))
	const isLeft = (job: JobRecord) => {
		const url = toShotResult(job)?.assetUrl
		return url !== undefined && !taken.has(url)
	}
	// A slot with an entry has had its picture. The user may have cleared the slot since.
	const hadItsPlace = ({ input: { shotId, imgIdx } }: JobRecord) =>
		frameKey(String(shotId), Number(imgIdx ?? 0)) in storyboardFrames
	const placed = await jobStore.placedPictures(storyboard.projectId)
	const others = pictures!.filter((job) => job.origin !== 'storyboard' && !hadItsPlace(job))
	return [
		...[...others, ...films!].filter(isLeft).map(({ id }) => id),
		...placed.filter(isAwaited).map(({ jobId }) => jobId),
	]
}

/** Whether a finished picture has yet to reach its place. A picture for a deleted slot has no place. */
const isAwaited = ({ status, isTaken, entityId, imgIdx }: PlacedPicture): boolean =>
	status === 'completed' && !isTaken && (entityId ?? imgIdx) !== undefined
