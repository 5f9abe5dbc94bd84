import type { ModelCapability } from '#shared'
import { RECORDS } from './vendors'

const SIGNS: [ModelCapability, RegExp][] = [
	[
		'Image',
		/gpt-4o|gpt-4-vision|gpt-image|claude-(3|4|opus|sonnet|haiku)|gemini-1\.5|gemini-2|nano-banana|llava|qwen[\d.]*-(vl|omni)|pixtral|glm-4v|kimi-latest|dall-e|midjourney|imagen|flux|stable-diffusion|wanx|cogview|seedream|agnes-image/i,
	],
	[
		'Video',
		/veo|sora|runway|wan[23]|kling|hailuo|minimax-h\d+$|cogvideo|seedance|happyhorse|vidu|gemini-2\.5|gemini-3|gemini-omni|agnes-video/i,
	],
	['Audio', /whisper|tts|elevenlabs|bark|chirp|suno|cosyvoice|sambert/i],
	['Music', /^music-|musicgen|lyria|udio/i],
	['3D', /hunyuan-?3d|tripo|trellis|meshy|rodin|3d/i],
]

const TEXT_FAMILIES = /gpt(?!-image)|claude|gemini(?!-(nano-banana|omni))|qwen|glm/i

const KNOWN = new Map(
	Object.values(RECORDS).flatMap(({ models }) => models.map(({ id, caps }) => [id.toLowerCase(), caps] as const)),
)

/** What a model can do, according to its record, else guessed from its id. The list is never empty. */
export function guessModelCapabilities(modelId: string): ModelCapability[] {
	const known = KNOWN.get(modelId.toLowerCase())
	if (known) return [...known]
	// "gemini-2.5-flash-image" only makes pictures, although other Gemini models write texts.
	if (/(^|[-/])image\b/i.test(modelId)) return ['Image']
	const found = SIGNS.filter(([, sign]) => sign.test(modelId)).map(([capability]) => capability)
	const sees = found.includes('Image') || found.includes('Video')
	return found.length === 0 || (sees && TEXT_FAMILIES.test(modelId)) ? ['Text', ...found] : found
}
