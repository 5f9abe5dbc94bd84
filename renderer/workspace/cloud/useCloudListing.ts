/*
 * Holds the state of browsing one folder of one bucket. A new `folder` object runs an effect that
 * lists the folder from its start through `usePagedAnswer`, which drops the answers of overtaken
 * requests; `loadMore` joins the next page to what is there. The bucket's id is kept in a ref for
 * requests and in state for rendering, because a request without an id learns from its answer
 * which bucket was listed.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { BucketListing } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { usePagedAnswer } from './usePagedAnswer'

const STORAGE_PAGE_SIZE = 60
const LARGEST_PAGE = 200

/**
 * The cursor must come from `next`, or the same page would be asked for again.
 */
const join = (before: BucketListing, next: BucketListing): BucketListing => ({
	...next,
	folders: [...before.folders, ...next.folders],
	files: [...before.files, ...next.files],
})

type Ask = (cursor: string | null, limit: number) => Promise<BucketListing>

const countOf = ({ folders, files }: BucketListing): number => folders.length + files.length

/** Lists a folder again until it has as many entries as were shown before, so that the view keeps its place. */
async function askAgain(ask: Ask, shownCount: number): Promise<BucketListing> {
	// With nothing shown this asks for 60 entries, with 150 shown for 150. With 450 shown it asks
	// for 200, and the loop adds pages until 450 are reached or the folder ends.
	let listing = await ask(null, Math.min(Math.max(shownCount, STORAGE_PAGE_SIZE), LARGEST_PAGE))
	while (listing.nextCursor !== null && countOf(listing) < shownCount)
		listing = join(listing, await ask(listing.nextCursor, LARGEST_PAGE))
	return listing
}

/** One folder of one of the user's buckets. */
export function useCloudListing() {
	const [configId, setShownId] = useState<string | null>(null)
	// The folder is listed again whenever `folder` is another object, so `refresh` replaces it with a copy.
	const [folder, setFolder] = useState({ prefix: '' })
	const { answer, loading, error, load, clear } = usePagedAnswer(join)
	// As a ref, the id can change after an answer without rebuilding `loadPage`, which would run
	// the effect and list the folder again.
	const askedId = useRef(configId)
	const shownCount = useRef(0)
	// `navigate` clears the answer, so another folder starts from 0, while `refresh` leaves the
	// answer and thus the count.
	shownCount.current = answer ? countOf(answer) : 0

	const loadPage = useCallback(
		async (prefix: string, before?: BucketListing) => {
			const configId = askedId.current ?? undefined
			const ask: Ask = (cursor, limit) => ipcClient.storage.list.invoke({ configId, prefix, cursor, limit })
			const page = await load(
				(cursor) => (before ? ask(cursor, STORAGE_PAGE_SIZE) : askAgain(ask, shownCount.current)),
				before,
			)
			if (!page) return
			askedId.current = page.configId
			setShownId(page.configId)
		},
		[load],
	)
	useEffect(() => void loadPage(folder.prefix), [folder, loadPage])

	const navigate = useCallback(
		(prefix: string) => {
			clear()
			setFolder({ prefix })
		},
		[clear],
	)
	const setConfigId = useCallback(
		(id: string) => {
			// Must be set before `navigate`, whose effect reads it for the request.
			askedId.current = id
			setShownId(id)
			navigate('')
		},
		[navigate],
	)
	const refresh = useCallback(() => setFolder(({ prefix }) => ({ prefix })), [])

	const { folders = [], files = [], nextCursor = null } = answer ?? {}
	return {
		configId,
		prefix: folder.prefix,
		folders,
		files,
		loading: loading === 'first',
		loadingMore: loading === 'more',
		error,
		cursor: nextCursor,
		urlExpiresAt: answer?.urlExpiresAt ?? null,
		isEmpty: !loading && answer !== undefined && folders.length + files.length === 0 && nextCursor === null,
		setConfigId,
		navigate,
		loadMore: () => {
			// A second request would overtake the running one and discard its answer.
			if (answer?.nextCursor && !loading) void loadPage(folder.prefix, answer)
		},
		refresh,
	}
}
