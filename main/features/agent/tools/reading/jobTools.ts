/*
 * Tells agents how generations stand and which assets they have made. `job_status` joins stored
 * jobs with those that exist only as waiting chains or as part of a plan that still asks the user;
 * `list_assets` reads completed jobs and adds the labels of their nodes from the board. Both bring
 * the limit into the same range and drop empty members from their rows.
 */
import * as z from 'zod'
import { JOB_STATUSES, nodeDisplayName } from '#shared'
import { readBoardFile } from '../../../canvas/store'
import { pendingChains } from '../../../jobs/chains/pendingChains'
import { textsOf } from '../../../jobs/jobInput'
import { jobStore } from '../../../jobs/jobStore'
import { searchJobs } from '../../../jobs/searchJobs'
import { askedAboutJob, type JobState, jobsAskedAbout } from '../../plans/canvasPlans'
import { defineTool, succeed } from '../agentTool'
import { truncateToolPayload } from '../canvasText'
import { JOB_TYPE_BY_MODALITY, type Modality } from '../proposing/generationInput'
import { list, number, oneOf, outputOf, text } from '../schemas'

const MAX_ROWS = 50

/**
 * Brings a limit to a whole number from 1 to 50: 0 becomes 1, 2.9 becomes 2 and 80 becomes 50.
 */
const within = (limit: number): number => Math.min(MAX_ROWS, Math.max(1, Math.trunc(limit)))

/** Removes empty members from an answer, because some clients refuse `null` where a text is expected. */
const present = (fields: Record<string, unknown>): Record<string, unknown> =>
	Object.fromEntries(
		Object.entries(fields).filter(([, value]) => value !== undefined && value !== null && value !== ''),
	)

/**
 * These four members are required, so `rowOf` sets them directly and passes the optional ones
 * through `present`.
 */
const job = z.object({ id: text(), type: text(), status: oneOf(JOB_STATUSES), progress: number('0 to 100.') })

export const jobStatus = defineTool({
	name: 'job_status',
	description:
		"How generations stand: status, progress, error and result of jobs, by their ids, by their node, or the most recent ones. You are woken up when a generation that you started has ended and is on the canvas, so don't poll: use this when you missed that, or before you sum up what was made.",
	input: {
		jobIds: list(text(), 'At most 50 ids of jobs.').max(MAX_ROWS).optional(),
		nodeId: text('The id of a node: its newest jobs.').trim().optional(),
		limit: number('How many at most, when no ids are given: 10 unless you say so, at most 50.').optional(),
	},
	outputSchema: outputOf({ jobs: list(job) }),
	async run({ jobIds = [], nodeId, limit = 10 }, { sessionId }) {
		const most = within(limit)
		// The first place that knows the id wins. The store comes first, so a stored job is
		// reported with its stored state even if a chain or a plan knows the id as well.
		const find = async (id: string): Promise<JobState | undefined> =>
			(await jobStore.get(id)) ?? pendingChains.laterJob(id) ?? jobsAskedAbout().find((job) => job.id === id)
		const search = async (): Promise<JobState[]> => {
			const { rows } = await searchJobs('list', { limit: most, ...(nodeId && { nodeId }) })
			// Jobs that plans ask about come before the stored ones and count towards the limit:
			// with a limit of 10 and 3 of them, at most 7 stored rows follow. An empty `nodeId`
			// filters nothing, here as in the search above.
			return [...jobsAskedAbout().filter((job) => !nodeId || job.nodeId === nodeId), ...rows].slice(0, most)
		}
		// With ids, `nodeId` and `limit` have no effect. An empty list of ids counts as none.
		const jobs = jobIds.length > 0 ? await Promise.all(jobIds.map(find)) : await search()
		return succeed({ jobs: jobs.flatMap((job) => (job ? [rowOf(job, sessionId)] : [])) })
	},
})

/**
 * `present` keeps zeros, so `attempts: 0` stays in the row. The session's id is needed for the
 * note, and the result is shortened because it can be long.
 */
const rowOf = (job: JobState, sessionId?: string) => ({
	id: job.id,
	type: job.type,
	status: job.status,
	progress: job.progress,
	...present({ note: askedAboutJob(job.id, sessionId) }),
	...present({ nodeId: job.nodeId, providerId: job.providerId, modelId: job.modelId, error: job.error }),
	...present({ attempts: job.attempts, createdAt: job.createdAt }),
	...present({ startedAt: job.startedAt, finishedAt: job.finishedAt }),
	...(job.result && { result: truncateToolPayload(job.result) }),
})

/**
 * Taken from the map of job types, so a modality that is added there can be asked for here too.
 */
const ASSET_KINDS = Object.keys(JOB_TYPE_BY_MODALITY) as Modality[]
const ASSETS_NOTE =
	'assetUrls / fileIds reference generated assets; the same values appear in node data.imageUrl and can be passed as imageAssetUrl / refAssetUrls.'

const asset = z.object({
	kind: text(),
	assetUrls: list(text()),
	fileIds: list(text()),
	nodeId: text().optional(),
	nodeLabel: text().optional(),
	finishedAt: number('Milliseconds since 1970.').optional(),
})

export const listAssets = defineTool({
	name: 'list_assets',
	description:
		'The images, videos, sounds and songs that were generated last, with their asset URLs and file ids and the nodes that they are on. Use the URLs with the video tools, or as imageAssetUrl or refAssetUrls of generate_media. For media that was not made in this app, ask the user to upload it first.',
	input: {
		kind: oneOf(ASSET_KINDS, 'Only assets of this kind.').optional(),
		limit: number('How many at most: 20 unless you say so, at most 50.').optional(),
	},
	outputSchema: outputOf({ assets: list(asset), note: text().optional() }),
	async run({ kind, limit = 20 }, { canvasId }) {
		const most = within(limit)
		const types = (kind ? [kind] : ASSET_KINDS).map((name) => JOB_TYPE_BY_MODALITY[name])
		// Each type is searched with the full limit, because the newest jobs may all be of one
		// type. With 20 and four kinds, up to 80 rows arrive, of which 20 are kept.
		const pages = await Promise.all(types.map((type) => searchJobs('list', { type, status: 'completed', limit: most })))
		// The pages come one type after another, so they must be sorted together before the list
		// is cut.
		const jobs = pages.flatMap(({ rows }) => rows).sort((a, b) => b.createdAt - a.createdAt)
		const nodes = (await readBoardFile(canvasId))?.nodes ?? []
		// A node that is no longer on the board has no entry here. Its asset is still listed with
		// the `nodeId`, but without a label.
		const labels = new Map(nodes.map((node) => [node.id, nodeDisplayName(node)]))
		// The limit counts jobs, not assets: a completed job without a URL or file id takes a
		// place and is then left out.
		const assets = jobs.slice(0, most).flatMap(({ type, nodeId, providerId, modelId, result, finishedAt }) => {
			const [assetUrls, fileIds] = [textsOf(result?.assetUrls), textsOf(result?.fileIds)]
			if (assetUrls.length + fileIds.length === 0) return []
			const known = { nodeId, nodeLabel: nodeId && labels.get(nodeId), providerId, modelId, finishedAt }
			return [{ kind: type.replace('_gen', ''), assetUrls, fileIds, ...present(known) }]
		})
		return succeed({ assets, note: ASSETS_NOTE })
	},
})
