import { Failure, reason } from '#shared'
import { modelRecordOf } from './vendors'

/** Throws if an order has more references than the model's record allows. */
export function assertReferences(type: string, modelId: string, count: number): void {
	const limit = modelRecordOf(type, modelId)?.offer?.references.images
	if (limit === undefined || count <= limit) return
	throw new Failure(reason('fewerReferences', { model: modelId, limit, count }))
}
