/*
 * Lists, by provider, the models the app knows from the start, as plain tuples without any logic.
 * `modelCatalog.ts` turns each tuple into a `CatalogModel` once, when it loads, and looks up the
 * reference images by id and provider. The capabilities come from a few shared constants, and the
 * 3-D models come from `threeDModels.ts`, where they have no capabilities yet. The order of the
 * tuples is the order in which the models are offered.
 */
import type { ModelCapability } from '#shared'
import { IMAGE_TO_3D_MODELS, TEXT_TO_3D_MODELS } from './threeDModels'

/**
 * The order of the elements matters, because `modelCatalog.ts` spreads the tuple into the first
 * three parameters of `catalogModel` and puts the provider's id after it. A further element here
 * would push that id out of its place. The element `id` is also what stored lists are compared by:
 * under a changed id, a model is added as a new one, while the stored entry with the old id stays.
 */
type BuiltInModel = readonly [id: string, name: string, caps: readonly ModelCapability[]]

/**
 * `as const` keeps the literal types; without it these would widen to `string[]` and no longer fit
 * `ModelCapability[]`. Many models share one array, so `catalogModel` copies it for each of them.
 */
const TEXT = ['Text'] as const
/**
 * A search for 'Image' alone finds these models as well as those with `IMAGE`; only 'Text' tells
 * the two apart.
 */
const VISION = ['Text', 'Image'] as const
const IMAGE = ['Image'] as const
const VIDEO = ['Video'] as const
/**
 * Covers both directions: `whisper-1`, which turns speech into text, has it just like `tts-1`,
 * which speaks.
 */
const AUDIO = ['Audio'] as const
const MUSIC = ['Music'] as const

/**
 * Stands under two provider ids below, so a change here reaches both. Its nine models therefore
 * count as eighteen in the catalog.
 */
const MINIMAX: BuiltInModel[] = [
	['MiniMax-M3', 'MiniMax-M3', VISION],
	['MiniMax-M2.7', 'MiniMax-M2.7', TEXT],
	['MiniMax-M2.7-highspeed', 'MiniMax-M2.7-highspeed', TEXT],
	['image-01', 'MiniMax image-01', IMAGE],
	['MiniMax-Hailuo-02', 'MiniMax Hailuo 02', VIDEO],
	['video-01', 'MiniMax video-01', VIDEO],
	['speech-2.8-hd', 'MiniMax Speech 2.8 HD', AUDIO],
	['music-2.6', 'MiniMax Music 2.6', MUSIC],
	['music-2.6-free', 'MiniMax Music 2.6 (Free)', MUSIC],
]

/**
 * The keys are provider ids, and `modelCatalog.ts` also passes them on as the vendor type when it
 * looks up reference images. A new model in a list changes the total that `models.test.ts`
 * expects. For `fal`, the text models come before the image models, and each pair gets '3D' as its
 * only capability.
 */
export const BUILT_IN_MODELS: Record<string, BuiltInModel[]> = {
	openai: [
		['gpt-5.2', 'GPT-5.2', VISION],
		['gpt-5.1', 'GPT-5.1', VISION],
		['gpt-4o', 'GPT-4o', VISION],
		['gpt-4o-mini', 'GPT-4o mini', VISION],
		['o3-mini', 'o3-mini', TEXT],
		['gpt-image-1', 'GPT Image 1', IMAGE],
		['whisper-1', 'Whisper', AUDIO],
		['tts-1', 'TTS-1', AUDIO],
	],
	anthropic: [
		['claude-opus-5', 'Claude Opus 5', VISION],
		['claude-sonnet-5', 'Claude Sonnet 5', VISION],
		['claude-opus-4-8', 'Claude Opus 4.8', VISION],
		['claude-haiku-4-5', 'Claude Haiku 4.5', VISION],
	],
	gemini: [
		['gemini-3.1-pro-preview', 'Gemini 3.1 Pro', VISION],
		['gemini-3-flash-preview', 'Gemini 3 Flash', VISION],
		['gemini-2.5-pro', 'Gemini 2.5 Pro', VISION],
		['gemini-2.5-flash', 'Gemini 2.5 Flash', VISION],
		['gemini-2.5-flash-image', 'Gemini 2.5 Flash Image', IMAGE],
		['veo-3.1-generate-preview', 'Veo 3.1', VIDEO],
	],
	deepseek: [
		['deepseek-v4-pro', 'DeepSeek V4 Pro', TEXT],
		['deepseek-v4-flash', 'DeepSeek V4 Flash', TEXT],
		['deepseek-chat', 'DeepSeek Chat', TEXT],
		['deepseek-reasoner', 'DeepSeek Reasoner', TEXT],
	],
	moonshot: [
		['kimi-k3', 'Kimi K3', VISION],
		['kimi-k2.6', 'Kimi K2.6', VISION],
		['kimi-k2.7-code', 'Kimi K2.7 Code', VISION],
		['kimi-k2-thinking', 'Kimi K2 Thinking', TEXT],
	],
	zhipu: [
		['glm-5.2', 'GLM-5.2', TEXT],
		['glm-4.7', 'GLM-4.7', TEXT],
		['glm-4.6v', 'GLM-4.6V', VISION],
		['glm-5v-turbo', 'GLM-5V Turbo', VISION],
		['cogvideox', 'CogVideoX', VIDEO],
	],
	dashscope: [
		['qwen3.7-max', 'Qwen3.7 Max', TEXT],
		['qwen3-max', 'Qwen3 Max', TEXT],
		['qwen-plus', 'Qwen Plus', TEXT],
		['qwen-turbo', 'Qwen Turbo', TEXT],
		['qwen-flash', 'Qwen Flash', TEXT],
		['qwen3-coder-plus', 'Qwen3 Coder Plus', TEXT],
		['qwen-vl-max', 'Qwen VL Max', VISION],
		['qwen3-vl-plus', 'Qwen3 VL Plus', VISION],
	],
	ollama: [
		['llama3.3', 'Llama 3.3', TEXT],
		['qwen2.5-coder', 'Qwen2.5 Coder', TEXT],
		['deepseek-r1', 'DeepSeek R1', TEXT],
		['llava', 'LLaVA', VISION],
	],
	mistral: [
		['mistral-large-latest', 'Mistral Large', VISION],
		['mistral-medium-latest', 'Mistral Medium', VISION],
		['mistral-small-latest', 'Mistral Small', VISION],
		['pixtral-large-latest', 'Pixtral Large', VISION],
		['codestral-latest', 'Codestral', TEXT],
	],
	minimax: MINIMAX,
	'minimax-global': MINIMAX,
	groq: [
		['llama-3.3-70b-versatile', 'Llama 3.3 70B Versatile', TEXT],
		['llama-3.1-8b-instant', 'Llama 3.1 8B Instant', TEXT],
		['openai/gpt-oss-120b', 'GPT-OSS 120B', TEXT],
		['qwen/qwen3-32b', 'Qwen3 32B', TEXT],
		['whisper-large-v3', 'Whisper Large v3', AUDIO],
	],
	agnes: [
		['agnes-2.5-flash', 'Agnes-2.5-Flash', VISION],
		['agnes-2.5-pro', 'Agnes-2.5-Pro', TEXT],
		['agnes-2.5-pro-beta', 'Agnes-2.5-Pro-Beta', TEXT],
		['agnes-image-2.0-flash', 'Agnes-Image-2.0-Flash', IMAGE],
		['agnes-image-2.1-flash', 'Agnes-Image-2.1-Flash', IMAGE],
		['agnes-image-2.5-flash', 'Agnes-Image-2.5-Flash', IMAGE],
		['agnes-video-2.5', 'Agnes-Video-2.5', VIDEO],
		['agnes-video-2.5-flash', 'Agnes-Video-2.5-Flash', VIDEO],
	],
	'doubao-web': [
		['seedance-2.5', 'Seedance 2.5', VIDEO],
		['seedance-2.0', 'Seedance 2.0', VIDEO],
		['seedance-2.0-fast', 'Seedance 2.0 Fast', VIDEO],
		['seedance-2.0-mini', 'Seedance 2.0 Mini', VIDEO],
		['seedream-5.0-flash', 'Seedream 5.0 Flash', IMAGE],
		['seedream-5.0-pro', 'Seedream 5.0 Pro', IMAGE],
		['seedream-4.5', 'Seedream 4.5', IMAGE],
		['seedream-4.0', 'Seedream 4.0', IMAGE],
		['doubao-music', 'Doubao Music', MUSIC],
	],
	'yuanbao-web': [['hy-image-3.5-preview', 'Hy Image 3.5 Preview', IMAGE]],
	'qwen-web': [
		['qwen-image-3.0', 'Qwen-Image 3.0', IMAGE],
		['qwen-image-3.0-pro', 'Qwen-Image 3.0 Pro', IMAGE],
		['wan-2.7-image-pro', 'Wan 2.7-Image Pro', IMAGE],
		['wan-2.7-image', 'Wan 2.7-Image', IMAGE],
		['qwen-image-2.0', 'Qwen-Image 2.0', IMAGE],
		['z-image', 'Z-Image', IMAGE],
		['wan-3.0-prime', 'Wan 3.0 Prime', VIDEO],
		['wan-3.0', 'Wan 3.0', VIDEO],
		['happyhorse-1.1', 'HappyHorse 1.1', VIDEO],
	],
	fal: [...TEXT_TO_3D_MODELS, ...IMAGE_TO_3D_MODELS].map(([id, name]) => [id, name, ['3D']]),
}
