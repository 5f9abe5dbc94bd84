/*
 * Lays out the folders of a bucket and then its files in one grid. Both go to `GridInSight` as a
 * single mixed list, and an entry counts as a file if it has a `key` field. Files are drawn by
 * `CloudFileCard`, folders right here. Nothing is stored: the selection comes from the parent, and
 * each action goes back to it through a callback.
 */
import { Folder, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import type { BucketFile, BucketFolder } from '#shared'
import { useLocale } from '../../core/locale'
import { GridInSight, IconButton } from '../../ui'
import { CloudFileCard } from './CloudFileCard'

export interface CloudFileGridProps {
	folders: readonly BucketFolder[]
	files: readonly BucketFile[]
	/**
	 * Holds keys of files. Folders have no selection here.
	 */
	selected: ReadonlySet<string>
	onOpenFolder(prefix: string): void
	onDeleteFolder(folder: BucketFolder): void
	onToggleSelect(key: string): void
	onPreview(file: BucketFile): void
	/** `undefined` hides the buttons that insert a file. */
	onInsert?(file: BucketFile): void
	/** Says where each file lies. */
	showPath?: boolean
	after?: ReactNode
}

/**
 * Room for the text below the square picture. The grid is told each row's height, so these two
 * numbers must follow the text styles of the card. A column 140 wide gives rows of 182, or 199
 * with the path.
 */
const TEXT_HEIGHT_PX = 42
const PATH_HEIGHT_PX = 17

export function CloudFileGrid(props: CloudFileGridProps) {
	// `card` keeps the props that aren't picked out here and is spread on each file card. A new
	// grid prop that isn't meant for the cards must be picked out too.
	const { folders, files, selected, onOpenFolder, onDeleteFolder, after, ...card } = props
	const { t } = useLocale()
	const textHeight = TEXT_HEIGHT_PX + (card.showPath ? PATH_HEIGHT_PX : 0)
	return (
		<GridInSight
			label={t('assetLibrary.tabs.cloud')}
			items={[...folders, ...files]}
			keyOf={(entry) => ('key' in entry ? entry.key : entry.prefix)}
			minColumnWidth={140}
			maxColumns={6}
			rowHeight={(width) => width + textHeight}
			gap={12}
			after={after}
			className="h-full px-4 pt-1 pb-4"
		>
			{(entry) =>
				'key' in entry ? (
					<CloudFileCard file={entry} selected={selected.has(entry.key)} {...card} />
				) : (
					<div className="group/folder relative size-full">
						<button
							type="button"
							onClick={() => onOpenFolder(entry.prefix)}
							className="flex size-full flex-col text-left"
						>
							<span className="grid aspect-square w-full place-items-center rounded-lg border bg-muted/50 text-muted-foreground transition-colors group-hover/folder:bg-accent group-hover/folder:text-accent-foreground [&>svg]:size-9">
								<Folder aria-hidden className="stroke-[1.25]" />
							</span>
							<span className="mt-1.5 line-clamp-2 break-words px-0.5 text-sm">{entry.name}</span>
						</button>
						<IconButton
							size="sm"
							label={`${t('cloudTab.deleteFolder')} ${entry.name}`}
							onClick={() => onDeleteFolder(entry)}
							className="absolute top-2 right-2 opacity-0 focus-visible:opacity-100 group-hover/folder:opacity-100"
						>
							<Trash2 />
						</IconButton>
					</div>
				)
			}
		</GridInSight>
	)
}
