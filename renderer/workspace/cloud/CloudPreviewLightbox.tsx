/*
 * Shows one file out of a list in a dialog, with buttons and arrow keys to step through the list.
 * The parent owns the list and the index, so a step only calls `onIndexChange` and the new file
 * arrives with the next render. `Media` chooses the element by category and hands videos to
 * `Film`, which first asks for a signed URL. Download, delete and insert are left to the parent,
 * and none of them closes the dialog here.
 */
import { ChevronLeft, ChevronRight, Download, Plus, Trash2 } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import type { BucketFile } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { formatBytes } from '../../core/formatBytes'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, Dialog, DialogContent, DialogDescription, DialogTitle, IconButton, Spinner } from '../../ui'

interface CloudPreviewLightboxProps {
	files: readonly BucketFile[]
	index: number
	/**
	 * Null is turned into undefined in the request for a signed URL.
	 */
	configId: string | null
	onIndexChange(index: number): void
	onClose(): void
	onDownload(file: BucketFile): void
	onDelete(file: BucketFile): void
	onInsert?(file: BucketFile): void
}

export function CloudPreviewLightbox(props: CloudPreviewLightboxProps) {
	const { files, index, configId, onIndexChange, onClose, onDownload, onDelete, onInsert } = props
	const { t, locale } = useLocale()
	const file = files[index]
	// The list can become shorter than the index, for example when the last of three files goes
	// while the index is 2. Then nothing is drawn, but `onClose` isn't called, so the parent still
	// holds the index.
	if (!file) return null
	const { key, name, size, lastModified, category } = file
	// Before the first and after the last file the lookup gives undefined, so the arrow keys stop
	// at the ends and don't wrap around.
	const goTo = (next: number) => files[next] && onIndexChange(next)
	// Sits on the dialog's content, so it gets the keys that bubble up from whatever has the focus
	// inside.
	const onKeyDown = (event: KeyboardEvent) => {
		// Players use the arrows themselves.
		if (event.target instanceof HTMLMediaElement) return
		if (event.key === 'ArrowRight') goTo(index + 1)
		if (event.key === 'ArrowLeft') goTo(index - 1)
	}
	// `Media` has the file's key as its `key`, so each step mounts it anew. Without that, React
	// could reuse the same player element for the next file.
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent onKeyDown={onKeyDown} className="h-[86%] gap-3 sm:max-w-5xl">
				<DialogTitle className="truncate">{name}</DialogTitle>
				<div className="relative grid min-h-0 flex-1 place-items-center overflow-hidden rounded-lg bg-muted">
					<Media key={key} file={file} configId={configId} onDownload={onDownload} />
					{index > 0 && (
						<SideButton side="left" onClick={() => goTo(index - 1)}>
							<ChevronLeft />
						</SideButton>
					)}
					{index < files.length - 1 && (
						<SideButton side="right" onClick={() => goTo(index + 1)}>
							<ChevronRight />
						</SideButton>
					)}
				</div>
				<div className="flex flex-wrap items-center gap-2">
					<DialogDescription className="mr-auto tabular-nums">
						{formatBytes(size)} · {new Date(lastModified).toLocaleString(locale)}
					</DialogDescription>
					<Button look="quiet" className="text-destructive-ink" onClick={() => onDelete(file)}>
						<Trash2 />
						{t('canvas.delete')}
					</Button>
					<Button onClick={() => onDownload(file)}>
						<Download />
						{t('cloudTab.preview.download')}
					</Button>
					{onInsert && category !== 'doc' && (
						<Button look="primary" onClick={() => onInsert(file)}>
							<Plus />
							{t('assetGrid.insertToCanvas')}
						</Button>
					)}
				</div>
			</DialogContent>
		</Dialog>
	)
}

interface MediaProps {
	file: BucketFile
	configId: string | null
	onDownload(file: BucketFile): void
}

/**
 * Images and sounds use the URL from the listing directly. A document has no view of its own and
 * offers the download in its place.
 */
function Media({ file, configId, onDownload }: MediaProps) {
	const { t } = useLocale()
	const { name, url, category } = file
	switch (category) {
		case 'image':
			return (
				<img src={url} alt={name} referrerPolicy="no-referrer" className="absolute inset-0 size-full object-contain" />
			)
		case 'video':
			return <Film file={file} configId={configId} />
		case 'audio':
			// biome-ignore lint/a11y/useMediaCaption: the user's own sound has none
			return <audio src={url} controls controlsList="nodownload" className="w-4/5 max-w-xl" />
		case 'doc':
			return (
				<div className="grid justify-items-center gap-3 text-muted-foreground">
					{t('cloudTab.preview.none')}
					<Button onClick={() => onDownload(file)} className="text-foreground">
						{t('cloudTab.preview.downloadFile')}
					</Button>
				</div>
			)
	}
}

/** Plays a film from the bucket itself, because a CDN may not answer requests for a part of a file. */
function Film({ file: { key, url, thumbUrl }, configId }: Omit<MediaProps, 'onDownload'>) {
	const { t } = useLocale()
	// `bypassCdn` asks for a URL that leads to the bucket. The file's key is part of the request,
	// so each film has its own answer.
	const request = { configId: configId ?? undefined, key, bypassCdn: true }
	// `gcTime: 0` removes the URL from the cache when the preview closes, because it expires.
	const signed = useAnswer({ ...queryOf(ipcClient.storage.signGet, request), gcTime: 0 })
	// Three cases: if signing fails, the URL from the listing is tried; if it succeeds, the signed
	// one is played; while neither has happened, this is undefined and the spinner shows.
	const playedUrl = signed.isError ? url : signed.data?.url
	if (!playedUrl) {
		return (
			<span className="flex items-center gap-2 text-muted-foreground">
				<Spinner />
				{t('cloudTab.preview.signing')}
			</span>
		)
	}
	return (
		// biome-ignore lint/a11y/useMediaCaption: the user's own film has none
		<video
			src={playedUrl}
			poster={thumbUrl ?? undefined}
			controls
			controlsList="nodownload"
			playsInline
			className="absolute inset-0 size-full"
		/>
	)
}

interface SideButtonProps {
	side: 'left' | 'right'
	onClick(): void
	children: React.ReactNode
}

/**
 * Needs no disabled state for the ends of the list, because the lightbox leaves the button out
 * there.
 */
function SideButton({ side, onClick, children }: SideButtonProps) {
	const { t } = useLocale()
	const isLeft = side === 'left'
	return (
		<IconButton
			size="lg"
			label={t(isLeft ? 'cloudTab.preview.previous' : 'cloudTab.preview.next')}
			shortcut={isLeft ? '←' : '→'}
			onClick={onClick}
			className={`absolute ${isLeft ? 'left-3' : 'right-3'} bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white`}
		>
			{children}
		</IconButton>
	)
}
