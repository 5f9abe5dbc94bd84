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

/** All that decides what a node asks of the vendors, whoever has it generated. */
export interface Wish {
	node: Pick<CanvasNode, 'data' | 'description' | 'label'>
	/** Just written; without it the node's own counts. */
	prompt?: string
	material: Material
	runners: KnownRunners
}

/** As the settings have it. */
export interface KnownRunners {
	providers?: readonly (Pick<ProviderView, 'id' | 'type' | 'enabled'> & {
		models: readonly Pick<ProviderModel, 'modelId' | 'maxRefImages'>[]
	})[]
	/** Who runs what has no model of its own. */
	routes: Partial<Record<AiTask, ModelRef>>
}

/** Whose routes decide what is asked for pictures and films: what is given depends on who takes it. */
export const MEDIA_TASKS = [
	...(['text-to-image', 'image-to-image', 'text-to-video', 'image-to-video', 'first-last-to-video'] as const),
]

export interface Runner extends Partial<ModelRef> {
	/** The vendor type of its provider. */
	type?: string
	/** The most references that the settings let it have. */
	maxRefImages?: number
}

/** What the node is to be made with. Nobody's choice where the provider is switched off: nothing new goes there. */
export function chosenModelOf(
	node: Pick<CanvasNode, 'data'>,
	{ providers }: Pick<KnownRunners, 'providers'>,
): Partial<ModelRef> {
	const chosen = nodeModelRef(node)
	return providers?.find(({ id }) => id === chosen.providerId)?.enabled === false ? {} : chosen
}

/** Who makes what the node asks for: the chosen model, else that of the task's route, as far as it is known. */
export function findRunner(node: Pick<CanvasNode, 'data'>, task: AiTask, { providers, routes }: KnownRunners): Runner {
	const chosen = chosenModelOf(node, { providers })
	// Who has chosen a model alone leaves its provider to the route.
	const runner = chosen.providerId ? chosen : { ...routes[task], ...definedOnly(chosen) }
	const { type, models } = providers?.find(({ id }) => id === runner.providerId) ?? {}
	const { maxRefImages } = models?.find(({ modelId }) => modelId === runner.modelId) ?? {}
	return { ...runner, type, maxRefImages }
}

/** How many pictures are given to who makes the next one: as many as it takes, but no more than the settings say. */
export function picturesFor(runner: Runner, capability: ModelCapability): number {
	const { type, modelId = '', maxRefImages } = runner
	const taken = picturesTaken(runner, capability)
	// Nobody but its owner knows what a model without a record takes.
	if (maxRefImages) return modelRecordOf(type, modelId) ? Math.min(maxRefImages, taken) : maxRefImages
	return taken
}

/** What the node asks for: its prompt, else its description, else its label. */
export const promptOf = ({ prompt, node: { data, description, label } }: Wish): string =>
	prompt ?? textOf(data?.prompt) ?? (description || label || '')
