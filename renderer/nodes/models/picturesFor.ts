import type { ModelCapability } from '#shared'
import { modelRecordOf, picturesTaken } from '#vendors'
import type { Runner } from './runners'

/** How many pictures are given to who makes the next one: as many as it takes, but no more than the settings say. */
export function picturesFor(runner: Runner, capability: ModelCapability): number {
	const { type, modelId = '', maxRefImages } = runner
	const taken = picturesTaken(runner, capability)
	// Nobody but its owner knows what a model without a record takes.
	if (maxRefImages) return modelRecordOf(type, modelId) ? Math.min(maxRefImages, taken) : maxRefImages
	return taken
}
