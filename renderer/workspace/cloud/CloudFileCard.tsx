/*
 * Draws one bucket file as a square picture with its name and size, and lays a selection button
 * and an insert button over it. The selection belongs to the parent: a mouse click sends the
 * file's key to `onToggleSelect`, while a double-click or a key press sends the whole file to
 * `onPreview`. The only state lies in `CardPicture`, which moves on to its next image source when
 * one fails to load and ends with an icon.
 */
import { Check, FileText, type LucideIcon, Music, Play, Plus } from 'lucide-react'
import { memo, useState } from 'react'
import { type BucketFile, cn, type MimeCategory, parentPrefix } from '#shared'
import { formatBytes } from '../../core/formatBytes'
import { useLocale } from '../../core/locale'

/**
 * Typed over `MimeCategory`, so a new category won't compile until it has an icon here. Images
 * have one too, for when their picture can't be loaded.
 */
const ASSET_KIND_ICONS: Record<MimeCategory, LucideIcon> = { image: FileText, doc: FileText, video: Play, audio: Music }

interface CloudFileCardProps {
	file: BucketFile
	selected: boolean
	/**
	 * A double-click first fires two clicks, so this runs twice before the preview opens. It has
	 * to be a true toggle, or else a preview would change the selection.
	 */
	onToggleSelect(key: string): void
	onPreview(file: BucketFile): void
	/**
	 * Without it the insert button is left out, as it is for a `doc` in any case.
	 */
	onInsert?(file: BucketFile): void
	showPath?: boolean
}

/**
 * `memo` compares the props shallowly, so it saves a render only while the parent passes the same
 * file object and the same callbacks.
 */
export const CloudFileCard = memo(function CloudFileCard(props: CloudFileCardProps) {
	const { file, selected, onToggleSelect, onPreview, onInsert, showPath } = props
	const { t } = useLocale()
	const { key, name, size, etag, category } = file
	// Drops the last character of the prefix, so that `a/` reads as `a`. A file at the top has an
	// empty prefix, which falls back to the label of the root.
	const folder = parentPrefix(key).slice(0, -1) || t('cloudTab.root')
	return (
		<div className="group relative">
			<button
				type="button"
				onClick={(event) => {
					// `detail` is 0 for a key press. It opens the preview, because the keyboard has no double-click.
					if (event.detail === 0) onPreview(file)
					else onToggleSelect(key)
				}}
				onDoubleClick={() => onPreview(file)}
				className="block w-full rounded-lg text-left"
			>
				<span
					className={cn(
						'relative block aspect-square overflow-hidden rounded-lg border bg-muted/50',
						selected && 'border-primary ring-1 ring-primary',
					)}
				>
					<CardPicture key={etag} file={file} />
				</span>
				<span className="mt-1.5 block truncate px-0.5 text-sm" data-tooltip={name}>
					{name}
				</span>
				{showPath && <span className="block truncate px-0.5 text-muted-foreground text-xs">{folder}</span>}
				<span className="block px-0.5 text-muted-foreground text-xs tabular-nums">{formatBytes(size)}</span>
			</button>
			<button
				type="button"
				aria-pressed={selected}
				aria-label={`${t('cloudTab.select')} ${name}`}
				data-tooltip={t(selected ? 'cloudTab.deselect' : 'cloudTab.select')}
				onClick={() => onToggleSelect(key)}
				className={cn(
					'absolute top-2 left-2 grid size-5 place-items-center rounded-sm border transition-opacity [&>svg]:size-3.5',
					selected
						? 'border-primary bg-primary text-primary-foreground'
						: 'border-white/70 bg-black/45 opacity-0 focus-visible:opacity-100 group-hover:opacity-100',
				)}
			>
				{selected && <Check aria-hidden className="stroke-3" />}
			</button>
			{onInsert && category !== 'doc' && (
				<button
					type="button"
					aria-label={`${t('assetGrid.insertToCanvas')} ${name}`}
					data-tooltip={t('assetGrid.insertToCanvas')}
					onClick={() => onInsert(file)}
					className="absolute top-2 right-2 flex h-6 items-center gap-1 rounded-md bg-black/60 px-2 font-medium text-white text-xs opacity-0 transition-opacity hover:bg-black/80 focus-visible:opacity-100 group-hover:opacity-100 [&>svg]:size-3.5"
				>
					<Plus aria-hidden />
					{t('assetGrid.insert')}
				</button>
			)}
		</div>
	)
})

/**
 * Shows the thumbnail, or else the picture itself, or else an icon. When the folder is listed again, its URLs may be
 * signed anew, but the card keeps the old ones, so that the picture isn't loaded again.
 */
function CardPicture({ file: { name, category, thumbUrl, url } }: { file: BucketFile }) {
	// The initialiser runs once per mount. The card passes the etag as `key`, so a changed file
	// mounts this anew, with fresh sources and no failures. An image with a thumbnail gets two
	// sources, a video without one gets none.
	const [sources] = useState(() => [thumbUrl, category === 'image' ? url : null].filter((source) => source !== null))
	// Counts the failed sources and so is also the index of the one to try next.
	const [failures, setFailures] = useState(0)
	// Past the end this is undefined: with two sources, the second failure makes the index 2, and
	// the icon takes over.
	const source = sources[failures]
	const Icon = ASSET_KIND_ICONS[category]
	if (!source) {
		return (
			<span className="flex size-full flex-col items-center justify-center gap-2 text-muted-foreground">
				<Icon aria-hidden className="size-7 stroke-[1.25]" />
				<span className="font-semibold text-xs tracking-wide">{name.split('.').at(-1)?.slice(0, 5).toUpperCase()}</span>
			</span>
		)
	}
	// A video's own URL is never among the sources, so the picture under this play badge is a
	// thumbnail.
	return (
		<>
			<img
				src={source}
				alt=""
				loading="lazy"
				decoding="async"
				referrerPolicy="no-referrer"
				draggable={false}
				onError={() => setFailures(failures + 1)}
				className="size-full object-cover"
			/>
			{category === 'video' && (
				<span className="absolute right-2 bottom-2 grid size-6 place-items-center rounded-full bg-black/60 text-white [&>svg]:size-3">
					<Play aria-hidden className="fill-current" />
				</span>
			)}
		</>
	)
}
