import type { ModelCapability } from '#shared'
import { listRoutes } from '../../../providers/routes'
import { listProviders as readProviders } from '../../../providers/store'
import { type AgentTool, fail, succeed } from '../agentTool'
import { flag, inputOf, list, oneOf, outputOf, record, text } from '../schemas'
import { offerInWords } from './offerInWords'

const CAPABILITIES = new Map<string, ModelCapability>([
	['text', 'Text'],
	['image', 'Image'],
	['video', 'Video'],
	['audio', 'Audio'],
	['music', 'Music'],
])

export const MODALITIES = [...CAPABILITIES.keys()]

const NOTE =
	'generate_media / propose_canvas_ops accept providerId + model from this list. Providers without a key will fail at request time — prefer ones with hasKey:true, or the routes shown.'

const model = record({ modelId: text(), name: text(), caps: list(text()), offers: text() }, ['modelId', 'caps'])
const provider = record(
	{ id: text(), type: text(), name: text(), isDefault: flag(), hasKey: flag(), models: list(model) },
	['id', 'type', 'name', 'models'],
)
const route = record({ task: text(), providerId: text(), modelId: text() }, ['task', 'providerId', 'modelId'])

export const listProviders: AgentTool = {
	name: 'list_providers',
	description:
		'The AI services that the user has set up, with their enabled models, what each can make and be asked for, and the routes: which service and model serve a task when you name none. Take the ids from here instead of guessing. You rarely need to name a model at all.',
	inputSchema: inputOf({ modality: oneOf(MODALITIES, 'Only services with a model that makes this.') }),
	outputSchema: outputOf({ providers: list(provider), routes: list(route), note: text() }, ['providers', 'routes']),
	async run({ modality }) {
		const capability = typeof modality === 'string' ? CAPABILITIES.get(modality) : undefined
		if (typeof modality === 'string' && !capability) return fail(`unknown modality "${modality}"`)
		const [providers, routes] = await Promise.all([readProviders(), listRoutes()])
		const listed = providers
			.filter(({ enabled }) => enabled)
			.map(({ id, type, name, isDefault, hasKey, models }) => ({
				...{ id, type, name, isDefault, hasKey },
				models: models
					.filter(({ enabled, caps }) => enabled && (!capability || caps.includes(capability)))
					.map((model) => {
						const { modelId, name, caps } = model
						const offers = offerInWords(type, model)
						return { modelId, ...(name && { name }), caps, ...(offers && { offers }) }
					}),
			}))
			.filter(({ models }) => !capability || models.length > 0)
		return succeed({ providers: listed, routes, note: NOTE })
	},
}
