import { resolveRoute } from '../providers/routes'

interface TextModel {
	providerId?: string
	model?: string
}

/** Half a choice gives way to the text route, if there is one. */
export async function chooseTextModel({ providerId, model }: TextModel): Promise<TextModel> {
	if (providerId && model) return { providerId, model }
	const route = await resolveRoute('text').catch(() => undefined)
	return route ? { providerId: route.providerId, model: route.modelId } : { providerId, model }
}
