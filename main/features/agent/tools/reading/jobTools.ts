import { JOB_STATUSES, type JobRecord } from '#shared'
import { readBoardFile } from '../../../canvas/store'
import { pendingChains } from '../../../jobs/chains/pendingChains'
import { textsOf } from '../../../jobs/jobInput'
import { jobStore } from '../../../jobs/jobStore'
import { searchJobs } from '../../../jobs/searchJobs'
import { type AgentTool, fail, succeed } from '../agentTool'
import { truncateToolPayload } from '../canvasText'
import { JOB_TYPE_BY_MODALITY } from '../proposing/generationInput'
import { inputOf, list, number, oneOf, outputOf, record, text } from '../schemas'

const MAX_ROWS = 50

const limitOf = (value: unknown, usual: number): number =>
	typeof value === 'number' && Number.isFinite(value) ? Math.min(MAX_ROWS, Math.max(1, Math.trunc(value))) : usual

/** An answer must not hold what isn't there: where a text is expected, clients refuse null. */
const present = (fields: Record<string, unknown>): Record<string, unknown> =>
	Object.fromEntries(
		Object.entries(fields).filter(([, value]) => value !== undefined && value !== null && value !== ''),
	)

const job = record({ id: text(), type: text(), status: oneOf(JOB_STATUSES), progress: number('0 to 100.') }, [
	...['id', 'type', 'status', 'progress'],
])

export const jobStatus: AgentTool = {
	name: 'job_status',
	description:
		"How generations stand: status, progress, error and result of jobs, by their ids, by their node, or the most recent ones. You are woken up when a generation that you started has ended, so don't poll: use this when you missed that, or before you sum up what was made.",
	inputSchema: inputOf({
		jobIds: { ...list(text(), 'At most 50 ids of jobs.'), maxItems: MAX_ROWS },
		nodeId: text('The id of a node: its newest jobs.'),
		limit: number('How many at most, when no ids are given: 10 unless you say so, at most 50.'),
	}),
	outputSchema: outputOf({ jobs: list(job) }, ['jobs']),
	async run({ jobIds, nodeId, limit }) {
		const ids = textsOf(jobIds).slice(0, MAX_ROWS)
		const wanted = typeof nodeId === 'string' ? nodeId.trim() : ''
		const jobs =
			ids.length > 0
				? (await Promise.all(ids.map(async (id) => (await jobStore.get(id)) ?? pendingChains.laterJob(id)))).flatMap(
						(found) => found ?? [],
					)
				: (await searchJobs('list', { limit: limitOf(limit, 10), ...(wanted && { nodeId: wanted }) })).rows
		return succeed({ jobs: jobs.map(rowOf) })
	},
}

const rowOf = (job: JobRecord) => ({
	...{ id: job.id, type: job.type, status: job.status, progress: job.progress },
	...present({ nodeId: job.nodeId, providerId: job.providerId, modelId: job.modelId, error: job.error }),
	...{ attempts: job.attempts, createdAt: job.createdAt },
	...present({ startedAt: job.startedAt, finishedAt: job.finishedAt }),
	...(job.result && { result: truncateToolPayload(job.result) }),
})

const ASSETS_NOTE =
	'assetUrls / fileIds reference generated assets; the same values appear in node data.imageUrl and can be passed as imageAssetUrl / refAssetUrls.'

const asset = record(
	{
		...{ kind: text(), assetUrls: list(text()), fileIds: list(text()) },
		...{ nodeId: text(), nodeLabel: text(), finishedAt: number('Milliseconds since 1970.') },
	},
	['kind', 'assetUrls', 'fileIds'],
)

export const listAssets: AgentTool = {
	name: 'list_assets',
	description:
		'The images, videos, sounds and songs that were generated last, with their asset URLs and file ids and the nodes that they are on. Use the URLs with the video tools, or as imageAssetUrl or refAssetUrls of generate_media. For media that was not made in this app, ask the user to upload it first.',
	inputSchema: inputOf({
		kind: oneOf(Object.keys(JOB_TYPE_BY_MODALITY), 'Only assets of this kind.'),
		limit: number('How many at most: 20 unless you say so, at most 50.'),
	}),
	outputSchema: outputOf({ assets: list(asset), note: text() }, ['assets']),
	async run({ kind, limit }, { canvasId }) {
		const chosen =
			typeof kind === 'string' ? Object.entries(JOB_TYPE_BY_MODALITY).filter(([name]) => name === kind) : undefined
		if (chosen?.length === 0) return fail(`unknown kind "${kind}" (image | video | audio | music)`)
		const most = limitOf(limit, 20)
		const types = (chosen ?? Object.entries(JOB_TYPE_BY_MODALITY)).map(([, type]) => type)
		const pages = await Promise.all(types.map((type) => searchJobs('list', { type, status: 'completed', limit: most })))
		const jobs = pages.flatMap(({ rows }) => rows).sort((a, b) => b.createdAt - a.createdAt)
		const nodes = (await readBoardFile(canvasId))?.nodes ?? []
		const labels = new Map(nodes.map(({ id, label }) => [id, label]))
		const assets = jobs.slice(0, most).flatMap(({ type, nodeId, providerId, modelId, result, finishedAt }) => {
			const [assetUrls, fileIds] = [textsOf(result?.assetUrls), textsOf(result?.fileIds)]
			if (assetUrls.length + fileIds.length === 0) return []
			const known = { nodeId, nodeLabel: nodeId && labels.get(nodeId), providerId, modelId, finishedAt }
			return [{ kind: type.replace('_gen', ''), assetUrls, fileIds, ...present(known) }]
		})
		return succeed({ assets, note: ASSETS_NOTE })
	},
}
