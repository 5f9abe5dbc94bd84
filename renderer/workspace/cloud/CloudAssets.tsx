import type { LibraryTabProps } from '../library/Library'
import { CloudStorageBrowser } from './CloudStorageBrowser'
import { insertCloudAsset } from './insertCloudAsset'

/** The library's tab of the user's own buckets. */
export const CloudAssets = ({ isShown, query, onClearQuery }: LibraryTabProps) => (
	<CloudStorageBrowser visible={isShown} query={query} onClearQuery={onClearQuery} onInsertAsset={insertCloudAsset} />
)
