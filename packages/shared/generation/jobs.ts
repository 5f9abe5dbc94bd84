export const JOB_STATUSES = ['queued', 'active', 'completed', 'failed'] as const
export type JobStatus = (typeof JOB_STATUSES)[number]

export const JOB_TYPES = [
	'image_gen',
	'video_gen',
	'audio_gen',
	'music_gen',
	'grid_merge',
	'video_op',
	'script_parse',
	'threed_gen',
	'lipsync_gen',
	'publish',
] as const
export type JobType = (typeof JOB_TYPES)[number]

/** One generation, from its request to its result. Times are milliseconds since 1970. */
export interface JobRecord {
	id: string
	/** A `JobType`, or a type that a plugin contributed. */
	type: string
	status: JobStatus
	/** 0 to 100 */
	progress: number
	/** The request, with the prompt as the chosen skills have rewritten it. */
	input: Record<string, unknown>
	result?: Record<string, unknown>
	error?: string
	providerId?: string
	modelId?: string
	vendorTaskId?: string
	nodeId?: string
	/** `agent` for jobs that an agent session started. */
	origin?: string
	sessionId?: string
	/** Retries so far. */
	attempts: number
	pollCount?: number
	/** Since when the vendor has been at work; none when it has itself ended that without a result. */
	firstSubmitAt?: number
	/** Polls in a row that the vendor did not answer properly. */
	consecutiveTransient?: number
	createdAt: number
	startedAt?: number
	finishedAt?: number
	costUsd?: number
}

/** Why the vendor has no room for a job yet: it is ordered later, by itself. */
export const delayOf = ({ status, error }: Pick<JobRecord, 'status' | 'error'>): string | undefined =>
	status === 'queued' ? error : undefined

/** A job as lists show it. */
export type JobSummary = Omit<JobRecord, 'input' | 'result'>

export interface JobListFilter {
	status?: JobStatus | 'all'
	type?: JobType
	providerId?: string
	modelId?: string
	nodeId?: string
	/** Only the pictures and films of this shot of a storyboard. */
	shotId?: string
	/** Shots of different projects have the same ids. "default": jobs of earlier releases. */
	projectIds?: string[]
	timeFrom?: number
	timeTo?: number
	search?: string
	limit?: number
	offset?: number
}

export interface JobStats {
	total: number
	/** Queued ones included. */
	active: number
	completed: number
	failed: number
	/** Of the jobs that have ended, 0 to 1. */
	successRate: number
	avgDurationMs: number
	totalCostUsd: number
	costByProvider: Record<string, number>
	costByModel: Record<string, number>
	/** `month` as "2026-10", newest first. */
	costByMonth: { month: string; costUsd: number }[]
}

export type PriceUnit = 'image' | 'second' | 'secondAudio' | '1kChars' | '1kTokens'

/** What a generation would cost, as far as its model's price is known. */
export type CostQuote =
	| { priced: true; modelId: string; costUsd: number; unit: PriceUnit; asOf: string }
	| { priced: false; modelId?: string; reason: 'missing-model' | 'unknown-model' | 'unknown-units' }
