import * as z from 'zod'
import { defaultModelFor, givenFor, modelTaking, ownRecordOf, tasksOf } from '#ai'
import { AI_TASKS, type AiTask, type ModelCapability, reason, type TaskRoute } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { routesFile } from '../../core/paths'
import { pluginVendorFor } from './contributedVendors'
import { currentNames } from './currentNames'
import { ableModelOf, defaultModelOf, isTaskServed, providerIdForTask, resolveCredentials } from './store'

export const taskRouteSchema = z.object({
	task: z.enum(AI_TASKS),
	providerId: z.string().min(1),
	modelId: z.string().min(1),
})

const CAPABILITIES: Record<AiTask, ModelCapability> = {
	text: 'Text',
	'text-to-image': 'Image',
	'image-to-image': 'Image',
	'text-to-video': 'Video',
	'image-to-video': 'Video',
	'first-last-to-video': 'Video',
	'text-to-3d': '3D',
	'image-to-3d': '3D',
	'text-to-speech': 'Audio',
	'text-to-music': 'Music',
	lipsync: 'Audio',
}

const validRoutes = (stored: unknown[]): TaskRoute[] =>
	stored.flatMap((entry) => {
		const route = taskRouteSchema.safeParse(entry)
		return route.success ? [route.data] : []
	})

const changeRoutes = (change: (routes: TaskRoute[]) => TaskRoute[]): Promise<void> =>
	changeJsonList(routesFile, (stored, write) => write(change(validRoutes(stored))))

/** A route whose model is gone for good is none. */
export async function listRoutes(): Promise<TaskRoute[]> {
	const nameOf = await currentNames()
	return validRoutes(await readJsonList(routesFile)).flatMap((route) => {
		const modelId = nameOf(route)
		return modelId ? [{ ...route, modelId }] : []
	})
}

export async function setRoute(route: TaskRoute): Promise<TaskRoute> {
	await changeRoutes((routes) => [...routes.filter(({ task }) => task !== route.task), route])
	return route
}

export const clearRoute = (task: AiTask): Promise<void> =>
	changeRoutes((routes) => routes.filter((route) => route.task !== task))

/**
 * Who serves a task: as the user has set it, else a provider that is able to, with its vendor's usual model, else a
 * vendor that a plugin has brought.
 */
export async function resolveRoute(task: AiTask): Promise<{ providerId: string; modelId: string }> {
	const route = (await listRoutes()).find((route) => route.task === task)
	if (route) return { providerId: route.providerId, modelId: route.modelId }
	const vendor = (await isTaskServed(task)) ? undefined : pluginVendorFor(task)
	if (vendor) return { providerId: vendor, modelId: vendor }
	const capability = CAPABILITIES[task]
	const providerId = await providerIdForTask(task, capability)
	if (!providerId) throw new Error(reason('noProvider'))
	const { type, baseURL } = await resolveCredentials(providerId)
	if (!tasksOf(type).includes(task)) throw new Error(reason('noModel', { task, provider: type }))
	const usualModel = defaultModelFor({ type, baseURL }, capability)
	// A service that only speaks a vendor's language has none of that vendor's models but those that it lists.
	const isOtherService = !ownRecordOf({ type, baseURL })
	const modelId =
		(usualModel && isOtherService && (await ableModelOf(providerId, capability, usualModel))) ||
		usualModel ||
		(task === 'text' ? undefined : await defaultModelOf(providerId, capability))
	if (!modelId) throw new Error(reason('noModel', { task, provider: type }))
	return { providerId, modelId: modelTaking(type, modelId, givenFor(task)) }
}
