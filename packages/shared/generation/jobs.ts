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

/** A job, such as a generation or a post, from its request to its result. Times are milliseconds since 1970. */
export interface JobRecord {
	id: string
	/** A `JobType`, or a type that a plugin contributed. */
	type: string
	status: JobStatus
	/** 0 to 100 */
	progress: number
	/** The request. Skills may have rewritten its prompt. */
	input: Record<string, unknown>
	result?: Record<string, unknown>
	error?: string
	providerId?: string
	modelId?: string
	vendorTaskId?: string
	nodeId?: string
	/**
	 * `agent`: an agent has ordered the job. `storyboard`: the result goes into a storyboard. `caller`: the result goes
	 * only to the caller, which waits for it.
	 */
	origin?: string
	sessionId?: string
	/** Retries so far. */
	attempts: number
	pollCount?: number
	/**
	 * When the order was sent, or when the last retry began to ask for its result. `undefined` if a retry would be a new
	 * order. 0 if the vendor seems to have lost the result: a retry asks for it once more, and else is a new order.
	 */
	firstSubmitAt?: number
	/** Polls in a row that the vendor did not answer properly. */
	consecutiveTransient?: number
	createdAt: number
	startedAt?: number
	finishedAt?: number
	costUsd?: number
}

/**
 * How far a job is. As long as a vendor may have accepted an order, the app doesn't send it again by itself, because
 * the user would pay twice.
 */
export type JobPhase =
	/** The order is still to be sent. */
	| 'queued'
	/**
	 * Waits until the vendor has room, or until the user has signed in, for example. Then the job is sent automatically.
	 */
	| 'delayed'
	/** The user retries the job. First the vendor is asked for the result, because it may still have that. */
	| 'reclaiming'
	/**
	 * Being sent to the vendor, or made by the app itself. If the app ends now, it can't know whether the vendor has
	 * accepted the job.
	 */
	| 'ordering'
	/** The order was sent, but the result isn't finished yet. */
	| 'making'
	| 'completed'
	/** Failed, but the vendor may still have the result, so a retry asks for that first. */
	| 'reclaimable'
	/** Failed or cancelled. A retry would be a new order. */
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

/** The errors of jobs that the user has cancelled or made unnecessary. The user needs no message about such a job. */
const UNWANTED = (['cancelled', 'placeGone', 'coverChosen', 'frameChosen', 'filmChosen'] as const).map((name) =>
	reasonText(name),
)

/** Whether the job failed only because it was cancelled or had become unnecessary. */
export const wasCancelled = ({ status, error = '' }: Pick<JobRecord, 'status' | 'error'>): boolean =>
	status === 'failed' && UNWANTED.includes(error)

/** Why a job is held up, before or after it was sent to the vendor. `undefined` if it isn't. */
export const delayOf = (job: PhaseColumns): string | undefined => (hasEnded(job) ? undefined : job.error)

/** A job has changed. The change is stored before this event is sent, so the new state can be read. */
export interface JobEvent {
	jobId: string
	phase: JobPhase
	/** The shot of a storyboard that the job is for. */
	shotId?: string
	/** The character, place or thing of a storyboard that the job is for. */
	entityId?: string
}

/** A job as lists show it. */
export interface JobSummary extends Omit<JobRecord, 'input' | 'result'> {
	/** The shot of a storyboard that the job is for. */
	shotId?: string
	/** The beginning of the prompt. */
	prompt?: string
	/** The URL of the first picture that the job has made. */
	pictureUrl?: string
}

/** One of a shot's pictures, or its film. */
export interface ShotPlace {
	shotId: string
	/** The slot of the picture. `undefined` for the film. */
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
	/**
	 * Only the jobs of these projects, because shots of different projects can have the same id. A job that names no
	 * project belongs to "default".
	 */
	projectIds?: string[]
	/** Only the jobs that made this file. */
	assetUrl?: string
	timeFrom?: number
	timeTo?: number
	search?: string
	limit?: number
	offset?: number
}

export interface JobStats {
	total: number
	/** Queued jobs are counted too. */
	active: number
	completed: number
	failed: number
	/** The share of completed jobs among all that have ended, 0 to 1. */
	successRate: number
	avgDurationMs: number
	totalCostUsd: number
	/** How many completed generations are missing in `totalCostUsd`, because their cost isn't known. */
	unpriced: number
	costByProvider: Record<string, number>
	costByModel: Record<string, number>
	/** `month` as "2026-10", newest first. */
	costByMonth: { month: string; costUsd: number }[]
}

export type PriceUnit = 'image' | 'second' | 'secondAudio' | '1kChars' | '1kTokens'

/** What a generation would cost, as far as its model's price is known. */
export type CostQuote = {
	/** The provider that would make it now. `undefined` if none can. */
	providerId?: string
} & (
	| { priced: true; modelId: string; costUsd: number; unit: PriceUnit; asOf: string }
	| { priced: false; modelId?: string; reason: 'missing-model' | 'unknown-model' | 'unknown-units' }
)
