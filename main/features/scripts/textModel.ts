import { type Choice, findMaker } from '../providers/findServing'

interface TextModel extends Pick<Choice, 'providerId' | 'isAgreed'> {
	model?: string
}

/**
 * The provider and the model that read all scenes of a screenplay. Half a choice gives way to the text route. Once reading has
 * begun no other provider takes over, because a user who has chosen Ollama pays nothing, and sends the text to nobody.
 */
export async function chooseTextModel({ providerId, model }: TextModel): Promise<TextModel> {
	const choice = providerId && model ? { providerId, modelId: model } : {}
	const maker = await findMaker('text', choice, 'words').catch(() => undefined)
	return maker ? { providerId: maker.providerId, model: maker.modelId, isAgreed: true } : { providerId, model }
}
