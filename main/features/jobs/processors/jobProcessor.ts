import type { AsyncMediaAdapter } from '#ai'
import type { RefusedModel } from '../../providers/findServing'
import type { Maker } from '../costs'
import type { JobInput } from '../jobInput'

export interface JobBackend<Request = unknown> {
	backend: AsyncMediaAdapter<Request>
	providerId: string
	modelId: string
}

/** What the engine knows of a job type. */
export interface JobProcessor<Request = unknown> {
	/**
	 * Looked up afresh for each step of a job: keys and addresses may have changed. An order that is to go out brings the
	 * models that its vendor has refused so far: it gets another one, or fails with what people should know.
	 */
	resolve(input: JobInput, refused?: RefusedModel[]): Promise<JobBackend<Request>>
	/** Who would be asked, for its price. */
	findMaker(input: JobInput): Promise<Maker>
	buildReq(input: JobInput): Promise<Request>
}
