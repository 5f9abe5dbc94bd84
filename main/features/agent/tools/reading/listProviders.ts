/*
 * Lists the services that are switched on, with their enabled models, and the routes that apply
 * when no model is named. A modality narrows the models first and then drops the services that
 * have none left. What a model can be asked for is put into words by `offerInWords`.
 */
import * as z from 'zod'
import type { ModelCapability } from '#shared'
import { listRoutes } from '../../../providers/routes'
import { listProviders as readProviders } from '../../../providers/store'
import { defineTool, succeed } from '../agentTool'
import { flag, list, oneOf, outputOf, text } from '../schemas'
import { offerInWords } from './offerInWords'

/**
 * Translates the agent's words into the capabilities that models are stored with. `satisfies`
 * checks the values but keeps the exact keys, from which `MODALITIES` gets its type.
 */
const CAPABILITIES = {
	text: 'Text',
	image: 'Image',
	video: 'Video',
	audio: 'Audio',
	music: 'Music',
} as const satisfies Record<string, ModelCapability>

export const MODALITIES = Object.keys(CAPABILITIES) as (keyof typeof CAPABILITIES)[]

const NOTE =
	'generate_media / propose_canvas_ops accept providerId + model from this list. Providers without a key will fail at request time — prefer ones with hasKey:true, or the routes shown.'

const model = z.object({ modelId: text(), name: text().optional(), caps: list(text()), offers: text().optional() })
const provider = z.object({
	id: text(),
	type: text(),
	name: text(),
	isDefault: flag().optional(),
	hasKey: flag().optional(),
	models: list(model),
})
const route = z.object({ task: text(), providerId: text(), modelId: text() })

export const listProviders = defineTool({
	name: 'list_providers',
	description:
		'The AI services that the user has set up, with their enabled models and what each can make and be asked for, and the routes: which service and model serve a task when you name none. Take the ids from here instead of guessing. You rarely need to name a model at all.',
	input: { modality: oneOf(MODALITIES, 'Only services with a model that makes this.').optional() },
	outputSchema: outputOf({ providers: list(provider), routes: list(route), note: text().optional() }),
	async run({ modality }) {
		// Stays `undefined` without a modality, and both filters on it below then let everything
		// pass. A service without enabled models is therefore listed with an empty `models`,
		// whereas asking for `image` would drop it.
		const capability = modality && CAPABILITIES[modality]
		const [providers, routes] = await Promise.all([readProviders(), listRoutes()])
		const listed = providers
			.filter(({ enabled }) => enabled)
			.map(({ id, type, name, isDefault, hasKey, models }) => ({
				id,
				type,
				name,
				isDefault,
				hasKey,
				models: models
					.filter(({ enabled, caps }) => enabled && (!capability || caps.includes(capability)))
					.map((model) => {
						const { modelId, name, caps } = model
						// The service's type is passed along with the model, and a model without
						// any offers gets no such member.
						const offers = offerInWords(type, model)
						return { modelId, ...(name && { name }), caps, ...(offers && { offers }) }
					}),
			}))
			.filter(({ models }) => !capability || models.length > 0)
		return succeed({ providers: listed, routes, note: NOTE })
	},
})
