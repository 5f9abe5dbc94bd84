import { useCallback, useEffect, useRef } from 'react'
import type { BucketSearchResult } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { usePagedAnswer } from './usePagedAnswer'

const STORAGE_SEARCH_DEBOUNCE_MS = 300
const STORAGE_SEARCH_MIN_CHARS = 2

const join = (before: BucketSearchResult, next: BucketSearchResult): BucketSearchResult => ({
	...next,
	files: [...before.files, ...next.files],
	scanned: before.scanned + next.scanned,
})

interface CloudSearch {
	configId: string | null
	/** The folder to search, with all below it. */
	prefix: string
	query: string
}

/** The files whose names contain what was typed. If that has a "/", their paths are compared instead. */
export function useCloudSearch({ configId, prefix, query }: CloudSearch) {
	const typed = query.trim()
	const active = typed.length >= STORAGE_SEARCH_MIN_CHARS
	const { answer, loading, error, load, clear, amend } = usePagedAnswer(join)

	const loadPage = useCallback(
		(before?: BucketSearchResult, leastScanned = 0) => {
			const request = { configId: configId ?? undefined, prefix, query: typed }
			const ask = (cursor: string | null) => ipcClient.storage.search.invoke({ ...request, cursor })
			return load(async (cursor) => {
				let result = await ask(cursor)
				while (result.nextCursor !== null && result.scanned < leastScanned)
					result = join(result, await ask(result.nextCursor))
				return result
			}, before)
		},
		[load, configId, prefix, typed],
	)
	const isAnswered = useRef(false)
	isAnswered.current =
		loading !== 'first' && answer?.configId === configId && answer.prefix === prefix && answer.query === typed
	useEffect(() => {
		if (!active) return clear()
		// This effect runs again when the folder has been listed, because `configId` is only set then. If the results have
		// already arrived, another search would only begin again at its first page.
		if (isAnswered.current) return
		const timer = setTimeout(() => void loadPage(), STORAGE_SEARCH_DEBOUNCE_MS)
		return () => clearTimeout(timer)
	}, [active, loadPage, clear])

	const { files = [], scanned = 0, truncated = false, nextCursor = null } = answer ?? {}
	// Until the results of the current search arrive, `answer` holds those of an earlier one.
	const isOutdated = answer ? answer.query !== typed || answer.prefix !== prefix : !error
	return {
		active,
		files,
		scanned,
		truncated,
		cursor: nextCursor,
		loading: loading === 'first' || (active && isOutdated),
		loadingMore: loading === 'more',
		error,
		urlExpiresAt: answer?.urlExpiresAt ?? null,
		loadMore: () => {
			if (answer?.nextCursor && !loading) void loadPage(answer)
		},
		/** Searches again, through as many files as before, so that the view keeps its place. */
		refresh: () => {
			if (active) void loadPage(undefined, scanned)
		},
		/** Removes deleted files from the results. */
		forget: (gone: ReadonlySet<string>) => {
			amend((result) => ({ ...result, files: result.files.filter(({ key }) => !gone.has(key)) }))
		},
	}
}
