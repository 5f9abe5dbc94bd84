/*
 * Draws whichever state `content` names: waiting, failure, no match, an empty folder or the grid
 * of files. The folder and the search both arrive through `shown`, so one grid and one button for
 * more serve them both.
 */
import { FolderOpen, SearchX } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { EmptyState, Spinner } from '../../ui'
import { CloudFileGrid, type CloudFileGridProps } from './CloudFileGrid'
import { LoadMore } from './LoadMore'
import type { CloudView } from './useCloudView'

interface BucketContentProps
	extends Pick<CloudFileGridProps, 'selected' | 'onToggleSelect' | 'onPreview' | 'onInsert' | 'onDeleteFolder'> {
	view: CloudView
	query: string
}

/** The files of a folder or the results of a search. */
export function BucketContent({ view, query, ...card }: BucketContentProps) {
	const { t } = useLocale()
	const { folder, search, shown, content, widen } = view
	// A `null` cursor means that there is nothing more to load. Each cursor is a new `key`, so
	// every page gets a fresh button. It loads by itself only below files; after a search without
	// a match, people have to press it.
	const loadMoreButton = shown.cursor !== null && (
		<LoadMore
			key={shown.cursor}
			isAutomatic={content === 'files'}
			busy={shown.loadingMore}
			label={t(search.active ? 'cloudTab.folder.continueSearch' : 'cloudTab.folder.loadMore')}
			onLoad={shown.loadMore}
		/>
	)
	switch (content) {
		case 'loading':
		case 'searching':
			return <EmptyState icon={<Spinner />} title={t(`cloudTab.search.${content}`)} className="h-full" />
		// `BucketBrowser` already shows the error above this area.
		case 'failed':
			return null
		// The hint is left out for a truncated search, since files not yet scanned may still
		// match.
		case 'noMatch':
			return (
				<EmptyState
					icon={<SearchX />}
					title={t('cloudTab.search.noMatch', { query: query.trim() })}
					detail={!search.truncated && t(widen ? 'cloudTab.search.folderEmptyHint' : 'cloudTab.search.bucketEmptyHint')}
					action={loadMoreButton}
					className="h-full"
				/>
			)
		case 'emptyFolder':
			return (
				<EmptyState
					icon={<FolderOpen />}
					title={t('cloudTab.folder.empty')}
					detail={t('cloudTab.folder.dropHint')}
					className="h-full"
				/>
			)
		case 'files':
			return (
				<CloudFileGrid
					// Another `key` makes a new grid, so that each folder starts at its top.
					key={`${folder.configId} ${folder.prefix} ${search.active}`}
					folders={shown.folders}
					files={shown.files}
					onOpenFolder={folder.navigate}
					{...card}
					showPath={search.active}
					after={loadMoreButton}
				/>
			)
	}
}
