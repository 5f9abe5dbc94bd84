import * as z from 'zod'
import type { Board, JobRecord } from '#shared'
import { validatedProcedure } from '../../ipc/procedures'
import { getCanvasManifest, type Places, setRemovalNote } from '../canvas/projects'
import { findPlannedCanvasOf, readBoardFile } from '../canvas/store'
import { isUnordered } from '../jobs/createJobEngine'
import { jobStore } from '../jobs/jobStore'
import { noteOrphans } from './orphanedJobs'
import { projectIdsInJobs } from './shotJobs'
import { findStoryboard } from './store'
import { untakenByNodes, untakenByStoryboard } from './untakenJobs'

const boardsOf = async ({ canvasIds }: Places): Promise<Pick<Board, 'nodes'>[]> =>
	await Promise.all(canvasIds.map(async (id) => ({ nodes: (await readBoardFile(id))?.nodes ?? [] })))

/** The unfinished generations for these canvases and projects. */
async function findUnderWay({ canvasIds, projectIds }: Places, boards: Pick<Board, 'nodes'>[]): Promise<JobRecord[]> {
	const nodeIds = new Set(boards.flatMap(({ nodes }) => nodes.map(({ id }) => id)))
	const namedProjects = await Promise.all(projectIds.map(async (id) => projectIdsInJobs(await findStoryboard(id))))
	const isThere = ({ nodeId, input }: JobRecord) =>
		nodeId === undefined
			? namedProjects.flat().includes(String(input.projectId))
			: nodeIds.has(nodeId) || canvasIds.includes(findPlannedCanvasOf(nodeId) ?? '')
	return (await jobStore.unfinished()).filter((job) => job.type !== 'publish' && isThere(job))
}

/** The jobs that the app does itself, such as joining films. They cost nothing. */
const OWN_WORK = ['grid_merge', 'video_op']

/**
 * Counts what vendors are making for one canvas, or for the whole project if no canvas is named. Orders that still wait
 * aren't counted, because they are cancelled together with their canvas.
 */
export const countUnderWay = validatedProcedure(
	z.object({ projectId: z.string(), canvasId: z.string().optional() }),
	async ({ projectId, canvasId }) => {
		const { projects } = await getCanvasManifest()
		const canvasIds = projects.find(({ id }) => id === projectId)?.canvases.map(({ id }) => id) ?? []
		const places = canvasId ? { canvasIds: [canvasId], projectIds: [] } : { canvasIds, projectIds: [projectId] }
		const jobs = await findUnderWay(places, await boardsOf(places))
		return jobs.filter((job) => !isUnordered(job) && !OWN_WORK.includes(job.type)).length
	},
)

setRemovalNote(async (places) => {
	const boards = await boardsOf(places)
	const jobs = [...(await findUnderWay(places, boards)), ...(await untakenByNodes(boards))]
	const left = jobs.map(({ id }) => id)
	for (const id of places.projectIds) left.push(...(await untakenByStoryboard(await findStoryboard(id))))
	await noteOrphans(left)
})
