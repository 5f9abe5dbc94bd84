import { useEffect, useState } from 'react'
import { errorText } from '#shared'

/** What is asked for by this key, undefined until the answer is there; one that comes too late is dropped. */
export function useAnswer<Answer>(ask: (key: string) => Promise<Answer>, key: string) {
	const [answer, setAnswer] = useState<{ of: string; value?: Answer; error?: string }>()
	// biome-ignore lint/correctness/useExhaustiveDependencies: the question is always the same one
	useEffect(() => {
		let isWanted = true
		const take = (given: { value?: Answer; error?: string }) => isWanted && setAnswer({ of: key, ...given })
		ask(key).then(
			(value) => take({ value }),
			(error) => take({ error: errorText(error) }),
		)
		return () => {
			isWanted = false
		}
	}, [key])
	return answer?.of === key ? answer : undefined
}
