/*
 * Connects the library's tab to the storage browser, taking the function that inserts an asset
 * from the `LibraryHost` context instead of a prop.
 */
import { use } from 'react'
import type { LibraryTabProps } from '../library/LibraryTabs'
import { LibraryHost } from '../library/libraryHost'
import { CloudStorageBrowser } from './CloudStorageBrowser'

/** The library's tab of the user's own buckets. */
export function CloudAssets({ isShown, query, onClearQuery }: LibraryTabProps) {
	const { insertAsset } = use(LibraryHost)
	return <CloudStorageBrowser visible={isShown} query={query} onClearQuery={onClearQuery} onInsertAsset={insertAsset} />
}
