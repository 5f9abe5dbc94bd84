import { Failure, reason } from '#shared'
import { modelRecordOf } from './vendors'

/** Vendors are not asked for what they would refuse. */
export function assertReferences(type: string, modelId: string, count: number): void {
	const limit = modelRecordOf(type, modelId)?.offer?.references.images
	if (limit === undefined || count <= limit) return
	throw new Failure(reason('fewerReferences', { model: modelId, limit, count }))
}
