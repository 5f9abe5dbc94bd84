import { Folder } from 'lucide-react'
import type { ReactNode } from 'react'
import type { BucketFile, BucketFolder } from '#shared'
import { useLocale } from '../../core/locale'
import { GridInSight } from '../../ui'
import { CloudFileCard } from './CloudFileCard'

export interface CloudFileGridProps {
	folders: readonly BucketFolder[]
	files: readonly BucketFile[]
	selected: ReadonlySet<string>
	onOpenFolder(prefix: string): void
	onToggleSelect(key: string): void
	onPreview(file: BucketFile): void
	/** Without it nothing offers to insert. */
	onInsert?(file: BucketFile): void
	/** Says where each file lies. */
	showPath?: boolean
	after?: ReactNode
}

const TEXT_HEIGHT_PX = 42
const PATH_HEIGHT_PX = 17

export function CloudFileGrid({ folders, files, selected, onOpenFolder, after, ...card }: CloudFileGridProps) {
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
					<button
						type="button"
						onClick={() => onOpenFolder(entry.prefix)}
						className="group/folder flex size-full flex-col text-left"
					>
						<span className="grid aspect-square w-full place-items-center rounded-lg border bg-muted/50 text-muted-foreground transition-colors group-hover/folder:bg-accent group-hover/folder:text-accent-foreground [&>svg]:size-9">
							<Folder aria-hidden className="stroke-[1.25]" />
						</span>
						<span className="mt-1.5 line-clamp-2 break-words px-0.5 text-sm">{entry.name}</span>
					</button>
				)
			}
		</GridInSight>
	)
}
