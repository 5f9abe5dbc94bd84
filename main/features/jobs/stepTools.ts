import type { JobRecord, Why } from '#shared'
import type { StoredAsset } from '../assets/storeAsset'
import type { RefusedModel } from '../providers/findServing'
import type { OrderLines } from './orderLines'

export interface StepTools {
	/** Fires when the job is cancelled. */
	signal: AbortSignal
	now(): number
	storeAsset(bytes: Uint8Array, mimeType: string): Promise<StoredAsset>
	/** Stores changes of the job during a step. Returns false if the job was cancelled or retried meanwhile. */
	write(patch: Partial<JobRecord>): Promise<boolean>
	/** Stores in the job why it has to wait. Call it without a reason when the job goes on. */
	hold(why?: Why): Promise<void>
	/**
	 * Call this before each order is sent. It waits while the app is about to end, so that nothing new is ordered then.
	 * Throws if this order must not be sent any more.
	 */
	untilOrdersMayGo(): Promise<void>
	/** What so many files cost in dollars, by the vendor's list prices. `undefined` if the price isn't known. */
	costOfMade(job: JobRecord, files: number): Promise<number | undefined>
	/** The job no longer waits for a plugin that could bring its vendor. */
	isPluginGone: boolean
	lines: OrderLines
	/** The models that the vendor has refused for this job, the first one first. */
	refusedModels: RefusedModel[]
	/** Stores which model replaces one that the vendor has refused. Only for models that the user hadn't chosen. */
	replaceModel(change: SuccessorNews): Promise<void>
	/** Runs the task once there is room for it. Only a few such tasks of all jobs run at the same time. */
	inTurn<Result>(task: () => Promise<Result>): Promise<Result>
}

export interface SuccessorNews {
	nodeId?: string
	providerId: string
	model: string
	successor: string
}

export interface StepOutcome {
	patch: Partial<JobRecord>
	/** The time until the job's next step. `undefined` if the job has ended. */
	delayMs?: number
	/** If this promise resolves before `delayMs` is over, the next step comes at once. */
	ended?: Promise<void>
	/** The error that made the job fail, if there is one. */
	cause?: unknown
	/** Runs once the job has ended with this outcome. */
	onWritten?(): Promise<void>
}

/**
 * The patch for a job whose result won't be fetched, because the vendor has none or the user has cancelled the job.
 * Without `firstSubmitAt`, a retry is a new order. `vendorTaskId` stays, because the job's details show it.
 */
export const WITHOUT_TASK = { firstSubmitAt: undefined }
/** The patch for a job whose result the vendor seems to have lost, so that a retry may cost again. */
export const LOST_TASK = { firstSubmitAt: 0 }
/** The patch for a job whose order is still to be sent. */
export const UNORDERED = { ...WITHOUT_TASK, vendorTaskId: undefined }
