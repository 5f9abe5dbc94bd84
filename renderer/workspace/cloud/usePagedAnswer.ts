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

/** An answer that arrives page by page. If requests overlap, only the last one counts. */
export function usePagedAnswer<Answer extends Page>(join: (before: Answer, next: Answer) => Answer) {
	const [paged, setPaged] = useState<PagedAnswer<Answer>>({})
	const newest = useRef(0)

	/** Loads the page after `before`, or else the first one. The old answer is shown during the request. */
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

	/** Changes the answer that has arrived so far. */
	const amend = useCallback((change: (answer: Answer) => Answer) => {
		setPaged((paged) => (paged.answer ? { ...paged, answer: change(paged.answer) } : paged))
	}, [])

	return { ...paged, load, clear, amend }
}
