/*
 * Draws a node's library entries as a gallery, with a count above and a button below that adds
 * more files. The entries are derived from the node's data on each render, so no copy of the list
 * is held here. A lone entry gets the whole body, and a player if it is a film or a sound;
 * otherwise the entries are stills in a scrolling grid.
 */
import { Plus } from 'lucide-react'
import { cn, libraryEntries } from '#shared'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { ErrorLine, Spinner } from '../../ui'
import { addToLibrary } from '../assets/libraryEntries'
import { useNodeUpload } from '../assets/nodeUploads'
import { KeepEvents } from './KeepEvents'
import { LibraryEntryView } from './LibraryEntryView'
import { RunNotice } from './RunStates'
import { SoundPlayer } from './SoundPlayer'
import { VideoPlayer } from './VideoPlayer'

/**
 * Must match `grid-cols-3` in the markup, because the cell width is computed here and not
 * measured.
 */
const COLUMNS = 3
/**
 * The left and right padding of `p-3`, 12 px on each side.
 */
const PADDING_PX = 24

/** The gallery of a library node. Its files come from the user's bucket, or were added by the user. */
export function AssetLibraryBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(node.id)
	const entries = libraryEntries(node.data)
	const isSingle = entries.length === 1
	// A node 324 px wide gives 300 px to a lone entry and 100 px to each of several. The small
	// gaps between columns are not subtracted, so the real cells are slightly narrower.
	const cellWidth = (node.width - PADDING_PX) / (isSingle ? 1 : COLUMNS)
	return (
		<div className="absolute inset-0 flex flex-col gap-2 bg-card p-3 text-card-foreground">
			<span className="text-muted-foreground text-xs">{t('libraryBody.count', { count: entries.length })}</span>
			<div className={cn('grid min-h-0 flex-1 gap-1', !isSingle && 'auto-rows-max grid-cols-3 overflow-y-auto')}>
				{entries.map((entry, index) => (
					<div
						// A library may have the same file twice, so the URL alone would be no unique key.
						key={`${index} ${entry.url}`}
						className={cn('min-h-0 overflow-hidden rounded-md bg-muted', !isSingle && 'aspect-square')}
					>
						{isSingle && entry.kind === 'video' ? (
							<VideoPlayer url={entry.url} width={cellWidth} label={node.label} />
						) : isSingle && entry.kind === 'audio' ? (
							<SoundPlayer url={entry.url} label={node.label} />
						) : (
							<LibraryEntryView entry={entry} width={cellWidth} height={cellWidth} alt={node.label} />
						)}
					</div>
				))}
			</div>
			{error && <ErrorLine>{error}</ErrorLine>}
			<KeepEvents className="flex">
				<button
					type="button"
					disabled={isBusy}
					onClick={() => void addToLibrary(node.id)}
					className="flex h-7 flex-1 items-center justify-center gap-1.5 rounded-md border border-input border-dashed text-muted-foreground text-xs transition-colors hover:text-foreground [&>svg]:size-3.5"
				>
					{isBusy ? <Spinner /> : <Plus aria-hidden />}
					{t('libraryBody.add')}
				</button>
			</KeepEvents>
			<RunNotice node={node} />
		</div>
	)
}
