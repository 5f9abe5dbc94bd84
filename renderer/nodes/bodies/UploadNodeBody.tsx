/*
 * Draws an upload node according to how many library entries its data holds. Without entries, it
 * shows the running work or a button that asks for a file. Several entries become a grid of tiles,
 * and a single one fills the node, with a button to replace it that appears on hover or focus. The
 * state of the upload comes from the store of uploads by the node's id, so the same progress and
 * error appear in whichever of these views has room for them.
 */
import { Upload } from 'lucide-react'
import { libraryEntries } from '#shared'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { Button, ErrorLine } from '../../ui'
import { useNodeUpload } from '../assets/nodeUploads'
import { replaceUpload, uploadAnything } from '../assets/uploadIntoNode'
import { textOf } from '../nodeFields'
import { KeepEvents } from './KeepEvents'
import { LibraryEntryView } from './LibraryEntryView'
import { useWork, WorkBadge, WorkingBody } from './RunStates'
import { SoundPlayer } from './SoundPlayer'
import { StoredFilm } from './StoredFilm'

const COLUMNS = 3

/** An upload node takes a file and becomes the node that shows it. Upload nodes of templates may already hold files. */
export function UploadNodeBody({ node }: NodeBodyProps) {
	const { id, width, height, data = {} } = node
	const { t } = useLocale()
	const { isBusy, error } = useNodeUpload(id)
	// Called before the first return, although the grid and the sound player don't use it, because
	// hooks must run in the same order on each render.
	const work = useWork(node)
	const entries = libraryEntries(data)
	const [first, ...others] = entries
	// The file's name is preferred for labels and alt texts, and the node's label stands in for a
	// missing one.
	const name = textOf(data.fileName) ?? node.label
	if (!first) {
		// Work replaces the button here, because there is nothing to see below it. Over a single
		// picture or film, the same work is only a badge.
		if (work) return <WorkingBody work={work} />
		return (
			<div className="flex h-full flex-col items-center justify-center gap-2.5">
				<KeepEvents>
					<Button busy={isBusy} onClick={() => void uploadAnything(id)}>
						{!isBusy && <Upload />}
						{t(isBusy ? 'canvas.uploading' : 'canvas.upload')}
					</Button>
				</KeepEvents>
				{error && <ErrorLine className="text-xs">{error}</ErrorLine>}
			</div>
		)
	}
	if (others.length > 0) {
		// The gaps and the padding aren't taken off, so this is slightly more than a tile gets: a
		// node 320 wide gives about 107. Tiles are square, so it serves as the height too.
		const side = width / COLUMNS
		return (
			<div className="absolute inset-0 grid grid-cols-3 content-start gap-1 overflow-hidden p-1">
				{entries.map((entry, index) => (
					<div key={`${index} ${entry.url}`} className="aspect-square overflow-hidden rounded-md bg-muted">
						<LibraryEntryView entry={entry} width={side} height={side} alt={`${name} ${index + 1}`} />
					</div>
				))}
			</div>
		)
	}
	// A sound returns before the overlay below, which would otherwise lie over the browser's
	// controls.
	if (first.kind === 'audio') return <SoundPlayer url={first.url} label={name} />
	return (
		<div className="group absolute inset-0">
			{first.kind === 'video' ? (
				<StoredFilm src={first.url} label={name} loop autoPlay className="size-full object-cover" />
			) : (
				<LibraryEntryView entry={first} width={width} height={height} alt={name} />
			)}
			<div className="absolute inset-0 flex flex-col items-center justify-center gap-2 bg-black/55 opacity-0 transition-opacity focus-within:opacity-100 group-hover:opacity-100">
				<KeepEvents>
					<Button busy={isBusy} onClick={() => void replaceUpload(id)} className="bg-popover">
						{t('uploadBody.replace')}
					</Button>
				</KeepEvents>
				{error && <ErrorLine className="rounded-md bg-popover p-2">{error}</ErrorLine>}
			</div>
			{work && <WorkBadge work={work} />}
		</div>
	)
}
