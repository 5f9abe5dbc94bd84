/** Each vendor's model for a kind of output, where the user has picked none. */
type ModelByVendor = Readonly<Record<string, string | undefined>>

/**
 * A vendor without an entry, such as `dashscope`, gives `undefined`, so callers have to handle a
 * missing default.
 */
export const DEFAULT_TEXT_MODELS: ModelByVendor = {
	gemini: 'gemini-3.8-flash',
	openai: 'gpt-6.1-sol',
	minimax: 'MiniMax-M3',
	anthropic: 'claude-sonnet-5-5',
	ollama: 'llama3.1',
}

export const DEFAULT_IMAGE_MODELS: ModelByVendor = {
	gemini: 'gemini-2.5-flash-image',
	openai: 'gpt-image-1.5',
	doubao: 'doubao-seedream-3-0-t2i-250415',
	fal: 'fal-ai/flux/dev',
	agnes: 'agnes-image-2.5-flash',
	minimax: 'image-01',
}

/**
 * The map for image-to-video starts from this one, so a vendor added here gets the same model
 * there unless it is overridden. The `dashscope` model needs that override, because `assertTaken`
 * refuses pictures for a `t2v` name.
 */
export const DEFAULT_VIDEO_MODELS: ModelByVendor = {
	gemini: 'veo-3.1-generate-preview',
	doubao: 'doubao-seedance-1-0-pro-250528',
	agnes: 'agnes-video-2.5',
	minimax: 'MiniMax-Hailuo-02',
	dashscope: 'happyhorse-1.1-t2v',
	vidu: 'viduq3-pro',
	zhipu: 'cogvideox-3',
}

/** Some models see no pictures. */
export const DEFAULT_IMAGE_TO_VIDEO_MODELS: ModelByVendor = {
	...DEFAULT_VIDEO_MODELS,
	dashscope: 'happyhorse-1.1-i2v',
}

/**
 * Doesn't build on the general video map, so a vendor missing here has no default. The general
 * `dashscope` model, for one, would refuse a last frame.
 */
export const DEFAULT_FIRST_LAST_VIDEO_MODELS: ModelByVendor = {
	agnes: 'agnes-video-2.5',
	minimax: 'MiniMax-Hailuo-02',
}

export const DEFAULT_SPEECH_MODELS: ModelByVendor = { minimax: 'speech-02-hd' }
export const DEFAULT_MUSIC_MODELS: ModelByVendor = { minimax: 'music-2.6' }
/**
 * This model and the image model on the next line are a pair in `IMAGE_TO_3D_TWINS`, so changing
 * from text to image keeps the model family.
 */
export const DEFAULT_TEXT_TO_3D_MODELS: ModelByVendor = { fal: 'fal-ai/hunyuan3d-v3/text-to-3d' }
export const DEFAULT_IMAGE_TO_3D_MODELS: ModelByVendor = { fal: 'fal-ai/hunyuan3d-v3/image-to-3d' }

/**
 * Read in both directions: by key to get from text to image, and by value to get back. Each image
 * model should therefore appear only once, because the way back stops at the first match.
 */
const IMAGE_TO_3D_TWINS: ModelByVendor = {
	'fal-ai/hunyuan3d-v3/text-to-3d': 'fal-ai/hunyuan3d-v3/image-to-3d',
	'fal-ai/hunyuan-3d/v3.1/pro/text-to-3d': 'fal-ai/hunyuan-3d/v3.1/pro/image-to-3d',
	'fal-ai/hunyuan-3d/v3.1/rapid/text-to-3d': 'fal-ai/hunyuan-3d/v3.1/rapid/image-to-3d',
	'tripo3d/h3.1/text-to-3d': 'tripo3d/h3.1/image-to-3d',
	'fal-ai/meshy/v6/text-to-3d': 'fal-ai/meshy/v6/image-to-3d',
}

/** The model that does from an image what this one does from a text. */
export const imageTo3dModelFor = (modelId: string): string | undefined =>
	modelId.includes('image-to-3d') ? modelId : IMAGE_TO_3D_TWINS[modelId]

/** And the other way round. */
export const textTo3dModelFor = (modelId: string): string | undefined =>
	modelId.includes('text-to-3d')
		? modelId
		: Object.keys(IMAGE_TO_3D_TWINS).find((textModelId) => IMAGE_TO_3D_TWINS[textModelId] === modelId)
