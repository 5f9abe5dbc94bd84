import type { JobRecord } from '#shared'
import { filledText } from './jobInput'

const DRAWN_AT_ONCE = 3

interface Batch {
	drawn: Set<string>
	/** The functions that let the waiting orders go on, by job id, in the order in which they came. */
	waiting: Map<string, () => void>
}

type Order = Pick<JobRecord, 'id' | 'type' | 'input'>

/** Lets only three jobs of a batch make pictures at a time. The others stay queued, so they can still be cancelled. */
export function createBatchTurns() {
	const batches = new Map<string, Batch>()

	function batchOf({ type, input }: Order): Batch | undefined {
		const name = type === 'image_gen' ? filledText(input.batch) : undefined
		if (!name) return undefined
		const batch = batches.get(name) ?? { drawn: new Set(), waiting: new Map() }
		batches.set(name, batch)
		return batch
	}

	function advance({ drawn, waiting }: Batch): void {
		for (const [id, start] of waiting) {
			if (drawn.size >= DRAWN_AT_ONCE) return
			waiting.delete(id)
			drawn.add(id)
			start()
		}
	}

	return {
		/** Counts a job that an earlier run of the app has ordered as one of the three. */
		resume: (order: Order): void => void batchOf(order)?.drawn.add(order.id),

		/** Resolves when it is the order's turn, which lasts until `end` is called. Rejects when the job is cancelled. */
		take(order: Order, signal: AbortSignal): Promise<void> {
			return new Promise((resolve, reject) => {
				signal.throwIfAborted()
				const batch = batchOf(order)
				if (!batch || batch.drawn.has(order.id)) return resolve()
				batch.waiting.set(order.id, resolve)
				signal.addEventListener('abort', () => reject(signal.reason), { once: true })
				advance(batch)
			})
		},

		/** Removes waiting orders. Call this before several are cancelled, or each that ends would start the next one. */
		leave(ids: readonly string[]): void {
			for (const { waiting } of batches.values()) for (const id of ids) waiting.delete(id)
		},

		end(id: string): void {
			for (const [name, batch] of batches) {
				batch.waiting.delete(id)
				if (batch.drawn.delete(id)) advance(batch)
				if (batch.drawn.size + batch.waiting.size === 0) batches.delete(name)
			}
		},
	}
}
