import {
	type AiTask,
	type CanvasNode,
	definedOnly,
	type Material,
	type ModelCapability,
	type ModelRef,
	nodeModelRef,
	type ProviderModel,
	type ProviderView,
	textOf,
} from '#shared'
import { picturesTaken } from '../offers'
import { modelRecordOf } from '../vendors'

/** All that decides what a node orders, whether a user or an agent starts it. */
export interface Wish {
	node: Pick<CanvasNode, 'data' | 'description' | 'label'>
	/** A new prompt that the node doesn't have yet. If it is `undefined`, the node's own prompt is used. */
	prompt?: string
	material: Material
	runners: KnownRunners
}

/** The providers and routes from the settings. */
export interface KnownRunners {
	providers?: readonly (Pick<ProviderView, 'id' | 'type' | 'enabled'> & {
		models: readonly Pick<ProviderModel, 'modelId' | 'maxRefImages'>[]
	})[]
	/** The model for each task, for nodes that have no model of their own. */
	routes: Partial<Record<AiTask, ModelRef>>
}

/**
 * The tasks whose routes must be known before a picture or film is ordered, because the model decides how many
 * references the order can have.
 */
export const MEDIA_TASKS = [
	...(['text-to-image', 'image-to-image', 'text-to-video', 'image-to-video', 'first-last-to-video'] as const),
]

export interface Runner extends Partial<ModelRef> {
	/** The vendor type of its provider. */
	type?: string
	/** The most references that the user's settings allow for this model. */
	maxRefImages?: number
}

/** The model that was chosen for the node. Empty if its provider is off, because nothing new is ordered there. */
export function chosenModelOf(
	node: Pick<CanvasNode, 'data'>,
	{ providers }: Pick<KnownRunners, 'providers'>,
): Partial<ModelRef> {
	const chosen = nodeModelRef(node)
	return providers?.find(({ id }) => id === chosen.providerId)?.enabled === false ? {} : chosen
}

/** The provider and model for the node's next output: the chosen ones, else those of the task's route. */
export function findRunner(node: Pick<CanvasNode, 'data'>, task: AiTask, { providers, routes }: KnownRunners): Runner {
	const chosen = chosenModelOf(node, { providers })
	// The node may name a model without a provider. The provider then comes from the task's route.
	const runner = chosen.providerId ? chosen : { ...routes[task], ...definedOnly(chosen) }
	const { type, models } = providers?.find(({ id }) => id === runner.providerId) ?? {}
	const { maxRefImages } = models?.find(({ modelId }) => modelId === runner.modelId) ?? {}
	return { ...runner, type, maxRefImages }
}

/** How many pictures an order can contain: as many as the model takes, but no more than the settings allow. */
export function picturesFor(runner: Runner, capability: ModelCapability): number {
	const { type, modelId = '', maxRefImages } = runner
	const taken = picturesTaken(runner, capability)
	// For a model without a record only the limit from the settings counts, because no other one is known.
	if (maxRefImages) return modelRecordOf(type, modelId) ? Math.min(maxRefImages, taken) : maxRefImages
	return taken
}

/** What the node asks for: its prompt, else its description, else its label. */
export const promptOf = ({ prompt, node: { data, description, label } }: Wish): string =>
	prompt ?? textOf(data?.prompt) ?? (description || label || '')
