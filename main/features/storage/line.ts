import { setTimeout as pause } from 'node:timers/promises'
import { PassingError } from '#ai'
import { Failure, reason, whyOf } from '#shared'
import { unlessAborted } from '../../core/unlessAborted'

/** A train's tunnel, a change of networks: uploads outlast that. */
const LONGEST_OUTAGE_MS = 10 * 60_000
/** Until then a service has taken something, or whoever has another place for the file turns there. */
const FIRST_PATIENCE_MS = 5000
/** The system's own buffers swallow a first burst, though nobody takes it. */
const BURST_MS = 1000
const RETRY_DELAY_MS = 1000
const LONGEST_RETRY_DELAY_MS = 5000
/** Of a service that answers, but can't right now. */
const BUSY_TRIES = 3

/** Nobody answered: the connection is what failed. */
export class NoAnswer extends PassingError {}

interface LineOptions {
	signal?: AbortSignal
	/** Also for a service that can't be reached from the start. */
	waits?: boolean
	/** The connection has failed, and will be tried again. */
	onOutage?(failure: NoAnswer): void
}

/** The connection to a service during one upload: what it swallows is sent again once it is back. */
export class Line {
	readonly signal: AbortSignal
	private readonly ending = new AbortController()
	private workedAt = performance.now()
	private lastFailure: Error | undefined
	private firstWait: NodeJS.Timeout | undefined

	constructor(private readonly options: LineOptions = {}) {
		const { signal, waits } = options
		this.signal = signal ? AbortSignal.any([signal, this.ending.signal]) : this.ending.signal
		if (waits) return
		const silent = new Failure(reason('storageSilent', { seconds: FIRST_PATIENCE_MS / 1000 }))
		this.firstWait = setTimeout(() => this.end(this.lastFailure ?? silent), FIRST_PATIENCE_MS)
		this.firstWait.unref()
	}

	/** Whatever is still asked fails with this. */
	end(failure: unknown): void {
		clearTimeout(this.firstWait)
		this.ending.abort(failure)
	}

	/** Asks until there is an answer, or the connection has been gone for too long. */
	async ask<Answer>(question: (onSent: () => void) => Promise<Answer>): Promise<Answer> {
		let busy = 0
		for (let tries = 1; ; tries++) {
			this.signal.throwIfAborted()
			const askedAt = performance.now()
			const onSent = () => performance.now() - askedAt > BURST_MS && this.hasTaken()
			try {
				// The packages of the services can't be stopped: their answer is left to itself.
				const answer = await unlessAborted(this.signal, question(onSent))
				this.workedAt = performance.now()
				this.firstWait?.refresh()
				return answer
			} catch (error) {
				this.signal.throwIfAborted()
				const isOver = error instanceof NoAnswer ? this.isGone() : ++busy === BUSY_TRIES
				if (!(error instanceof PassingError) || isOver) throw error
				this.lastFailure = error
				if (error instanceof NoAnswer) this.options.onOutage?.(error)
			}
			const delayMs = Math.min(RETRY_DELAY_MS * tries, LONGEST_RETRY_DELAY_MS)
			await pause(delayMs, undefined, { signal: this.signal }).catch(() => {})
		}
	}

	/** Some of the file has arrived: from now on the upload outlasts an outage. */
	hasTaken(): void {
		this.workedAt = performance.now()
		clearTimeout(this.firstWait)
		this.firstWait = undefined
	}

	private isGone = (): boolean => performance.now() - this.workedAt > LONGEST_OUTAGE_MS
}

/** The status that a service has answered with, whatever package has asked it. */
export function statusOf(error: unknown): number | undefined {
	const { status, statusCode, cause } = Object(error) as Record<string, unknown>
	const own = [status, statusCode].find((code) => typeof code === 'number' && code > 0) as number | undefined
	return own ?? (cause ? statusOf(cause) : undefined)
}

/** For what the services' packages ask: without a status nobody answered. */
export const serviceAnswer = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
	answer.catch((error) => {
		throw statusOf(error) ? error : new NoAnswer(whyOf(error), { cause: error })
	})
