import { reasonText } from '../reasons/reasons'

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
	/**
	 * `agent` for jobs that an agent session started, `storyboard` for those whose results go to a place there, `caller` for
	 * what nobody takes but who waits for it.
	 */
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

/** How far a job is. Money hangs on it: what its vendor has, or may have, is never ordered again by itself. */
export type JobPhase =
	/** Nobody has been asked for it. */
	| 'queued'
	/** Its vendor had no room for it, or people have to do something first: it is ordered later, by itself. */
	| 'delayed'
	/** Tried again: before anything is ordered anew, its vendor is asked for what it may still have. */
	| 'reclaiming'
	/** On its way to its vendor, or made by the app itself. If the app ends now, nobody knows whether it was taken. */
	| 'ordering'
	/** Its vendor has taken it. */
	| 'making'
	| 'completed'
	/** It failed, but its vendor may still have what was paid for: another try asks for that. */
	| 'reclaimable'
	/** Nothing is left of it: another try is a new order. */
	| 'failed'

type PhaseColumns = Pick<JobRecord, 'status' | 'error' | 'vendorTaskId' | 'firstSubmitAt'>

export function jobPhase({ status, error, vendorTaskId, firstSubmitAt }: PhaseColumns): JobPhase {
	switch (status) {
		case 'queued':
			return vendorTaskId ? 'reclaiming' : error ? 'delayed' : 'queued'
		case 'active':
			return vendorTaskId ? 'making' : 'ordering'
		case 'completed':
			return 'completed'
		case 'failed':
			return firstSubmitAt === undefined ? 'failed' : 'reclaimable'
	}
}

export const hasEnded = ({ status }: Pick<JobRecord, 'status'>): boolean =>
	status === 'completed' || status === 'failed'

/** What people have ended themselves, or have made needless: they need not be told. */
const UNWANTED = (['cancelled', 'placeGone', 'coverChosen', 'frameChosen', 'filmChosen'] as const).map((name) =>
	reasonText(name),
)

/** Nobody wanted it any more. */
export const wasCancelled = ({ status, error = '' }: Pick<JobRecord, 'status' | 'error'>): boolean =>
	status === 'failed' && UNWANTED.includes(error)

/** What holds the job up, whether it is ordered or not. */
export const delayOf = (job: PhaseColumns): string | undefined => (hasEnded(job) ? undefined : job.error)

/** Something has changed in a job; what it says can be read by then. */
export interface JobEvent {
	jobId: string
	phase: JobPhase
	/** Of the storyboard's shot that it is for. */
	shotId?: string
	/** Of the storyboard's character, place or thing that it is for. */
	entityId?: string
}

/** A job as lists show it. */
export interface JobSummary extends Omit<JobRecord, 'input' | 'result'> {
	/** Of the storyboard's shot that it is for. */
	shotId?: string
	/** The beginning of what people wrote for it. */
	prompt?: string
	/** The first picture that it has made. */
	pictureUrl?: string
}

/** A part of a storyboard's shot. */
export interface ShotPlace {
	shotId: string
	/** Of the picture; none for the film. */
	imgIdx?: number
}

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
	/** Only what has made this file. */
	assetUrl?: string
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
	/** How many completed jobs of models are missing in `totalCostUsd`, because no price is known for them. */
	unpriced: number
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
