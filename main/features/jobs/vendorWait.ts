import { MissingVendorError } from '#ai'
import { errorText, findReason, type JobRecord, jobPhase } from '#shared'
import type { StepOutcome } from './stepTools'

/** How long jobs wait for a plugin. The windows load the plugins, and load them again after an update. */
const PLUGIN_WAIT_MS = 2 * 60_000
const PLUGIN_RETRY_MS = 2000

export interface WaitOptions {
	schedule(callback: () => void, delayMs: number): unknown
	/** Says whether a plugin that may bring more vendors is still to be loaded. */
	mayVendorsCome(): Promise<boolean>
}

export interface WaitingRun {
	/** How long the job has waited for its vendor. Counted by the retries, because the computer may sleep meanwhile. */
	missingMs?: number
}

const hasWaited = ({ missingMs = 0 }: WaitingRun): boolean => missingMs >= PLUGIN_WAIT_MS

/** Says whether the job's message is about a missing provider, or about a missing plugin for its type. */
const saysMissing = ({ error = '' }: JobRecord): boolean =>
	['providerGone', 'noProcessor'].includes(findReason(error)?.name ?? '')

/** Lets jobs wait for a missing provider, or for the plugin that brings it. */
export function createVendorWait({ schedule, mayVendorsCome }: WaitOptions) {
	/** The windows may still be loading the plugins. */
	let isStarting = true
	return {
		/** Call it when the app starts, as its windows then load the plugins. */
		begin(): void {
			schedule(() => {
				isStarting = false
			}, PLUGIN_WAIT_MS)
		},

		/**
		 * Whether the job has waited long enough. A retry only waits while a plugin that may bring more vendors is still to
		 * be loaded.
		 */
		isOver: async (job: JobRecord, run: WaitingRun): Promise<boolean> =>
			hasWaited(run) || (jobPhase(job) === 'reclaiming' && !(await mayVendorsCome())),

		/**
		 * Runs a step of a job. If the job's vendor is missing, the step is tried again for a while, because a plugin may
		 * bring the vendor, or the user may add the provider again. Jobs that no vendor has taken yet only wait while the
		 * app starts. Jobs that a vendor has taken also wait later, because they may be paid for.
		 */
		async during(job: JobRecord, run: WaitingRun, step: () => Promise<StepOutcome>): Promise<StepOutcome> {
			// A plugin that is still to be loaded now may be there once the step has failed. The step doesn't wait for this
			// answer, because the jobs of a batch would then begin in another order.
			const wasExpected = isStarting && mayVendorsCome().catch(() => false)
			try {
				const outcome = await step()
				run.missingMs = undefined
				return saysMissing(job) ? { ...outcome, patch: { error: undefined, ...outcome.patch } } : outcome
			} catch (error) {
				if (!(error instanceof MissingVendorError)) throw error
				const isExpected = (await wasExpected) || (await mayVendorsCome())
				// If nothing was ordered yet, a caller that waits for the result is told at once what is missing.
				const isAwaited = isStarting && job.origin !== 'caller' && isExpected
				const mayCome = job.vendorTaskId ? !hasWaited(run) : isAwaited
				if (!mayCome) throw error
				run.missingMs = (run.missingMs ?? 0) + PLUGIN_RETRY_MS
				// Without a plugin to wait for, only the user can bring the provider back.
				const told = !isExpected && { error: errorText(error) }
				return { patch: { status: job.status, ...told }, delayMs: PLUGIN_RETRY_MS }
			}
		},
	}
}
