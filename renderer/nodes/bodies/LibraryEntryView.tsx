/*
 * Picks how a library entry looks by its kind: a picture, a film still, or an icon for sounds and
 * everything else.
 */
import { AudioLines, FileText } from 'lucide-react'
import type { LibraryEntry } from '#shared'
import { StoredFilm } from './StoredFilm'
import { StoredPicture } from './StoredPicture'

/**
 * `width` and `height` are passed on for pictures only; films and icons fill or centre in the
 * parent through CSS.
 */
interface LibraryEntryViewProps {
	entry: LibraryEntry
	width: number
	height: number
	alt: string
}

/** One of several files that a node holds, as a still. */
export function LibraryEntryView({ entry: { url, kind }, width, height, alt }: LibraryEntryViewProps) {
	if (kind === 'image') return <StoredPicture url={url} width={width} height={height} alt={alt} />
	if (kind === 'video') return <StoredFilm src={url} label={alt} className="size-full object-cover" />
	const Icon = kind === 'audio' ? AudioLines : FileText
	return (
		<span className="grid size-full place-items-center text-muted-foreground">
			<Icon aria-label={alt} className="size-6" />
		</span>
	)
}
