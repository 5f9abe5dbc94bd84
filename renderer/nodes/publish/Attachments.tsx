/*
 * Lists the films and pictures that a post could contain and lets the user add more from disk.
 * Wired files and the user's own arrive already merged in `post`; the node's `extraImages` and
 * `extraVideos` tell which are the user's and can be removed here. Files that the post will leave
 * out stay in the list, but faded. Adding runs through `fillNode`, whose progress `useNodeUpload`
 * reports back to the button.
 */
import { Plus, X } from 'lucide-react'
import { type CanvasNode, cn, type PublishMedia } from '#shared'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { translateStored, useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { Button } from '../../ui'
import { fillNode, useNodeUpload } from '../assets/nodeUploads'
import { pickFiles } from '../assets/pickFile'
import { acceptedTypeOf, uploadFileAsAsset } from '../assets/uploadFileAsAsset'
import { withData } from '../nodeFields'
import { type PostMedia, publishSettings } from './publishData'
import { Section } from './Section'

/**
 * The same size as the `size-11` tile: 11 steps of 4 px at the default root font size.
 */
const TILE_PX = 44

interface AttachmentsProps {
	node: CanvasNode
	post: PostMedia
}

/** All files that could be posted: those that are wired into the node, and those that the user adds here. */
export function Attachments({ node, post: { films, images } }: AttachmentsProps) {
	const { t } = useLocale()
	const { isBusy } = useNodeUpload(node.id)
	const { extraImages, extraVideos } = publishSettings(node)
	const hasFilm = films.length > 0
	// Files are told apart by URL. Those that aren't in this set come over a wire and get no
	// remove button.
	const own = new Set([...extraVideos, ...extraImages].map(({ url }) => url))
	const remove = (medium: PublishMedia) => {
		// Filters by URL, so a file that was added twice disappears with both its entries.
		const without = (media: PublishMedia[]) => media.filter(({ url }) => url !== medium.url)
		changeNodeData(node.id, { extraImages: without(extraImages), extraVideos: without(extraVideos) })
	}
	// With a film in the post, only the first picture is sent, as the cover; without one, all
	// pictures are. The index is part of a picture's key because the same URL may occur twice.
	return (
		<Section title={t('node.publish.attach')}>
			<ul className="flex flex-wrap gap-1.5 empty:hidden">
				{films.map((film) => (
					<AttachmentThumb
						key={film.url}
						medium={film}
						name={film.title}
						isFilm
						isSent
						onRemove={own.has(film.url) ? () => remove(film) : undefined}
					/>
				))}
				{images.map((picture, index) => (
					<AttachmentThumb
						key={`${index} ${picture.url}`}
						medium={picture}
						name={picture.name}
						isSent={!hasFilm || index === 0}
						mark={hasFilm && index === 0 ? t('node.publish.cover') : undefined}
						onRemove={own.has(picture.url) ? () => remove(picture) : undefined}
					/>
				))}
			</ul>
			<div className="flex items-center gap-2">
				<Button size="sm" busy={isBusy} onClick={() => void attach(node.id)}>
					{!isBusy && <Plus />}
					{t('node.publish.attachAdd')}
				</Button>
			</div>
			<p className="text-muted-foreground text-xs">{t('node.publish.attachHint')}</p>
		</Section>
	)
}

/** Lets the user choose files for the post. If one of them can't be used, none is added. */
async function attach(nodeId: string): Promise<void> {
	const files = await pickFiles('image/*,video/*')
	if (files.length === 0) return
	await fillNode(nodeId, async () => {
		// Collected here first, and handed to the node only after the last file. If the third of
		// three files is refused, the first two are already uploaded, but the error leaves before
		// the update is returned, so the node stays as it was.
		const media: PublishMedia[] = []
		for (const file of files) {
			const { name } = file
			const type = await acceptedTypeOf(file)
			// An accepted type isn't enough: audio can be accepted as an asset, but has no place
			// in a post.
			if (!type || !/^(image|video)\//.test(type))
				throw new Error(translateStored('node.publish.attachRefused', { name }))
			const { assetUrl } = await uploadFileAsAsset(file, type)
			media.push({ name, url: assetUrl, type })
		}
		// Reads the lists from the node passed in at the end, and not from before the uploads, so
		// that files added or removed in the meantime aren't overwritten.
		return (node) => {
			const { extraImages, extraVideos } = publishSettings(node)
			const isFilm = ({ type }: PublishMedia) => type?.startsWith('video/')
			return withData(node, {
				extraImages: [...extraImages, ...media.filter((medium) => !isFilm(medium))],
				extraVideos: [...extraVideos, ...media.filter(isFilm)],
			})
		}
	})
}

interface AttachmentThumbProps {
	medium: PublishMedia
	name: string
	isFilm?: boolean
	/** The file is part of the post, which has either one film and its cover, or pictures. */
	isSent: boolean
	mark?: string
	/**
	 * Left out for wired files; the tooltip then says where the file comes from.
	 */
	onRemove?(): void
}

function AttachmentThumb({ medium: { url }, name, isFilm, isSent, mark, onRemove }: AttachmentThumbProps) {
	const { t } = useLocale()
	const fill = cn('size-full object-cover', !isSent && 'opacity-35 grayscale')
	const said = [name, ...(onRemove ? [] : [t('node.publish.upstreamAsset')])].join(' · ')
	return (
		<li
			data-tooltip={isSent ? said : t('node.publish.leftOut', { name })}
			className="group relative size-11 overflow-hidden rounded-md border bg-muted"
		>
			{isFilm ? (
				<video src={url} preload="metadata" muted aria-label={name} className={fill} />
			) : (
				<img src={thumbnailUrl(url, TILE_PX)} alt={name} loading="lazy" draggable={false} className={fill} />
			)}
			{mark && <span className="absolute inset-x-0 bottom-0 bg-black/60 text-center text-white text-xs">{mark}</span>}
			{onRemove && (
				<button
					type="button"
					aria-label={`${t('node.publish.removeAsset')} ${name}`}
					data-tooltip={t('node.publish.removeAsset')}
					onClick={onRemove}
					className="absolute top-0 right-0 grid size-4 cursor-pointer place-items-center rounded-bl-sm bg-black/65 text-white hover:bg-black/85"
				>
					<X aria-hidden className="size-3" />
				</button>
			)}
		</li>
	)
}
