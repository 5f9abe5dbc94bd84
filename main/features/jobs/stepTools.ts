import type { JobRecord, Why } from '#shared'
import type { StoredAsset } from '../assets/storeAsset'
import type { RefusedModel } from '../providers/findServing'
import type { OrderLines } from './orderLines'

export interface StepTools {
	/** Fires when the job is cancelled. */
	signal: AbortSignal
	now(): number
	storeAsset(bytes: Uint8Array, mimeType: string): Promise<StoredAsset>
	/** Writes before the vendor is asked; false when the job has been cancelled meanwhile. */
	write(patch: Partial<JobRecord>): Promise<boolean>
	/** Says in the job what holds it up; without a reason, that it goes on. */
	hold(why?: Why): Promise<void>
	/** Call it before each order goes out: while the app is about to end, nothing new is ordered. */
	untilOrdersMayGo(): Promise<void>
	/** By the list, of as many files as were made. */
	costOfMade(job: JobRecord, files: number): Promise<number | undefined>
	/** Nobody knows the vendor of the job, and no plugin is expected to bring it. */
	isPluginGone: boolean
	lines: OrderLines
	/** The models that the vendor has refused for this job, the first one first. */
	refusedModels: RefusedModel[]
	/** Nobody had chosen the model that is gone: this one serves from now on. */
	replaceModel(change: SuccessorNews): Promise<void>
	/** Runs a few of such tasks at a time, whichever jobs they are of. */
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
	/** Until the job's next step; none when it has ended. */
	delayMs?: number
	/** The next step comes as soon as this is fulfilled. */
	ended?: Promise<void>
	/** What made the vendor's task fail, if that is known. */
	cause?: unknown
	/** Runs once the job has ended with this outcome. */
	onWritten?(): Promise<void>
}

/** Marks a job whose vendor has nothing for it any more: another try is a new order. People still see the old task. */
export const WITHOUT_TASK = { firstSubmitAt: undefined }
/** Marks one that is yet to be ordered. */
export const UNORDERED = { ...WITHOUT_TASK, vendorTaskId: undefined }
