import { AI_TASKS, type AiTask, type ModelCapability, modelsFor } from '#shared'
import { storedLocaleText } from '../../core/locale'
import { IMAGE_TO_3D_MODELS, TEXT_TO_3D_MODELS } from '../../nodes/models'
import type { ProviderEntry } from './providerEntry'

/** Model ids worth offering, by vendor type. */
type Suggestions = Record<string, string[] | undefined>

export interface TaskCatalogEntry {
	task: AiTask
	label: string
	desc: string
	/** What a model must be able to do. */
	cap: ModelCapability
	color: string
	/** A short sign for the task. */
	badge: string
	models: Suggestions
}

const AGNES_IMAGES = ['agnes-image-2.5-flash', 'agnes-image-2.1-flash']
const VIDEO_MODELS: Suggestions = {
	minimax: ['MiniMax-Hailuo-02'],
	doubao: ['doubao-seedance-1-0-pro'],
	fal: ['fal-ai/kling-video'],
	agnes: ['agnes-video-2.5', 'agnes-video-2.5-flash'],
}

const TASKS: Record<AiTask, Omit<TaskCatalogEntry, 'task' | 'label' | 'desc'>> = {
	text: {
		cap: 'Text',
		color: '#8b5cf6',
		badge: 'T',
		models: {
			gemini: ['gemini-2.5-flash'],
			openai: ['gpt-4.1-mini'],
			anthropic: ['claude-sonnet-4-5'],
			ollama: ['llama3.1'],
			minimax: ['MiniMax-M2.7-highspeed', 'MiniMax-M2.7'],
		},
	},
	'text-to-image': {
		cap: 'Image',
		color: '#ff7a4d',
		badge: 'T2I',
		models: {
			gemini: ['gemini-2.5-flash-image'],
			openai: ['gpt-image-1', 'dall-e-3'],
			fal: ['fal-ai/flux/dev'],
			agnes: AGNES_IMAGES,
		},
	},
	'image-to-image': {
		cap: 'Image',
		color: '#ff7a4d',
		badge: 'I2I',
		models: {
			gemini: ['gemini-2.5-flash-image'],
			openai: ['gpt-image-1'],
			fal: ['fal-ai/flux/dev'],
			agnes: AGNES_IMAGES,
		},
	},
	'text-to-video': { cap: 'Video', color: '#5ee3f5', badge: 'T2V', models: VIDEO_MODELS },
	'image-to-video': { cap: 'Video', color: '#4dc8e0', badge: 'I2V', models: VIDEO_MODELS },
	'first-last-to-video': {
		cap: 'Video',
		color: '#4dc8e0',
		badge: 'FL2V',
		models: { minimax: ['MiniMax-Hailuo-02'] },
	},
	'text-to-3d': { cap: '3D', color: '#a78bfa', badge: 'T3D', models: { fal: TEXT_TO_3D_MODELS.map(([id]) => id) } },
	'image-to-3d': { cap: '3D', color: '#a78bfa', badge: 'I3D', models: { fal: IMAGE_TO_3D_MODELS.map(([id]) => id) } },
	'text-to-speech': { cap: 'Audio', color: '#6bdb95', badge: 'A', models: { minimax: ['speech-02-hd'] } },
	'text-to-music': { cap: 'Music', color: '#3ec9a0', badge: 'M', models: { minimax: ['music-2.6'] } },
	lipsync: { cap: 'Audio', color: '#a78bfa', badge: 'LS', models: {} },
}

/** The tasks that have a provider and model of their own, in the language of the moment. */
export const TaskCatalog: TaskCatalogEntry[] = AI_TASKS.map((task) => ({
	task,
	get label() {
		return storedLocaleText(`provider.task.${task}.label`)
	},
	get desc() {
		return storedLocaleText(`provider.task.${task}.desc`)
	},
	...TASKS[task],
}))

export const TASK_BY_ID: ReadonlyMap<string, TaskCatalogEntry> = new Map(
	TaskCatalog.map((entry) => [entry.task, entry]),
)

/** Who has a model for the task; everybody when nobody has, so that there is always something to pick. */
export function providersForTask(providers: ProviderEntry[], task: AiTask): ProviderEntry[] {
	const able = providers.filter((provider) => modelsFor(provider, task, TASKS[task].cap).length > 0)
	return able.length > 0 ? able : providers
}

/** Our suggestions for the provider's type, then what the provider itself lists for the task. */
export function suggestedModelsForTask(provider: ProviderEntry, task: AiTask): string[] {
	const { models, cap } = TASKS[task]
	const own = modelsFor(provider, task, cap).map(({ id }) => id)
	return [...new Set([...(models[provider.type] ?? []), ...own])]
}
