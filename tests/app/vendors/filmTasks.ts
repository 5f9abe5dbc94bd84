import type * as z from 'zod'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'

export interface MediaVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How many polls are answered with “still running”. */
	runningPolls?: number
	film?: Uint8Array
	/** Models that the vendor has switched off. */
	gone?: string[]
}

/** The public address of a picture, or the picture itself as a data URL. */
export const PICTURE_ADDRESS = /^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/

interface FilmTasks {
	orderPath: string
	/** The requests that each model accepts. */
	models: Record<string, z.ZodType>
	/** The path for polling a task. */
	taskPath(taskId: string, model: string): string
	/** The path of the films. Requests with a key are refused there. */
	filmPath: string
	taken(taskId: string): object
	running(taskId: string): object
	done(taskId: string, filmUrl: string): object
	refusals: {
		key: VendorAnswer
		noSuchModel(model: string): VendorAnswer
		badOrder(complaint: string): VendorAnswer
		/** Checks rules that only this vendor has. */
		request?(request: VendorRequest): VendorAnswer | undefined
	}
}

/**
 * The API of most vendors for films: the app orders a film, polls its task until it is done, and downloads the film.
 */
export const filmTasks =
	({ orderPath, models, taskPath, filmPath, taken, running, done, refusals }: FilmTasks) =>
	({ apiKey, runningPolls = 0, film = new Uint8Array([0, 1, 2]), gone = [] }: MediaVendorOptions): VendorApi => {
		const tasks = new Map<string, { id: string; polls: number }>()
		return (request) => {
			const { method, path, headers, body } = request
			if (path === filmPath) return headers.authorization ? { status: 400 } : { body: film }
			const task = method === 'GET' ? tasks.get(path) : undefined
			if (!task && !(method === 'POST' && path === orderPath)) return undefined
			if (headers.authorization !== `Bearer ${apiKey}`) return refusals.key
			if (task) {
				const isDone = task.polls++ >= runningPolls
				return { body: isDone ? done(task.id, `http://${headers.host}${filmPath}`) : running(task.id) }
			}
			const schema = gone.includes(body.model) ? undefined : models[body.model]
			const refusal = refusals.request?.(request)
			if (refusal) return refusal
			if (!schema) return refusals.noSuchModel(body.model)
			const { complaint } = checkBody(schema, body)
			if (complaint !== undefined) return refusals.badOrder(complaint)
			const id = `film ${tasks.size + 1}`
			tasks.set(taskPath(encodeURIComponent(id), body.model), { id, polls: 0 })
			return { body: taken(id) }
		}
	}
