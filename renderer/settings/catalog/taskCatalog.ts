import { AI_TASKS, type AiTask, CAPABILITY_BY_TASK, type ModelCapability, modelsFor } from '#shared'
import { storedLocaleText } from '../../core/locale'
import type { ProviderEntry } from './providerEntry'

export interface TaskCatalogEntry {
	task: AiTask
	label: string
	desc: string
	/** What a model must be able to do. */
	cap: ModelCapability
	color: string
	/** A short sign for the task. */
	badge: string
}

const LOOKS: Record<AiTask, Pick<TaskCatalogEntry, 'color' | 'badge'>> = {
	text: { color: '#8b5cf6', badge: 'T' },
	'text-to-image': { color: '#ff7a4d', badge: 'T2I' },
	'image-to-image': { color: '#ff7a4d', badge: 'I2I' },
	'text-to-video': { color: '#5ee3f5', badge: 'T2V' },
	'image-to-video': { color: '#4dc8e0', badge: 'I2V' },
	'first-last-to-video': { color: '#4dc8e0', badge: 'FL2V' },
	'text-to-3d': { color: '#a78bfa', badge: 'T3D' },
	'image-to-3d': { color: '#a78bfa', badge: 'I3D' },
	'text-to-speech': { color: '#6bdb95', badge: 'A' },
	'text-to-music': { color: '#3ec9a0', badge: 'M' },
	lipsync: { color: '#a78bfa', badge: 'LS' },
}

/** The tasks for which the user can choose a model. The texts are in the current language. */
export const TaskCatalog: TaskCatalogEntry[] = AI_TASKS.map((task) => ({
	task,
	get label() {
		return storedLocaleText(`provider.task.${task}.label`)
	},
	get desc() {
		return storedLocaleText(`provider.task.${task}.desc`)
	},
	cap: CAPABILITY_BY_TASK[task],
	...LOOKS[task],
}))

export const TASK_BY_ID: ReadonlyMap<string, TaskCatalogEntry> = new Map(
	TaskCatalog.map((entry) => [entry.task, entry]),
)

/** The providers that have a model for the task, or all providers if none has one. */
export function providersForTask(providers: ProviderEntry[], task: AiTask): ProviderEntry[] {
	const able = providers.filter((provider) => modelsFor(provider, task, CAPABILITY_BY_TASK[task]).length > 0)
	return able.length > 0 ? able : providers
}
