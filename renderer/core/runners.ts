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
import { onPush } from './pageBridge'

export interface KnownProvider extends ProviderView {
	/** What its vendor can be asked for: nothing while the plugin that brings it is off. */
	tasks: AiTask[]
}

interface KnownRunners {
	/** Absent until the answer is there. */
	providers?: KnownProvider[]
	error?: string
	/** Who runs what has no model of its own. */
	routes: Partial<Record<AiTask, ModelRef>>
}

/** As the settings have it, while somebody follows them. */
export const useRunners = create<KnownRunners>()(() => ({ routes: {} }))

const asked = new Set<AiTask>()
let next: Promise<void> | undefined
/** Questions are numbered: a slow server holds up its own answer only, which may come after a newer one. */
let lastAsked = 0
let lastAnswered = 0

/** Asks who can run things, who makes pictures and films, and who runs this task: once for all that ask together. */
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

/** Who makes what the node asks for, as far as it is known. */
export const runnerOf = (node: Pick<CanvasNode, 'data'>, task: AiTask, known = useRunners.getState()): Runner =>
	findRunner(node, task, known)
