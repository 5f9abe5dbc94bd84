import * as z from 'zod'
import {
	DEFAULT_FIRST_LAST_VIDEO_MODELS,
	DEFAULT_IMAGE_MODELS,
	DEFAULT_IMAGE_TO_3D_MODELS,
	DEFAULT_IMAGE_TO_VIDEO_MODELS,
	DEFAULT_MUSIC_MODELS,
	DEFAULT_SPEECH_MODELS,
	DEFAULT_TEXT_MODELS,
	DEFAULT_TEXT_TO_3D_MODELS,
	DEFAULT_VIDEO_MODELS,
	tasksOf,
} from '#ai'
import { AI_TASKS, type AiTask, type ModelCapability, reason, type TaskRoute } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { routesFile } from '../../core/paths'
import { pluginVendorFor } from './contributedVendors'
import { ableModelOf, defaultModelOf, isTaskServed, providerIdForTask, resolveCredentials } from './store'

export const taskRouteSchema = z.object({
	task: z.enum(AI_TASKS),
	providerId: z.string().min(1),
	modelId: z.string().min(1),
})

interface TaskNeeds {
	capability: ModelCapability
	/** By vendor type, where the user has picked none. */
	defaultModels: Readonly<Partial<Record<string, string>>>
}

const TASK_NEEDS: Record<AiTask, TaskNeeds> = {
	text: { capability: 'Text', defaultModels: DEFAULT_TEXT_MODELS },
	'text-to-image': { capability: 'Image', defaultModels: DEFAULT_IMAGE_MODELS },
	'image-to-image': { capability: 'Image', defaultModels: DEFAULT_IMAGE_MODELS },
	'text-to-video': { capability: 'Video', defaultModels: DEFAULT_VIDEO_MODELS },
	'image-to-video': { capability: 'Video', defaultModels: DEFAULT_IMAGE_TO_VIDEO_MODELS },
	'first-last-to-video': { capability: 'Video', defaultModels: DEFAULT_FIRST_LAST_VIDEO_MODELS },
	'text-to-3d': { capability: '3D', defaultModels: DEFAULT_TEXT_TO_3D_MODELS },
	'image-to-3d': { capability: '3D', defaultModels: DEFAULT_IMAGE_TO_3D_MODELS },
	'text-to-speech': { capability: 'Audio', defaultModels: DEFAULT_SPEECH_MODELS },
	'text-to-music': { capability: 'Music', defaultModels: DEFAULT_MUSIC_MODELS },
	lipsync: { capability: 'Audio', defaultModels: {} },
}

const validRoutes = (stored: unknown[]): TaskRoute[] =>
	stored.flatMap((entry) => {
		const route = taskRouteSchema.safeParse(entry)
		return route.success ? [route.data] : []
	})

const changeRoutes = (change: (routes: TaskRoute[]) => TaskRoute[]): Promise<void> =>
	changeJsonList(routesFile, (stored, write) => write(change(validRoutes(stored))))

export const listRoutes = async (): Promise<TaskRoute[]> => validRoutes(await readJsonList(routesFile))

export async function setRoute(route: TaskRoute): Promise<TaskRoute> {
	await changeRoutes((routes) => [...routes.filter(({ task }) => task !== route.task), route])
	return route
}

export const clearRoute = (task: AiTask): Promise<void> =>
	changeRoutes((routes) => routes.filter((route) => route.task !== task))

const catalogDefaultModel = (task: AiTask, vendorType: string): string | undefined =>
	TASK_NEEDS[task].defaultModels[vendorType]

/**
 * Who serves a task: as the user has set it, else a provider that is able to, with its vendor's usual model, else a
 * vendor that a plugin has brought.
 */
export async function resolveRoute(task: AiTask): Promise<{ providerId: string; modelId: string }> {
	const route = (await listRoutes()).find((route) => route.task === task)
	if (route) return { providerId: route.providerId, modelId: route.modelId }
	const vendor = (await isTaskServed(task)) ? undefined : pluginVendorFor(task)
	if (vendor) return { providerId: vendor, modelId: vendor }
	const { capability } = TASK_NEEDS[task]
	const providerId = await providerIdForTask(task, capability)
	if (!providerId) throw new Error(reason('noProvider'))
	const { type, baseURL } = await resolveCredentials(providerId)
	if (!tasksOf(type).includes(task)) throw new Error(reason('noModel', { task, provider: type }))
	const usualModel = catalogDefaultModel(task, type)
	// A service that only speaks a vendor's language has none of that vendor's models but those that it lists.
	const isOtherService = baseURL !== undefined && providerId !== type
	const modelId =
		(usualModel && isOtherService && (await ableModelOf(providerId, capability, usualModel))) ||
		usualModel ||
		(task === 'text' ? undefined : await defaultModelOf(providerId, capability))
	if (!modelId) throw new Error(reason('noModel', { task, provider: type }))
	return { providerId, modelId }
}
