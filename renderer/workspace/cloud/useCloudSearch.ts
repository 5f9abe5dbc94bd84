import { useCallback, useEffect } from 'react'
import type { BucketSearchResult } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { usePagedAnswer } from './usePagedAnswer'

const STORAGE_SEARCH_DEBOUNCE_MS = 300
const STORAGE_SEARCH_MIN_CHARS = 2

const join = (before: BucketSearchResult, next: BucketSearchResult): BucketSearchResult => ({
	...next,
	files: [...before.files, ...next.files],
	scanned: before.scanned + next.scanned,
})

interface CloudSearch {
	enabled: boolean
	configId: string | null
	/** The folder to search, with all below it. */
	prefix: string
	query: string
}

/** The files whose names hold what was typed. */
export function useCloudSearch({ enabled, configId, prefix, query }: CloudSearch) {
	const typed = query.trim()
	const active = enabled && typed.length >= STORAGE_SEARCH_MIN_CHARS
	const { answer, loading, error, load, clear, amend } = usePagedAnswer(join)

	const loadPage = useCallback(
		(before?: BucketSearchResult) => {
			const request = { configId: configId ?? undefined, prefix, query: typed }
			return load((cursor) => ipcClient.storage.search.invoke({ ...request, cursor }), before)
		},
		[load, configId, prefix, typed],
	)
	useEffect(() => {
		if (!active) return clear()
		const timer = setTimeout(() => void loadPage(), STORAGE_SEARCH_DEBOUNCE_MS)
		return () => clearTimeout(timer)
	}, [active, loadPage, clear])

	const { files = [], scanned = 0, truncated = false, nextCursor = null } = answer ?? {}
	// Between the last key and the answer, what is known belongs to other words.
	const isOfOtherWords = answer ? answer.query !== typed || answer.prefix !== prefix : !error
	return {
		active,
		files,
		scanned,
		truncated,
		cursor: nextCursor,
		loading: loading === 'first' || (active && isOfOtherWords),
		loadingMore: loading === 'more',
		error,
		urlExpiresAt: answer?.urlExpiresAt ?? null,
		loadMore: () => {
			if (answer?.nextCursor && !loading) void loadPage(answer)
		},
		refresh: () => {
			if (active) void loadPage()
		},
		/** They are deleted. */
		forget: (keys: readonly string[]) => {
			const gone = new Set(keys)
			amend((result) => ({ ...result, files: result.files.filter(({ key }) => !gone.has(key)) }))
		},
	}
}
