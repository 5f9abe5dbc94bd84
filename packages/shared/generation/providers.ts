export const MODEL_CAPABILITIES = ['Text', 'Image', 'Video', 'Audio', 'Music', '3D'] as const
export type ModelCapability = (typeof MODEL_CAPABILITIES)[number]

/** The capability for each modality that plugins can name for their vendors. */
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
 * Whether the model can make this. Chat models also list what they can only read. So a model that writes texts counts
 * as making nothing else, unless it stands for a whole vendor.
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
	/** The tasks that the vendor can do. `undefined` if that isn't known. */
	tasks?: AiTask[]
}

/** The models of a provider that can do the task. `capability` is what the task needs. */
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
	/** This model stands for everything that a plugin's vendor can make. */
	isWholeVendor?: true
	maxOutputTokens?: number
	maxRefImages?: number
	maxRefVideos?: number
	maxRefAudios?: number
}

/** What pages see of a provider. They never get its key. */
export interface ProviderView {
	id: string
	/** The vendor type. */
	type: string
	name: string
	apiHost?: string
	anthropicApiHost?: string
	apiVersion?: string
	/** The headers with empty values, because some values are keys. Saving an empty value keeps the stored one. */
	extraHeaders?: Record<string, string>
	enabled: boolean
	isDefault: boolean
	models: ProviderModel[]
	hasKey: boolean
	/** Why the provider can't be used at the moment. `undefined` if it can. */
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

/** The capability that a model needs for each task. */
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
