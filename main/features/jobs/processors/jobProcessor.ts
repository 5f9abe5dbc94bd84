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

/** How the orders of one job type are prepared and sent. */
export interface JobProcessor<Request = unknown> {
	/**
	 * Finds the provider and the model, anew for each step of a job because keys and addresses may have changed.
	 * `refused` lists the models that the vendor has refused for this order. A successor replaces them, or an error tells
	 * the user what to do. `agreed` names the provider whose price the user has seen. No other provider replaces it.
	 */
	resolve(input: JobInput, refused?: RefusedModel[], agreed?: ModelRef): Promise<JobBackend<Request>>
	/** The provider and the model that an order would go to now. They decide its price. */
	findMaker(input: JobInput): Promise<Maker & ModelRef>
	buildReq(input: JobInput): Promise<Request>
}

/** Like `findMaker`, but `undefined` if no provider can be asked. The job itself will say why when it is its turn. */
export async function findMakerNow(
	processor: JobProcessor | undefined,
	input: JobInput,
): Promise<(Maker & ModelRef) | undefined> {
	return await processor?.findMaker(input).catch(() => undefined)
}
