import type { JobType } from './jobs'
import type { AiTask } from './providers'

const TASK_BY_VIDEO_MODE = new Map<unknown, AiTask>([
	['flf', 'first-last-to-video'],
	['i2v', 'image-to-video'],
	['mref', 'image-to-video'],
])

export const videoTaskForMode = (mode: unknown): AiTask => TASK_BY_VIDEO_MODE.get(mode) ?? 'text-to-video'

/** The fields of an order that decide its task. */
interface Routed {
	mode?: unknown
	refAssetUrls?: unknown
	refImages?: unknown
}

const hasSome = (list: unknown): boolean => Array.isArray(list) && list.length > 0

const imageTaskFor = ({ refAssetUrls, refImages }: Routed): AiTask =>
	hasSome(refAssetUrls) || hasSome(refImages) ? 'image-to-image' : 'text-to-image'

/** For each of these job types, a function that tells which task an order is. */
export const TASK_BY_JOB_TYPE = {
	image_gen: imageTaskFor,
	video_gen: ({ mode }) => videoTaskForMode(mode),
	audio_gen: () => 'text-to-speech',
	music_gen: () => 'text-to-music',
} satisfies Partial<Record<JobType, (order: Routed) => AiTask>>
