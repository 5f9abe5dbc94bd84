import type { JobType } from './jobs'
import type { AiTask } from './providers'

const TASK_BY_VIDEO_MODE = new Map<unknown, AiTask>([
	['flf', 'first-last-to-video'],
	['i2v', 'image-to-video'],
	['mref', 'image-to-video'],
])

export const videoTaskForMode = (mode: unknown): AiTask => TASK_BY_VIDEO_MODE.get(mode) ?? 'text-to-video'

/** The jobs that pages can ask for, each with the task whose route serves it. */
export const TASK_BY_JOB_TYPE = {
	image_gen: () => 'text-to-image',
	video_gen: videoTaskForMode,
	audio_gen: () => 'text-to-speech',
	music_gen: () => 'text-to-music',
} satisfies Partial<Record<JobType, (mode?: string) => AiTask>>
