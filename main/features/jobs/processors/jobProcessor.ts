import type { AsyncMediaAdapter } from '#ai'
import type { JobInput } from '../jobInput'

export interface JobBackend<Request = unknown> {
	backend: AsyncMediaAdapter<Request>
	providerId: string
	modelId: string
}

/** What the engine knows of a job type. */
export interface JobProcessor<Request = unknown> {
	/** Looked up afresh for each step of a job: keys and addresses may have changed. */
	resolve(input: JobInput): Promise<JobBackend<Request>>
	buildReq(input: JobInput): Promise<Request>
}
