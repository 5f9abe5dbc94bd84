import type { OrderSummary } from '#shared'

/** The tooltips of the switch name it too. */
const MAX_UNASKED_USD = 5
/** Sums of prices such as 0.1 + 0.2 are a little off. */
const ROUNDING_USD = 1e-9

/** What an agent has ordered without asking since the person's last word. Who is woken up again and again buys a lot. */
export class UnaskedOrders {
	#costUsd = 0
	#isStopped = false

	/** The person has said something, or agreed to an order. */
	startAnew(): void {
		this.#costUsd = 0
		this.#isStopped = false
	}

	/** The person has said no: a smaller order would be one against their will. */
	stop(): void {
		this.#isStopped = true
	}

	/** Counts the order, or says that the person has to be asked. */
	take({ made, costUsd, unpriced }: OrderSummary): boolean {
		if (this.#isStopped) return false
		// They cost next to nothing.
		if (made.text) return true
		const total = this.#costUsd + costUsd
		// What has no known price may cost any sum: after one of it nothing is left.
		if (total > MAX_UNASKED_USD + ROUNDING_USD || unpriced > 1) return false
		this.#costUsd = unpriced > 0 ? Number.POSITIVE_INFINITY : total
		return true
	}
}
