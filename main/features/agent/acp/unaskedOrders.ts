import type { OrderSummary } from '#shared'

/** How much an agent may spend before the user is asked. The tooltips of the auto-approve switch name this sum too. */
const MAX_UNASKED_USD = 5
/** Sums of prices such as 0.1 + 0.2 are slightly off, so the limit is raised by this much. */
const ROUNDING_USD = 1e-9

/**
 * Adds up what an agent orders without asking. There is a limit, because an agent that is woken again and again could
 * spend a lot.
 */
export class UnaskedOrders {
	#costUsd = 0
	#isStopped = false

	/** Call it when the user has written a prompt or agreed to an order. */
	startAnew(): void {
		this.#costUsd = 0
		this.#isStopped = false
	}

	/** Call it when the user has refused something. `take` then returns `false` even for a small order. */
	stop(): void {
		this.#isStopped = true
	}

	/** Counts the order and returns `true`, or returns `false` if the user has to be asked. */
	take({ made, costUsd, unpriced }: OrderSummary): boolean {
		if (this.#isStopped) return false
		// Texts don't count, because they cost almost nothing.
		if (made.text) return true
		const total = this.#costUsd + costUsd
		// A single generation without a known price is allowed, but uses up the limit, because it may cost any sum.
		if (total > MAX_UNASKED_USD + ROUNDING_USD || unpriced > 1) return false
		this.#costUsd = unpriced > 0 ? Number.POSITIVE_INFINITY : total
		return true
	}
}
