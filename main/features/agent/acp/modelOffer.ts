/** The part of an agent's answer that is about its models. Agents list them in `models` or in `configOptions`. */
interface Offer {
	models?: { availableModels?: { modelId?: unknown }[]; currentModelId?: unknown }
	configOptions?: ConfigOption[]
	model?: unknown
}

interface ConfigOption {
	id?: unknown
	configId?: unknown
	category?: unknown
	currentValue?: unknown
	options?: Choice[]
	values?: Choice[]
}

/** A model, or a group of models. */
interface Choice {
	value?: unknown
	options?: Choice[]
}

interface ModelOffer {
	models: string[]
	current?: string
	/** The id of the agent's setting for the model; `undefined` if "session/set_model" changes the model. */
	configId?: string
}

const textOf = (value: unknown): string | undefined => (typeof value === 'string' && value ? value : undefined)
const listOf = <Item>(value: Item[] | undefined): Item[] => (Array.isArray(value) ? value : [])
const valuesOf = (choices: Choice[] | undefined): string[] =>
	listOf(choices).flatMap(({ value, options }) => textOf(value) ?? valuesOf(options))

const idOf = ({ configId, id }: ConfigOption): string | undefined => textOf(configId) ?? textOf(id)

export function readModelOffer(answer: unknown): ModelOffer {
	const { models, configOptions, model } = (answer ?? {}) as Offer
	const setting = listOf(configOptions).find((option) => option.category === 'model' || idOf(option) === 'model')
	const listed = listOf(models?.availableModels).flatMap(({ modelId }) => textOf(modelId) ?? [])
	const offered = [listed, valuesOf(setting?.options), valuesOf(setting?.values)]
	return {
		models: offered.find((list) => list.length > 0) ?? [],
		current: textOf(models?.currentModelId) ?? textOf(setting?.currentValue) ?? textOf(model),
		configId: setting && (idOf(setting) ?? 'model'),
	}
}
