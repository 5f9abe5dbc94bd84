import { AudioLines, Plus } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../app/locale'
import type { NodeBodyProps } from '../../canvas/registry/nodeUi'
import { ErrorLine, Spinner } from '../../ui'
import { addToLibrary, libraryEntries } from '../assets/libraryEntries'
import { useNodeUpload } from '../assets/nodeUploads'
import { KeepEvents } from './KeepEvents'
import { RunNotice } from './RunStates'
import { StoredPicture } from './StoredPicture'

const COLUMNS = 3
const PADDING_PX = 24

/** A small gallery: files of the user's bucket, and what people add to it. */
export function AssetLibraryBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(node.id)
	const entries = libraryEntries(node.data)
	const isSingle = entries.length === 1
	const cellWidth = (node.width - PADDING_PX) / (isSingle ? 1 : COLUMNS)
	return (
		<div className="absolute inset-0 flex flex-col gap-2 p-3">
			<div className="flex items-baseline gap-2">
				<span className="min-w-0 flex-1 truncate font-medium">{node.label}</span>
				<span className="shrink-0 text-muted-foreground text-xs">
					{t('libraryBody.count', { count: entries.length })}
				</span>
			</div>
			<div className={cn('grid min-h-0 flex-1 gap-1 overflow-hidden', isSingle ? '' : 'grid-cols-3 content-start')}>
				{entries.map(({ url, kind }, index) => (
					<div
						// One file may be there twice.
						key={`${index} ${url}`}
						className={cn('min-h-0 overflow-hidden rounded-md bg-muted', !isSingle && 'aspect-square')}
					>
						{kind === 'image' ? (
							<StoredPicture url={url} width={cellWidth} height={cellWidth} alt={node.label} />
						) : kind === 'video' ? (
							<video src={url} muted playsInline preload="metadata" className="size-full object-cover" />
						) : (
							<span className="grid size-full place-items-center text-muted-foreground">
								<AudioLines aria-hidden className="size-6" />
							</span>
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
