import * as z from 'zod'
import { DEFAULT_PROJECT_ID } from '#shared'
import { validatedProcedure } from '../../ipc/procedures'
import { jobStore } from '../jobs/jobStore'
import { searchJobs } from '../jobs/searchJobs'
import { toShotFilm, toShotMedia } from '../jobs/shotMedia'
import { findStoryboard, type Storyboard } from './store'

const InProject = z.object({ projectId: z.string() })
const MOST_OF_ONE = 50

/** What the jobs for a storyboard's shots may name as their project. */
export async function projectIdsInJobs(storyboard: Storyboard): Promise<string[]> {
	const { hasCommonJobs } = await storyboard.read()
	return [storyboard.projectId, ...(hasCommonJobs ? [DEFAULT_PROJECT_ID] : [])]
}

const projectIdsOf = async (projectId: string) => await projectIdsInJobs(await findStoryboard(projectId))

const listShotMedia = (type: 'image_gen' | 'video_gen') =>
	validatedProcedure(InProject, async ({ projectId }) => {
		const jobs = await jobStore.listOfShots(await projectIdsOf(projectId), type, 'completed')
		return jobs.flatMap((job) => toShotMedia(job) ?? [])
	})

/** The jobs for the shots of one project. */
export const shotJobs = {
	listShotVideos: listShotMedia('video_gen'),
	listShotImages: listShotMedia('image_gen'),
	/** Those under way and those that failed too: nobody pays twice for what is still being made. */
	listShotFilms: validatedProcedure(InProject, async ({ projectId }) =>
		(await jobStore.listOfShots(await projectIdsOf(projectId), 'video_gen')).map(toShotFilm),
	),
	/** All that was asked for one shot, newest first. */
	listOfShot: validatedProcedure(InProject.extend({ shotId: z.string().min(1) }), async ({ projectId, shotId }) => {
		const projectIds = await projectIdsOf(projectId)
		return (await searchJobs('list', { shotId, projectIds, limit: MOST_OF_ONE })).rows
	}),
}
