import { modelRecordOf, picturesIn } from '#vendors'

/** How many reference images a model takes, as far as that is known. */
export function maxRefImagesFor(modelId: string, type?: string): number | undefined {
	const offer = modelRecordOf(type, modelId)?.offer
	return offer && picturesIn(offer)
}
