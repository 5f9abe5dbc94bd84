import type { VendorRefusal } from '#ai'
import type { JobRecord } from '#shared'

const USUAL_WAIT_MS = 30_000
const SHORTEST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 60 * 60_000
/** Vendors refuse at once: an order of which nothing was heard for so long was taken. */
const TAKEN_AFTER_MS = 5000

export type Order = Pick<JobRecord, 'id' | 'providerId' | 'modelId'>

interface Line {
	/** What the vendor said. */
	refusal: string
	/** Waits that aren't over. */
	pauses: number
	/** The order that has gone out first, as long as nobody knows whether it was taken. */
	ahead?: string
	waiting: { id: string; start(): void }[]
	/** Of every order that it has held up: who is refused again keeps the own one. */
	places: Map<string, number>
}

export type OrderLines = ReturnType<typeof createOrderLines>

/**
 * A vendor that works on all that it can refuses further orders. Those wait, one line for each model of a provider, with
 * all that come later. When the wait is over one goes first, and the others follow as they are taken.
 */
export function createOrderLines(schedule: (task: () => void, delayMs: number) => unknown) {
	const lines = new Map<string, Line>()
	const nameOf = ({ providerId, modelId }: Order) => JSON.stringify([providerId, modelId])

	function advance(name: string): void {
		const line = lines.get(name)
		if (!line || line.ahead || line.pauses > 0) return
		const next = line.waiting.shift()
		if (!next) return void lines.delete(name)
		line.ahead = next.id
		schedule(() => letFollow(name, next.id), TAKEN_AFTER_MS)
		next.start()
	}

	function placeOf({ places }: Line, id: string): number {
		if (!places.has(id)) places.set(id, places.size)
		return places.get(id)!
	}

	function letFollow(name: string, id: string): void {
		const line = lines.get(name)
		if (line?.ahead !== id) return
		line.ahead = undefined
		advance(name)
	}

	return {
		/** Why the order can't go out now, in the vendor's words. */
		obstacleFor(order: Order): string | undefined {
			const line = lines.get(nameOf(order))
			return line?.ahead === order.id ? undefined : line?.refusal
		},

		/** Resolves when it is the order's turn; fails when nobody wants it any more. */
		waitForTurn(order: Order, signal: AbortSignal): Promise<void> {
			return new Promise((resolve, reject) => {
				signal.throwIfAborted()
				const line = lines.get(nameOf(order))
				if (!line) return resolve()
				const own = { id: order.id, start: resolve }
				line.waiting = [...line.waiting, own].sort((a, b) => placeOf(line, a.id) - placeOf(line, b.id))
				const leave = () => {
					line.waiting = line.waiting.filter((other) => other !== own)
					reject(signal.reason)
				}
				signal.addEventListener('abort', leave, { once: true })
			})
		},

		/** The vendor has said anything but "too much": the next one may go. */
		passed: (order: Order): void => letFollow(nameOf(order), order.id),

		/** It has ended, perhaps without being ordered. */
		end(id: string): void {
			for (const name of [...lines.keys()]) letFollow(name, id)
		},

		refused(order: Order, { message, retryAfterMs = USUAL_WAIT_MS }: VendorRefusal): void {
			const name = nameOf(order)
			const line: Line = lines.get(name) ?? { refusal: message, pauses: 0, waiting: [], places: new Map() }
			lines.set(name, line)
			placeOf(line, order.id)
			line.refusal = message
			line.pauses++
			if (line.ahead === order.id) line.ahead = undefined
			const waitMs = Math.min(Math.max(retryAfterMs, SHORTEST_WAIT_MS), LONGEST_WAIT_MS)
			schedule(() => {
				line.pauses--
				advance(name)
			}, waitMs)
		},
	}
}
