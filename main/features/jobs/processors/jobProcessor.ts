import type { AsyncMediaAdapter } from '#ai'
import type { ModelRef } from '#shared'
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
	 * models that its vendor has refused so far: it gets another one, or fails with what people should know. No other
	 * provider than the `agreed` one gets it.
	 */
	resolve(input: JobInput, refused?: RefusedModel[], agreed?: ModelRef): Promise<JobBackend<Request>>
	/** The provider and the model that an order would go to now. Its price is theirs. */
	findMaker(input: JobInput): Promise<Maker & ModelRef>
	buildReq(input: JobInput): Promise<Request>
}

/** The same, but `undefined` where no provider can be asked. The job says why once it is its turn. */
export async function findMakerNow(
	processor: JobProcessor | undefined,
	input: JobInput,
): Promise<(Maker & ModelRef) | undefined> {
	return await processor?.findMaker(input).catch(() => undefined)
}
