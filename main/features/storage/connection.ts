import { setTimeout as pause } from 'node:timers/promises'
import { TemporaryError } from '#ai'
import { Failure, reason, whyOf } from '#shared'
import { unlessAborted } from '../../core/unlessAborted'

/**
 * How long requests of an upload that has begun are repeated while the service is busy or the connection is down, for
 * example in a tunnel.
 */
const LONGEST_OUTAGE_MS = 10 * 60_000
/**
 * How long an upload without `waits` gives a service to take the first bytes. After that, the caller may store the file
 * elsewhere.
 */
const FIRST_PATIENCE_MS = 5000
/** Bytes that are sent within this time don't count as taken, because they may still be in the system's own buffers. */
const BURST_MS = 1000
const RETRY_DELAY_MS = 1000
const LONGEST_RETRY_DELAY_MS = 5000
/** How often a request is sent to a busy service that hasn't taken a part of the file yet. */
const BUSY_TRIES = 3

/** The service didn't answer, because the connection failed. */
export class NoAnswer extends TemporaryError {}

interface ConnectionOptions {
	signal?: AbortSignal
	/** Waits also if the service can't be reached at the start. Otherwise the upload fails after `FIRST_PATIENCE_MS`. */
	waits?: boolean
	/** The connection has failed or the service is busy. The request will be repeated. */
	onOutage?(failure: Error): void
}

/** The connection to a service during one upload. Requests that fail in an outage are repeated. */
export class Connection {
	readonly signal: AbortSignal
	private readonly ending = new AbortController()
	private workedAt = performance.now()
	private hasBegun = false
	/** The last failure after which a request was repeated. */
	lastFailure: Error | undefined
	private firstWait: NodeJS.Timeout | undefined

	constructor(private readonly options: ConnectionOptions = {}) {
		const { signal, waits } = options
		this.signal = signal ? AbortSignal.any([signal, this.ending.signal]) : this.ending.signal
		if (waits) return
		const silent = new Failure(reason('storageSilent', { seconds: FIRST_PATIENCE_MS / 1000 }))
		this.firstWait = setTimeout(() => this.end(this.lastFailure ?? silent), FIRST_PATIENCE_MS)
		this.firstWait.unref()
	}

	/** Makes all requests that are still running fail with this error. */
	end(failure: unknown): void {
		clearTimeout(this.firstWait)
		this.ending.abort(failure)
	}

	/** Sends the request, and repeats it for some time if the connection fails or the service is busy. */
	async ask<Answer>(question: (onSent: () => void) => Promise<Answer>): Promise<Answer> {
		let busy = 0
		for (let tries = 1; ; tries++) {
			this.signal.throwIfAborted()
			const askedAt = performance.now()
			const onSent = () => performance.now() - askedAt > BURST_MS && this.hasTaken()
			try {
				// The requests of the services' packages go on after an abort, but their answers are ignored.
				const answer = await unlessAborted(this.signal, question(onSent))
				this.workedAt = performance.now()
				this.firstWait?.refresh()
				return answer
			} catch (error) {
				this.signal.throwIfAborted()
				const isOver = error instanceof NoAnswer || this.hasBegun ? this.isGone() : ++busy === BUSY_TRIES
				if (!(error instanceof TemporaryError) || isOver) throw error
				this.lastFailure = error
				this.options.onOutage?.(error)
			}
			const delayMs = Math.min(RETRY_DELAY_MS * tries, LONGEST_RETRY_DELAY_MS)
			await pause(delayMs, undefined, { signal: this.signal }).catch(() => {})
		}
	}

	/**
	 * Call this once the service has taken a part of the file. From then on the upload survives an outage of up to
	 * `LONGEST_OUTAGE_MS`.
	 */
	hasTaken(): void {
		this.workedAt = performance.now()
		this.hasBegun = true
		clearTimeout(this.firstWait)
		this.firstWait = undefined
	}

	private isGone = (): boolean => performance.now() - this.workedAt > LONGEST_OUTAGE_MS
}

/** The HTTP status that a service has answered with. Each service's package puts it elsewhere in its errors. */
export function statusOf(error: unknown): number | undefined {
	const { status, statusCode, cause } = Object(error) as Record<string, unknown>
	const own = [status, statusCode].find((code) => typeof code === 'number' && code > 0) as number | undefined
	return own ?? (cause ? statusOf(cause) : undefined)
}

/** Whether a service with this HTTP status may carry out the same request later. */
export const isBusy = (status: number): boolean => status >= 500 || status === 429

/**
 * Turns an error of a service's package into a `TemporaryError` if the service is busy. Without an HTTP status it
 * becomes a `NoAnswer`, because the service hasn't answered then.
 */
export const serviceAnswer = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
	answer.catch((error) => {
		const status = statusOf(error)
		if (!status) throw new NoAnswer(whyOf(error), { cause: error })
		throw isBusy(status) ? new TemporaryError(whyOf(error), { cause: error }) : error
	})
