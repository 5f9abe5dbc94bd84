import { type JobStatus, type JobType, STORY_COLORS, type StoryColor } from '#shared'

export const SHOT_STATUS_KEYS = {
	approved: 'shotStatus.approved',
	changes: 'shotStatus.changes',
	filmed: 'shotStatus.filmed',
	drawn: 'shotStatus.drawn',
	pending: 'shotStatus.pending',
	queued: 'shotStatus.queued',
	delayed: 'shotStatus.delayed',
	rendering: 'shotStatus.rendering',
} as const
export type ShotStatus = keyof typeof SHOT_STATUS_KEYS

export const SHOT_STATUS_COLORS: Record<ShotStatus, StoryColor> = {
	approved: 'ok',
	changes: 'warn',
	filmed: 'accent',
	drawn: 'violet',
	pending: 'fg-2',
	queued: 'fg-2',
	delayed: 'warn',
	rendering: 'accent',
}

const isShotStatus = (status: string): status is ShotStatus => Object.hasOwn(SHOT_STATUS_KEYS, status)

/** The label and the colour of a status. Plugins may set statuses that are unknown here. */
export function shotStatusLabel(
	status: string,
	translate?: (key: (typeof SHOT_STATUS_KEYS)[ShotStatus]) => string,
): { lbl: string; color: string } {
	const known = isShotStatus(status) ? status : undefined
	const lbl = known && translate?.(SHOT_STATUS_KEYS[known])
	return {
		lbl: lbl || status.charAt(0).toUpperCase() + status.slice(1),
		color: STORY_COLORS[known ? SHOT_STATUS_COLORS[known] : 'fg-2'],
	}
}

/** How the status of a shot's job is shown. `dot` is a CSS colour. */
export const SHOT_JOB_STATUS_BADGES = {
	queued: { dot: 'var(--muted-foreground)', key: 'storyboard.queued' },
	active: { dot: 'var(--primary)', key: 'storyboard.generatingShort' },
	completed: { dot: 'var(--success)', key: 'storyboard.done' },
	failed: { dot: 'var(--destructive)', key: 'storyboard.failed' },
} as const satisfies Record<JobStatus, object>

/** The names of job types. Types that are missing here are shown by their id. */
export const SHOT_JOB_TYPE_KEYS = {
	image_gen: 'storyboard.outputImages',
	video_gen: 'storyboard.outputVideos',
} as const satisfies Partial<Record<JobType, string>>
