export const MODEL_CAPABILITIES = ['Text', 'Image', 'Video', 'Audio', 'Music', '3D'] as const
export type ModelCapability = (typeof MODEL_CAPABILITIES)[number]

/** By what plugins say that their vendors make. */
const CAPABILITY_BY_MODALITY: Partial<Record<string, ModelCapability>> = {
	image: 'Image',
	video: 'Video',
	audio: 'Audio',
	music: 'Music',
	lipsync: 'Audio',
	text: 'Text',
	threed: '3D',
}

export const capabilitiesOf = (modalities: readonly string[]): ModelCapability[] => [
	...new Set(modalities.flatMap((modality) => CAPABILITY_BY_MODALITY[modality] ?? [])),
]

/**
 * May the model be asked for this? Chat models also list what they can read, so only one that writes no texts makes
 * pictures, films and sounds.
 */
export const canMake = (
	{ caps = [], enabled, isWholeVendor }: Partial<Pick<ProviderModel, 'caps' | 'enabled' | 'isWholeVendor'>>,
	capability: ModelCapability,
): boolean =>
	enabled !== false &&
	caps.includes(capability) &&
	(capability === 'Text' || !caps.includes('Text') || isWholeVendor === true)

interface ModelOwner<Model> {
	models: Model[]
	/** What its vendor can be asked for, as far as that is known. */
	tasks?: AiTask[]
}

/** The models that a provider can be asked for a task, which takes this capability. */
export const modelsFor = <Model extends Parameters<typeof canMake>[0]>(
	{ models, tasks }: ModelOwner<Model>,
	task: AiTask,
	capability: ModelCapability,
): Model[] => (tasks?.includes(task) === false ? [] : models.filter((model) => canMake(model, capability)))

export interface ProviderModel {
	modelId: string
	name?: string
	caps: ModelCapability[]
	enabled: boolean
	/** It stands for all that a plugin's vendor makes. */
	isWholeVendor?: true
	maxOutputTokens?: number
	maxRefImages?: number
	maxRefVideos?: number
	maxRefAudios?: number
}

/** What pages see of a provider. The key never leaves the main process. */
export interface ProviderView {
	id: string
	/** The vendor type. */
	type: string
	name: string
	apiHost?: string
	anthropicApiHost?: string
	apiVersion?: string
	/** Their names; the values are empty, as some are keys. Sent back empty, a value stays what it is. */
	extraHeaders?: Record<string, string>
	enabled: boolean
	isDefault: boolean
	models: ProviderModel[]
	hasKey: boolean
	/** Why it can't be asked as things stand; nothing where it can. */
	obstacle?: string
	updatedAt: string
	/** Older names of `name`, `apiHost` and the first model, for plugins. */
	label: string
	baseURL?: string
	model?: string
}

export const AI_TASKS = [
	'text',
	'text-to-image',
	'image-to-image',
	'text-to-video',
	'image-to-video',
	'first-last-to-video',
	'text-to-3d',
	'image-to-3d',
	'text-to-speech',
	'text-to-music',
	'lipsync',
] as const
export type AiTask = (typeof AI_TASKS)[number]

/** What a model has to make. */
export const CAPABILITY_BY_TASK: Record<AiTask, ModelCapability> = {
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

/** Which provider and model serve a task. */
export interface TaskRoute {
	task: AiTask
	providerId: string
	modelId: string
}
