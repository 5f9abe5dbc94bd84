/** The number of edits that the main process has not answered yet, and of all edits that were sent. */
let unanswered = 0
let sent = 0
const waiting = new Set<() => void>()

export const hasOpenEdits = (): boolean => unanswered > 0

/**
 * Waits until all edits are stored, then reads. Reads again if an edit was sent meanwhile, so that no outdated answer
 * replaces the edit.
 */
export async function readAfterEdits<Answer>(read: () => Promise<Answer>): Promise<Answer> {
	for (;;) {
		if (unanswered > 0) await new Promise<void>((resolve) => waiting.add(resolve))
		const before = sent
		const answer = await read()
		if (sent === before) return answer
	}
}

export async function sendEdit<Answer>(send: () => Promise<Answer>): Promise<Answer> {
	unanswered++
	sent++
	try {
		return await send()
	} finally {
		unanswered--
		if (unanswered === 0) {
			for (const goOn of waiting) goOn()
			waiting.clear()
		}
	}
}
