/*
 * Lists the app's local media files in a dialog and uploads the chosen ones into a folder of the
 * bucket. The list comes from a shared query, which is asked again when the refresh listener
 * fires. The selection is kept by name and matched against the current list at each render. The
 * upload goes out in pieces, one after the other, then tells the parent, and closes the dialog
 * only if no file was refused.
 */
import { Music, Play } from 'lucide-react'
import { useState } from 'react'
import { cn, errorText, type LocalAsset } from '#shared'
import { askAgain, queryOf, useAnswer } from '../../core/answers'
import { formatBytes } from '../../core/formatBytes'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { useAction } from '../../core/useAction'
import { useRefreshListener } from '../../nodes/assets/refreshListeners'
import {
	Button,
	Dialog,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	EmptyState,
	ErrorLine,
	GridInSight,
	Spinner,
} from '../../ui'
import { inPieces } from './useBucketActions'

/**
 * A larger choice is split: 1,200 files go out as 500, 500 and 200.
 */
const MOST_ASSETS_A_CALL = 500
/**
 * Serves both as the least column width and as the width asked for in thumbnails, so the two stay
 * in step.
 */
const TILE_WIDTH = 140

/**
 * Defined once, so that the dialog and `refresh` use the same query key.
 */
const localAssets = queryOf(ipcClient.storage.listLocalAssets)
const refresh = () => askAgain(localAssets.queryKey)

interface LocalAssetImportDialogProps {
	/** The folder of the bucket that the files are uploaded to. */
	prefix: string
	configId: string | null
	onClose(): void
	onUploaded(): void
}

/** Lets the user choose among the app's media files, and uploads them to the bucket. */
export function LocalAssetImportDialog({ prefix, configId, onClose, onUploaded }: LocalAssetImportDialogProps) {
	const { t } = useLocale()
	const { data, error: listError } = useAnswer(localAssets)
	// Undefined means that the list is still loading. After a failure without data it becomes an
	// empty list, so the spinner ends and the error line below tells why. Data that is already
	// there is kept despite an error.
	const assets = data ?? (listError ? [] : undefined)
	useRefreshListener(refresh)
	// May still hold names of files that have since left the list, so use `chosen` for what
	// counts.
	const [selected, setSelected] = useState<ReadonlySet<string>>(new Set())

	const names = assets?.map(({ name }) => name) ?? []
	// Filters the current names, so vanished files are neither counted nor uploaded. The result
	// follows the order of the list and not that of the clicks.
	const chosen = names.filter((name) => selected.has(name))
	// An empty list doesn't count as fully selected, so the button then keeps its label for
	// selecting all.
	const isAll = names.length > 0 && chosen.length === names.length
	// Builds a new set each time, because React skips the render if it gets the same object back.
	// The updater form lets quick clicks build on one another.
	const toggle = (name: string) =>
		setSelected((before) =>
			before.has(name) ? new Set([...before].filter((other) => other !== name)) : new Set([...before, name]),
		)

	const uploading = useAction(async () => {
		// Collects the messages of skipped files, so that one of them doesn't keep the later
		// pieces from being sent.
		const refused: string[] = []
		for (const piece of inPieces(chosen, MOST_ASSETS_A_CALL)) {
			const request = { configId: configId ?? undefined, prefix, names: piece }
			const { skipped } = await ipcClient.storage.uploadLocalAssets.invoke(request)
			refused.push(...skipped.map(({ message }) => message))
		}
		// Must come before the throw: even if some files were refused, others may have arrived,
		// and the parent has to hear of it.
		onUploaded()
		// Turns the refusals into the action's error, which also skips `onClose`, so the user can
		// read them. The error line keeps the line breaks, with one message on each line.
		if (refused.length > 0) throw new Error(refused.join('\n'))
		onClose()
	})
	// An upload error hides one from listing, as it is about what the user has just done.
	const error = uploading.error || (listError && errorText(listError))
	// The rows are the column width plus 40 for the two lines of text, so a tile 140 wide is 180
	// high. That number must follow the text styles in `AssetTile`.
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent className="h-[80%] gap-3 sm:max-w-4xl">
				<div className="grid gap-1">
					<DialogTitle>{t('localAssets.title')}</DialogTitle>
					<DialogDescription>{t('localAssets.target', { folder: prefix || t('cloudTab.root') })}</DialogDescription>
				</div>
				<div className="flex items-center gap-3 text-muted-foreground">
					<Button size="sm" disabled={names.length === 0} onClick={() => setSelected(new Set(isAll ? [] : names))}>
						{t(isAll ? 'localAssets.deselectAll' : 'localAssets.selectAll')}
					</Button>
					<span className="tabular-nums">
						{t('localAssets.selected', { selected: chosen.length, total: names.length })}
					</span>
				</div>
				{!assets ? (
					<EmptyState icon={<Spinner />} title={t('localAssets.loading')} className="flex-1" />
				) : assets.length === 0 ? (
					<EmptyState icon={<Play />} title={t('localAssets.empty')} className="flex-1" />
				) : (
					<GridInSight
						label={t('localAssets.title')}
						items={assets}
						keyOf={({ name }) => name}
						minColumnWidth={TILE_WIDTH}
						maxColumns={6}
						rowHeight={(width) => width + 40}
						gap={10}
						className="min-h-0 flex-1 p-0.5"
					>
						{(asset) => <AssetTile asset={asset} selected={selected.has(asset.name)} onToggle={toggle} />}
					</GridInSight>
				)}
				{error && (
					<ErrorLine boxed className="whitespace-pre-line">
						{error}
					</ErrorLine>
				)}
				<DialogFooter>
					<Button onClick={onClose}>{t('common.cancel')}</Button>
					<Button
						look="primary"
						busy={uploading.isRunning}
						disabled={chosen.length === 0}
						onClick={() => uploading.run()}
					>
						{t('localAssets.upload')}
					</Button>
				</DialogFooter>
			</DialogContent>
		</Dialog>
	)
}

interface AssetTileProps {
	asset: LocalAsset
	selected: boolean
	onToggle(name: string): void
}

/**
 * Images are shown as thumbnails. A video loads just its metadata rather than the whole film,
 * since the grid may show many. Sounds get a note, and whatever is left gets the play icon.
 */
function AssetTile({ asset: { name, size, category, assetUrl }, selected, onToggle }: AssetTileProps) {
	return (
		<button type="button" aria-pressed={selected} onClick={() => onToggle(name)} className="block w-full text-left">
			<span
				className={cn(
					'grid aspect-square place-items-center overflow-hidden rounded-lg border bg-muted text-muted-foreground',
					selected && 'border-primary ring-1 ring-primary',
				)}
			>
				{category === 'image' ? (
					<img src={thumbnailUrl(assetUrl, TILE_WIDTH)} alt="" loading="lazy" className="size-full object-cover" />
				) : category === 'video' ? (
					<video src={assetUrl} muted preload="metadata" className="size-full object-cover" />
				) : category === 'audio' ? (
					<Music aria-hidden className="size-7 stroke-[1.25]" />
				) : (
					<Play aria-hidden className="size-7 stroke-[1.25]" />
				)}
			</span>
			<span className="mt-1 block truncate text-xs" data-tooltip={name}>
				{name}
			</span>
			<span className="block text-muted-foreground text-xs tabular-nums">{formatBytes(size)}</span>
		</button>
	)
}
