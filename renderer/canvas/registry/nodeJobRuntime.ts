import type { CanvasNode } from '#shared'
import type { NodeTypeDef } from '../../contributions/nodeTypeDef'
import { listNodeDefs, registerNodeDef } from './nodeRegistry'

export const JOB_POLL_INTERVAL_MS = 1200

export interface JobProgress {
	/** `unknown` when there is no such job. */
	status: string
	progress: number
	error?: string | null
}

export type JobEvent = 'progress' | 'done' | 'error'

/** The jobs procedures that nodes are run with. */
export interface JobsClient {
	enqueue: {
		invoke(job: {
			type: string
			nodeId: string
			prompt: string
			providerId?: string
			model?: string
			count?: number
		}): Promise<{ jobId: string }>
	}
	get: { invoke(jobId: string): Promise<Partial<JobProgress> | null> }
	cancel: { invoke(jobId: string): Promise<unknown> }
}

/** Starts, watches and cancels the generation jobs of nodes, for plugins. */
export const createNodeJobRuntime = (jobs: JobsClient) => ({
	runtime: {
		async execute({ id, data = {} }: Pick<CanvasNode, 'id' | 'data'>): Promise<string> {
			const given = Object.entries({ providerId: data.providerId, model: data.model, count: data.count })
			const { jobId } = await jobs.enqueue.invoke({
				type: String(data.jobType || data.type || 'image_gen'),
				nodeId: id,
				prompt: String(data.prompt ?? ''),
				...Object.fromEntries(given.filter(([, value]) => value !== undefined && value !== null)),
			})
			return jobId
		},
		async cancel(jobId: string): Promise<void> {
			await jobs.cancel.invoke(jobId)
		},
		getProgress: (jobId: string): Promise<JobProgress> => getJobProgress(jobs, jobId),
		/** Asks for the job's progress until the job ends or a request fails. The returned function stops the watch. */
		on(jobId: string, event: JobEvent, listener: (progress: JobProgress) => void): () => void {
			let timer: ReturnType<typeof setTimeout>
			let isStopped = false
			const poll = async () => {
				const progress = await getJobProgress(jobs, jobId).catch(() => undefined)
				if (!progress || isStopped) return
				const lastEvents = LAST_EVENTS.get(progress.status)
				if (!lastEvents) timer = setTimeout(poll, JOB_POLL_INTERVAL_MS)
				if ((lastEvents ?? ['progress']).includes(event)) listener(progress)
			}
			timer = setTimeout(poll, JOB_POLL_INTERVAL_MS)
			return () => {
				isStopped = true
				clearTimeout(timer)
			}
		},
		list: () => listNodeDefs().map(({ type, runtime }) => (typeof runtime === 'string' ? { type, runtime } : { type })),
		register: (def: NodeTypeDef): void => registerNodeDef(def),
	},
})

async function getJobProgress(jobs: JobsClient, jobId: string): Promise<JobProgress> {
	const job = await jobs.get.invoke(jobId)
	if (!job) return { status: 'unknown', progress: 0 }
	return { status: job.status || 'unknown', progress: job.progress ?? 0, error: job.error }
}

/** The events of a job's last poll, by the status that ends the polling. */
const LAST_EVENTS = new Map<string, JobEvent[]>([
	['completed', ['progress', 'done']],
	['failed', ['error', 'progress']],
	['unknown', ['progress']],
])
