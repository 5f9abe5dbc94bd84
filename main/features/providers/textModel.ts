import { type Choice, findMaker } from './findServing'

export interface TextModel extends Pick<Choice, 'providerId' | 'isAgreed'> {
	model?: string
}

/**
 * Chooses the provider and the model that read all scenes of a screenplay. If only one of them is given, the usual
 * choice for texts counts. No other provider takes over later. Otherwise a text that Ollama has begun to read could
 * suddenly cost money and leave this computer.
 */
export async function chooseTextModel({ providerId, model }: TextModel): Promise<TextModel> {
	const choice = providerId && model ? { providerId, modelId: model } : {}
	const maker = await findMaker('text', choice, 'words').catch(() => undefined)
	return maker ? { providerId: maker.providerId, model: maker.modelId, isAgreed: true } : { providerId, model }
}
