import { describeNetworkFailure } from '#ai'

const LIFETIME_MS = 5 * 60_000

interface Limits<Answer> {
	/** The value to return if `ask` fails. This value isn't kept, so the next call asks again. */
	otherwise: Answer
	atMost?: number
}

/** Keeps each answer for a while. Calls with the same key that come during a request share its answer. */
export function keepAnswers<Answer>(
	ask: (key: string) => Promise<Answer>,
	{ otherwise, atMost = 500 }: Limits<Answer>,
): (key: string) => Promise<Answer> {
	const kept = new Map<string, { answer: Answer; at: number }>()
	const underWay = new Map<string, Promise<Answer>>()

	async function askAndKeep(key: string): Promise<Answer> {
		try {
			const answer = await ask(key)
			if (!kept.has(key) && kept.size >= atMost) kept.delete(kept.keys().next().value!)
			kept.set(key, { answer, at: Date.now() })
			return answer
		} catch (error) {
			console.warn(`[market] ${key}: ${describeNetworkFailure(error)}`)
			return otherwise
		} finally {
			underWay.delete(key)
		}
	}

	return async (key) => {
		const former = kept.get(key)
		if (former && Date.now() - former.at < LIFETIME_MS) return former.answer
		const asked = underWay.get(key) ?? askAndKeep(key)
		underWay.set(key, asked)
		return await asked
	}
}
