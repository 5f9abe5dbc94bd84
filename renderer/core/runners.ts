import { useEffect } from 'react'
import { create } from 'zustand'
import {
	type AiTask,
	type CanvasNode,
	contributedModels,
	errorText,
	type ModelRef,
	type PluginProviderContribution,
	type ProviderView,
} from '#shared'
import { findRunner, MEDIA_TASKS, type Runner } from '#vendors'
import { ipcClient } from './ipcClient'
import { knownName } from './locale'
import { onPush } from './pageBridge'

export interface KnownProvider extends ProviderView {
	/** The tasks that its vendor can do. Empty while the plugin that brings the vendor is off. */
	tasks: AiTask[]
}

interface KnownRunners {
	/** `undefined` until the first answer. */
	providers?: KnownProvider[]
	error?: string
	/** The model for each task, for nodes that have no model of their own. */
	routes: Partial<Record<AiTask, ModelRef>>
}

/** The providers and routes from the settings. They are kept up to date only while `followRunners` is active. */
export const useRunners = create<KnownRunners>()(() => ({ routes: {} }))

const asked = new Set<AiTask>()
let next: Promise<void> | undefined
/** Readings are numbered, because a slow answer may arrive after the answer to a newer reading. */
let lastAsked = 0
let lastAnswered = 0

/** Reads the providers, and the routes for pictures, films and `task`. Calls at the same moment share one reading. */
export function loadRunners(task?: AiTask): Promise<void> {
	if (task) asked.add(task)
	next ??= Promise.resolve().then(readRunners)
	return next
}

async function readRunners(): Promise<void> {
	const question = ++lastAsked
	const tasks = new Set<AiTask>([...MEDIA_TASKS, ...asked])
	asked.clear()
	next = undefined
	const [providers, routes] = await Promise.all([
		loadProviders().then(
			(providers) => ({ providers, error: undefined }),
			(error) => ({ error: errorText(error) }),
		),
		Promise.all(
			[...tasks].map(async (task) => [task, await ipcClient.routes.resolve.invoke(task).catch(() => undefined)]),
		),
	])
	const read = Object.fromEntries(routes)
	if (question < lastAnswered) return useRunners.setState((known) => ({ routes: { ...read, ...known.routes } }))
	lastAnswered = question
	useRunners.setState((known) => ({ ...providers, routes: { ...known.routes, ...read } }))
}

async function loadProviders(): Promise<KnownProvider[]> {
	const { list, tasks } = ipcClient.providers
	const [stored, tasksByVendor, contributions] = await Promise.all([
		list.invoke(),
		tasks.invoke(),
		ipcClient.plugins.listProviderContributions.invoke().catch(() => []),
	])
	const isStored = (vendor: string) => stored.some(({ id, type }) => id === vendor || type === vendor)
	const ofPlugins = contributions.filter(({ type }) => !isStored(type)).map(vendorOfPlugin)
	return [...stored, ...ofPlugins].map((provider) => ({ ...provider, tasks: tasksByVendor[provider.type] ?? [] }))
}

const vendorOfPlugin = (contribution: PluginProviderContribution): ProviderView => ({
	id: contribution.type,
	type: contribution.type,
	name: contribution.type,
	label: contribution.type,
	enabled: true,
	isDefault: false,
	hasKey: contribution.hasKey,
	models: contributedModels(contribution),
	updatedAt: '',
})

export function followRunners(task?: AiTask): () => void {
	const load = () => void loadRunners(task)
	load()
	return onPush('providers:changed', load)
}

export const isKnownProvider = (providerId: string): boolean =>
	useRunners.getState().providers?.some(({ id }) => id === providerId) === true

/** The provider and model for the node's next output, as far as they are known. */
export const runnerOf = (node: Pick<CanvasNode, 'data'>, task: AiTask, known = useRunners.getState()): Runner =>
	findRunner(node, task, known)

const offers = ({ enabled, models }: KnownProvider, modelId: string | undefined): boolean =>
	enabled && models.some((model) => model.enabled && model.modelId === modelId)

/**
 * The names of the providers whose models make something. Empty if that is only one provider, and no other one offers
 * the same model, because the model then tells whose account pays.
 */
export function usePayers(makers: readonly Partial<ModelRef>[]): string[] {
	useEffect(() => followRunners(), [])
	const { providers = [] } = useRunners()
	const ids = new Set(makers.map(({ providerId }) => providerId))
	const isOfferedElsewhere = ({ providerId, modelId }: Partial<ModelRef>) =>
		providers.some((provider) => provider.id !== providerId && offers(provider, modelId))
	if (ids.size < 2 && !makers.some(isOfferedElsewhere)) return []
	return providers.filter(({ id }) => ids.has(id)).map(({ name }) => knownName(name))
}
