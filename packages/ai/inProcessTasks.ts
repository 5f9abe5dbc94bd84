import { errorText, Failure, newUuid, reason, reasonText } from '#shared'
import type {
	AdapterCallOptions,
	AsyncMediaAdapter,
	ImageAdapter,
	ImageRequest,
	MediaResult,
	PollResult,
} from './contract'
import { networkTrouble } from './videoTask'

interface Task {
	result: Promise<MediaResult>
	state: PollResult
}

const tasks = new Map<string, Task>()

/**
 * Makes work that runs in this process look like a vendor's task. After a failure, `poll` returns the error itself,
 * because callers treat a missing web account or a busy vendor differently from other failures.
 */
export function wrapTaskAsAsync<Request>(
	run: (request: Request, options: AdapterCallOptions) => Promise<MediaResult>,
	waitsItsTurn?: true,
): AsyncMediaAdapter<Request> {
	return {
		waitsItsTurn,
		submit: async (request, options = {}) => {
			const vendorTaskId = newUuid()
			let hasBegun = () => {}
			const begun = new Promise<void>((resolve) => {
				hasBegun = resolve
			})
			const begin = async () => {
				await options.begin?.()
				hasBegun()
			}
			const state: PollResult = { status: 'running' }
			const stall = (error?: Error) => {
				task.state = error ? networkTrouble(error) : state
			}
			const task: Task = { result: run(request, { ...options, begin, stall }), state }
			tasks.set(vendorTaskId, task)
			// The result of a cancelled task is never fetched, so it would stay in memory.
			options.signal?.addEventListener('abort', () => tasks.delete(vendorTaskId), { once: true })
			const ended = task.result.then(
				() => {
					task.state = { status: 'succeeded' }
				},
				(error: unknown) => {
					task.state = { status: 'failed', message: errorText(error), error }
				},
			)
			if (waitsItsTurn) await Promise.race([begun, ended])
			return { vendorTaskId, ended }
		},
		poll: async (vendorTaskId): Promise<PollResult> => {
			// Waits a moment, so that work that has just ended is reported as ended.
			await new Promise((resolve) => setTimeout(resolve, 0))
			const message = reasonText('taskLost', { id: vendorTaskId })
			return tasks.get(vendorTaskId)?.state ?? { status: 'failed', message, task: 'lost' }
		},
		fetchResult: async (vendorTaskId) => {
			const task = tasks.get(vendorTaskId)
			if (!task) throw new Failure(reason('taskLost', { id: vendorTaskId }))
			const result = await task.result
			tasks.delete(vendorTaskId)
			return result
		},
	}
}

export const wrapImageAsAsync = (adapter: ImageAdapter): AsyncMediaAdapter<ImageRequest> =>
	wrapTaskAsAsync((request: ImageRequest, options) => adapter.generate(request, options), adapter.waitsItsTurn)
