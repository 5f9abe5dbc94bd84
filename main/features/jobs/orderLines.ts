import type { VendorRefusal } from '#ai'
import type { JobRecord } from '#shared'

const USUAL_WAIT_MS = 30_000
const SHORTEST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 60 * 60_000
/** If the vendor hasn't refused an order after this time, the next one may be sent. */
const TAKEN_AFTER_MS = 5000

export type QueuedOrder = Pick<JobRecord, 'id' | 'providerId' | 'modelId'>

interface Line {
	/** The message of the vendor's last refusal. */
	refusal: string
	/** Each refusal begins a wait. This is the number of waits that still go on. Orders only start while it is 0. */
	pauses: number
	/** The job id of the order whose turn it is. The next one waits for the vendor's answer, or for `TAKEN_AFTER_MS`. */
	ahead?: string
	waiting: { id: string; start(): void }[]
	/** The position of each order that had to wait, by job id. An order that is refused again keeps its position. */
	places: Map<string, number>
}

export type OrderLines = ReturnType<typeof createOrderLines>

/**
 * Makes orders wait while a vendor refuses them because it is busy. Each model of a provider has a line of its own,
 * which later orders join. After the wait, the orders are sent one by one.
 */
export function createOrderLines(schedule: (task: () => void, delayMs: number) => unknown) {
	const lines = new Map<string, Line>()
	const nameOf = ({ providerId, modelId }: QueuedOrder) => JSON.stringify([providerId, modelId])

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
		/** Why the order can't be sent now: the message of the vendor's refusal. `undefined` if it can. */
		obstacleFor(order: QueuedOrder): string | undefined {
			const line = lines.get(nameOf(order))
			return line?.ahead === order.id ? undefined : line?.refusal
		},

		/** Resolves when it is the order's turn. Rejects when the job is cancelled. */
		waitForTurn(order: QueuedOrder, signal: AbortSignal): Promise<void> {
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

		/** Call this when an order was taken, or failed although the vendor isn't busy. The next one may then be sent. */
		passed: (order: QueuedOrder): void => letFollow(nameOf(order), order.id),

		/** Call this when a job has ended, so that the next order doesn't wait for it. */
		end(id: string): void {
			for (const name of [...lines.keys()]) letFollow(name, id)
		},

		refused(order: QueuedOrder, { message, retryAfterMs = USUAL_WAIT_MS }: VendorRefusal): void {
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
