/** Edits that the main process has not answered for yet, and how many were ever sent. */
let unanswered = 0
let sent = 0
const waiting = new Set<() => void>()

export const hasOpenEdits = (): boolean => unanswered > 0

/** Reads once all edits have been answered, and again when one was made meanwhile: no old answer covers a new edit. */
export async function unlessEdited<Answer>(read: () => Promise<Answer>): Promise<Answer> {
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
