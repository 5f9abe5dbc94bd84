import * as z from 'zod'
import {
	defaultModelFor,
	givenFor,
	hasVendor,
	MissingVendorError,
	modelTaking,
	offerOf,
	ownRecordOf,
	tasksOf,
} from '#ai'
import {
	AI_TASKS,
	type AiTask,
	CAPABILITY_BY_TASK,
	Failure,
	type ModelCapability,
	reason,
	type TaskRoute,
} from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { routesFile } from '../../core/paths'
import { pluginVendorLacksKey } from './contributedVendors'
import { modelNameLookup } from './modelNameLookup'
import { adoptModels, isFilledByOwner } from './ownersModels'
import { servingModel } from './replacedModels'
import {
	ableModelOf,
	addressOf,
	defaultModelOf,
	isTaskReady,
	isTaskServed,
	listProviders,
	pluginVendorFor,
	providerIdForTask,
	providerTypeOf,
	switchedOffFor,
	switchedOffIds,
} from './store'

export const taskRouteSchema = z.object({
	task: z.enum(AI_TASKS),
	providerId: z.string().min(1),
	modelId: z.string().min(1),
})

const validRoutes = (stored: unknown[]): TaskRoute[] =>
	stored.flatMap((entry) => {
		const route = taskRouteSchema.safeParse(entry)
		return route.success ? [route.data] : []
	})

const changeRoutes = (change: (routes: TaskRoute[]) => TaskRoute[]): Promise<void> =>
	changeJsonList(routesFile, (stored, write) => write(change(validRoutes(stored))))

/**
 * The provider and the model that the user has set for each task. A route is left out if its model is gone for good or
 * its provider is switched off.
 */
export async function listRoutes(): Promise<TaskRoute[]> {
	const [nameOf, off] = await Promise.all([modelNameLookup(), switchedOffIds()])
	return validRoutes(await readJsonList(routesFile)).flatMap((route) => {
		const modelId = off.has(route.providerId) ? undefined : nameOf(route)
		return modelId ? [{ ...route, modelId }] : []
	})
}

export async function setRoute(route: TaskRoute): Promise<TaskRoute> {
	await changeRoutes((routes) => [...routes.filter(({ task }) => task !== route.task), route])
	return route
}

export const clearRoute = (task: AiTask): Promise<void> =>
	changeRoutes((routes) => routes.filter((route) => route.task !== task))

export interface Served {
	providerId: string
	modelId: string
	/** A route or the order names this model, so it counts as the user's choice. */
	isChosen: boolean
}

/**
 * Finds the provider and the model for a task. The user's route goes first, then a provider that can be asked now, then
 * a plugin's vendor.
 */
export async function resolveRoute(task: AiTask): Promise<{ providerId: string; modelId: string }> {
	const { providerId, modelId } = await findModelFor(task)
	return { providerId, modelId }
}

/** As `resolveRoute`, but can also find the model of a given `provider`. */
export async function findModelFor(task: AiTask, provider?: string): Promise<Served> {
	const route = (await listRoutes()).find((route) => route.task === task)
	if (route && (!provider || provider === route.providerId))
		return { providerId: route.providerId, modelId: route.modelId, isChosen: true }
	return (task === 'image-to-image' && (await findRedrawer(provider))) || (await findUsualServer(task, provider))
}

/**
 * The provider and the model for `text-to-image`, if the model also takes pictures. If only its stand-in takes them,
 * the stand-in is returned: see `modelTaking`.
 */
async function findRedrawer(provider?: string): Promise<Served | undefined> {
	const painter = await findModelFor('text-to-image', provider).catch(() => undefined)
	if (!painter) return undefined
	const type = await providerTypeOf(painter.providerId)
	const modelId = modelTaking(type, painter.modelId, 'references')
	return offerOf(type, modelId, 'Image').takes.includes('references') ? { ...painter, modelId } : undefined
}

const pluginVendorNamed = async (provider: string): Promise<string | undefined> =>
	(await listProviders()).some(({ id }) => id === provider) ? undefined : provider

async function pluginVendorInNeed(task: AiTask): Promise<string | undefined> {
	const vendor = (await isTaskReady(task)) ? undefined : await pluginVendorFor(task)
	// If neither the plugin's vendor nor the user's own provider can be asked, the error should name the user's own.
	return vendor && (await pluginVendorLacksKey(vendor)) && (await isTaskServed(task)) ? undefined : vendor
}

/**
 * The provider's first model with the capability. If none is known, asks its server again, which may have been off or
 * empty when the provider was switched on.
 */
async function ownersModelOf(providerId: string, capability: ModelCapability): Promise<string | undefined> {
	const known = await ableModelOf(providerId, capability)
	if (known) return known
	await adoptModels(providerId).catch(() => {})
	return await ableModelOf(providerId, capability)
}

async function findUsualServer(task: AiTask, provider?: string): Promise<Served> {
	const vendor = provider ? await pluginVendorNamed(provider) : await pluginVendorInNeed(task)
	if (vendor) return { providerId: vendor, modelId: vendor, isChosen: false }
	const ableOne = provider ? undefined : await switchedOffFor(task)
	if (ableOne) throw new MissingVendorError(reason('switchedOff', { provider: ableOne }))
	const capability = CAPABILITY_BY_TASK[task]
	const providerId = provider ?? (await providerIdForTask(task, capability))
	if (!providerId) {
		// No provider is enabled. If a switched-off one could do the task, `switchedOffFor` would have named it.
		const off = (await listProviders()).find(({ hasKey }) => hasKey)
		throw new MissingVendorError(off ? reason('noModel', { task, provider: off.type }) : reason('noProvider'))
	}
	const { type, baseURL } = await addressOf(providerId)
	if (!tasksOf(type).includes(task)) {
		const why = reason('noModel', { task, provider: type })
		// A `MissingVendorError` makes a job wait for plugins that are still loading, because one may bring a vendor for
		// the task. If the caller has chosen a vendor that is there already, waiting wouldn't help.
		throw provider && hasVendor(type) ? new Failure(why) : new MissingVendorError(why)
	}
	const usualModel = defaultModelFor({ type, baseURL }, capability)
	// A service that only uses a vendor's API may lack that vendor's usual model, so the provider's own list goes first.
	const isOtherService = !ownRecordOf({ type, baseURL })
	const firstListed = async () => {
		if (isFilledByOwner(type)) return await ownersModelOf(providerId, capability)
		return task === 'text' && !provider ? undefined : await defaultModelOf(providerId, capability)
	}
	const modelId =
		(usualModel && isOtherService && (await ableModelOf(providerId, capability, usualModel))) ||
		usualModel ||
		(await firstListed())
	if (!modelId) throw new Failure(reason('noModel', { task, provider: type }))
	const able = modelTaking(type, modelId, givenFor(task))
	return { providerId, modelId: await servingModel(providerId, able), isChosen: false }
}
