import { errorText, Failure, newUuid, reason, reasonText } from '#shared'
import type {
	AdapterCallOptions,
	AsyncMediaAdapter,
	ImageAdapter,
	ImageRequest,
	MediaResult,
	PollResult,
} from './contract'

interface Task {
	result: Promise<MediaResult>
	state: PollResult
}

const tasks = new Map<string, Task>()

/**
 * Presents work that runs in this process as a vendor's task. Polls that tell of a failure carry the error itself: a web
 * account that is missing, or a vendor that is busy, must be told from other failures.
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
			const task: Task = { result: run(request, { ...options, begin }), state: { status: 'running' } }
			tasks.set(vendorTaskId, task)
			// Nobody fetches what comes after a cancel: it would stay in memory.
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
			// Work that has just ended reports so at once.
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
