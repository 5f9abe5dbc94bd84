import { useCallback, useRef, useState } from 'react'
import { errorText } from '#shared'

interface Page {
	nextCursor: string | null
}

interface PagedAnswer<Answer> {
	/** All pages so far as one; absent until the first has arrived. */
	answer?: Answer
	loading?: 'first' | 'more'
	error?: string
}

/** An answer that comes page by page. Only what was asked for last counts. */
export function usePagedAnswer<Answer extends Page>(join: (before: Answer, next: Answer) => Answer) {
	const [paged, setPaged] = useState<PagedAnswer<Answer>>({})
	const newest = useRef(0)

	/** Follows `before`, or starts anew; what is shown stays until the answer is there. */
	const load = useCallback(
		async (ask: (cursor: string | null) => Promise<Answer>, before?: Answer): Promise<Answer | undefined> => {
			const request = ++newest.current
			setPaged(({ answer }) => ({ answer, loading: before ? 'more' : 'first' }))
			try {
				const next = await ask(before?.nextCursor ?? null)
				if (request !== newest.current) return undefined
				setPaged({ answer: before ? join(before, next) : next })
				return next
			} catch (error) {
				if (request === newest.current) setPaged({ answer: before, error: errorText(error) })
				return undefined
			}
		},
		[join],
	)

	const clear = useCallback(() => {
		newest.current++
		setPaged({})
	}, [])

	/** Changes what has arrived. */
	const amend = useCallback((change: (answer: Answer) => Answer) => {
		setPaged((paged) => (paged.answer ? { ...paged, answer: change(paged.answer) } : paged))
	}, [])

	return { ...paged, load, clear, amend }
}
