import { useEffect, useState } from 'react'
import { useCloudListing } from './useCloudListing'
import { useCloudSearch } from './useCloudSearch'

type Content = 'loading' | 'searching' | 'failed' | 'emptyFolder' | 'noMatch' | 'files'

export type CloudView = ReturnType<typeof useCloudView>

/** What is shown of the user's buckets: a folder, or what a search finds there. */
export function useCloudView(query: string) {
	const folder = useCloudListing()
	const { configId, prefix } = folder
	const [isWidened, setWidened] = useState(false)
	const search = useCloudSearch({ configId, prefix: isWidened ? '' : prefix, query })
	// biome-ignore lint/correctness/useExhaustiveDependencies: another folder or an empty query ends the wide search
	useEffect(() => setWidened(false), [configId, prefix, query.trim() === ''])

	const shown = search.active ? { ...search, folders: [] } : folder
	const contentOf = (): Content => {
		if (shown.files.length + shown.folders.length > 0) return 'files'
		if (shown.loading) return search.active ? 'searching' : 'loading'
		if (shown.error) return 'failed'
		if (search.active) return 'noMatch'
		// A folder isn't empty if only its first page is. The empty grid then loads the next page.
		return folder.isEmpty ? 'emptyFolder' : 'files'
	}
	return {
		folder,
		search,
		/** The one of `folder` and `search` that is on the screen. */
		shown,
		content: contentOf(),
		/** The folder that is searched with all below it; null for the whole bucket. */
		scope: isWidened ? null : prefix,
		widen: isWidened || prefix === '' ? undefined : () => setWidened(true),
		refresh(): void {
			folder.refresh()
			search.refresh()
		},
	}
}
