import type { AiTask } from '#shared'
import type { Runner } from './runners'

const MODEL_REF_CAPS = new Map([
	['MiniMax-Hailuo-02', 2],
	['video-01', 1],
	['agnes-video-2.5', 8],
	['agnes-video-2.5-flash', 5],
])

const REF_CAP_PATTERNS: [pattern: RegExp, cap: number][] = [
	[/seedream|gpt-image|agnes-image/i, 14],
	[/^image-01$/i, 0],
	[/^happyhorse-.*-r2v$/i, 9],
	[/^wan.*-r2v/i, 8],
	[/^(happyhorse|wan).*-i2v/i, 1],
	[/^viduq/i, 7],
]

/** Web sites take fewer than the same models elsewhere. */
const SITE_REF_CAPS: [vendorType: string, pattern: RegExp, cap: number][] = [
	['doubao-web', /^seedream/, 10],
	['doubao-web', /^seedance/, 1],
	['yuanbao-web', /^hy-image/, 10],
]

/** How many reference images a model takes, as far as that is known. */
export const maxRefImagesFor = (modelId: string, vendorType?: string): number | undefined =>
	SITE_REF_CAPS.find(([type, pattern]) => type === vendorType && pattern.test(modelId))?.[2] ??
	MODEL_REF_CAPS.get(modelId) ??
	REF_CAP_PATTERNS.find(([pattern]) => pattern.test(modelId))?.[1]

export const maxRefVideosFor = (modelId: string): number | undefined =>
	/seedance-2[.-]0/i.test(modelId) ? 3 : undefined

export const maxRefAudiosFor = maxRefVideosFor

export const DEFAULT_MAX_REF_IMAGES = 14

/** They make pictures of words alone, whatever the model could do. */
const WORDS_ONLY_VENDORS = new Set<string | undefined>(['openai', 'fal'])

/** Whatever the model. */
const TASK_REF_CAPS: Partial<Record<AiTask, number>> = { 'text-to-3d': 1, 'image-to-3d': 1 }

/** How many reference images are sent to whoever makes the picture or film. */
export const sentRefImages = ({ type, modelId = '' }: Runner, task: AiTask): number =>
	task === 'text-to-image' && WORDS_ONLY_VENDORS.has(type)
		? 0
		: (TASK_REF_CAPS[task] ?? maxRefImagesFor(modelId, type) ?? DEFAULT_MAX_REF_IMAGES)
