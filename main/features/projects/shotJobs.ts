import * as z from 'zod'
import { DEFAULT_PROJECT_ID, type JobRecord, type JobStatus, type StoryboardProject } from '#shared'
import { validatedProcedure } from '../../ipc/procedures'
import { findProjectId, getCanvasManifest } from '../canvas/projects'
import { readBoardFile } from '../canvas/store'
import { pendingChains } from '../jobs/chains/pendingChains'
import { filledText } from '../jobs/jobInput'
import { jobStore } from '../jobs/jobStore'
import { searchJobs } from '../jobs/searchJobs'
import { toShotFilm, toShotResult } from '../jobs/shotResult'
import { findStoryboard, type Storyboard } from './store'

const InProject = z.object({ projectId: z.string() })
const MOST_OF_ONE = 50

/** The project ids in the jobs of a storyboard. Jobs from when all projects shared one have `DEFAULT_PROJECT_ID`. */
export async function projectIdsInJobs(storyboard: Storyboard): Promise<string[]> {
	const { hasCommonJobs } = await storyboard.read()
	return [storyboard.projectId, ...(hasCommonJobs ? [DEFAULT_PROJECT_ID] : [])]
}

async function findStoryboardNode(projectId: string): Promise<string | undefined> {
	const { projects, activeCanvasId } = await getCanvasManifest()
	const ids = projects.find(({ id }) => id === projectId)?.canvases.map(({ id }) => id) ?? []
	for (const id of ids.toSorted((a, b) => Number(b === activeCanvasId) - Number(a === activeCanvasId))) {
		const node = (await readBoardFile(id))?.nodes.find(({ type }) => type === 'script')
		if (node) return node.id
	}
	return undefined
}

const projectIdsOf = async (projectId: string) => await projectIdsInJobs(await findStoryboard(projectId))

/** The URLs of all pictures and films that the storyboard's shots have, with the candidates. */
export const filesOf = ({
	storyboardFrames,
	storyboardVariants,
}: Pick<StoryboardProject, 'storyboardFrames' | 'storyboardVariants'>): string[] => [
	...Object.values(storyboardFrames),
	...Object.values(storyboardVariants).flat(),
]

export async function listShotJobs(storyboard: Storyboard, type: string, status?: JobStatus): Promise<JobRecord[]> {
	const projectIds = await projectIdsInJobs(storyboard)
	return await jobStore.listOfShots({ projectIds, type, status, taken: filesOf(await storyboard.read()) })
}

const listShotMedia = (type: 'image_gen' | 'video_gen') =>
	validatedProcedure(InProject, async ({ projectId }) => {
		const jobs = await listShotJobs(await findStoryboard(projectId), type, 'completed')
		return jobs.flatMap((job) => toShotResult(job) ?? [])
	})

/** The jobs for the shots of one project. */
export const shotJobs = {
	listShotVideos: listShotMedia('video_gen'),
	listShotImages: listShotMedia('image_gen'),
	/**
	 * The latest films that were ordered for each shot, with failed ones and those that still wait for their first
	 * frames. With this list the page doesn't order a film twice.
	 */
	listShotFilms: validatedProcedure(InProject, async ({ projectId }) => {
		const storyboard = await findStoryboard(projectId)
		const waiting = pendingChains.laterJobs(
			({ input }) => input.shotId !== undefined && input.projectId === storyboard.projectId,
		)
		return [...waiting, ...(await listShotJobs(storyboard, 'video_gen'))].map(toShotFilm)
	}),
	/** Finds the storyboard node that shows the shot of a job, on the open canvas if possible. */
	findShot: validatedProcedure(z.object({ id: z.string() }), async ({ id }) => {
		const { type, input } = (await jobStore.get(id)) ?? {}
		if (typeof input?.shotId !== 'string') return null
		const nodeId = await findStoryboardNode(await findProjectId(filledText(input.projectId)))
		const imgIdx = type === 'video_gen' ? undefined : Number(input.imgIdx ?? 0)
		return nodeId === undefined ? null : { nodeId, shot: { shotId: input.shotId, imgIdx } }
	}),
	/** The latest jobs for one shot, newest first. */
	listOfShot: validatedProcedure(InProject.extend({ shotId: z.string().min(1) }), async ({ projectId, shotId }) => {
		const projectIds = await projectIdsOf(projectId)
		return (await searchJobs('list', { shotId, projectIds, limit: MOST_OF_ONE })).rows
	}),
}
