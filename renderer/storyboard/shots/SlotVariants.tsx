/*
 * Lists the candidate pictures of one slot below the buttons that generate or upload another. It
 * holds no pictures itself: adopting, removing and viewing go to the parent by URL, and the tile
 * whose URL equals `slot.fileId` is marked as the adopted one. The progress and error of a
 * generation come from `usePictureRun`, looked up by `place`, while `useGenModel` tells which
 * model would serve the request.
 */
import { Maximize2, Sparkles, Trash2 } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { Button, IconButton, keepFocus } from '../../ui'
import { FrameImage } from '../FrameImage'
import type { FrameSlot } from '../frameSlots'
import { UploadAssetButton } from '../generation/UploadAssetButton'
import { useGenModel } from '../generation/useGenModel'
import type { ModelCandidate } from '../generation/useModelCandidates'
import { usePictureRun } from '../placedPictures'
import { shapeOf } from '../ratio'
import { onPictureClass } from './ShotTile'

interface SlotVariantsProps {
	slot: FrameSlot
	/** The slot's `frameKey`. */
	place: string
	/** The slot's candidates. The picture that the slot shows comes first. */
	variants: readonly string[]
	ratio: string
	canRegenerate: boolean
	/** `model` is the one that the user has chosen. `undefined` stands for the default one. */
	onRegenerate(model: ModelCandidate | undefined): void
	/**
	 * Also called with the result of an upload, so the URL need not be among `variants` yet.
	 */
	onAdopt(url: string): void
	onRemove(url: string): void
	onView(url: string): void
}

/** The candidates of one slot, with buttons that make or upload more of them. */
export function SlotVariants(props: SlotVariantsProps) {
	const { slot, place, variants, ratio, canRegenerate, onRegenerate, onAdopt, onRemove, onView } = props
	const { t } = useLocale()
	// The model is passed on only if `overridden` is set. Otherwise `onRegenerate` gets
	// `undefined`, even where `model` has a value.
	const { model, overridden, configuredRoute } = useGenModel('image')
	const run = usePictureRun(place)
	// Either a model or a configured route is enough. With neither, the generate button is
	// disabled and a hint appears below it, but uploading still works.
	const isServed = Boolean(model ?? configuredRoute)
	return (
		<div className="space-y-3">
			<div className="flex flex-wrap items-start gap-2">
				<Button
					look="primary"
					busy={run.isRunning}
					disabled={!run.isRunning && !(canRegenerate && isServed)}
					onMouseDown={keepFocus}
					onClick={() => onRegenerate(overridden ? model : undefined)}
				>
					{!run.isRunning && <Sparkles aria-hidden />}
					{t(run.isRunning ? 'storyboard.generating' : 'storyboard.regenerateImage')} · {slot.label}
				</Button>
				<UploadAssetButton
					accept="image/*"
					label={t('storyboard.uploadImage')}
					title={t('storyboard.uploadImageSlotHint')}
					onUploaded={onAdopt}
				/>
			</div>
			{!isServed && <p className="text-muted-foreground text-xs">{t('storyboard.textToImageNotConfigured')}</p>}
			{run.error && <FailureLine isAnnounced>{run.error}</FailureLine>}
			{variants.length === 0 ? (
				<p className="text-muted-foreground">{t('storyboard.noVariantsHint')}</p>
			) : (
				<ul className="grid grid-cols-3 gap-2">
					{variants.map((url, index) => (
						<VariantTile
							key={url}
							url={url}
							number={index + 1}
							ratio={ratio}
							isAdopted={url === slot.fileId}
							onAdopt={() => onAdopt(url)}
							onRemove={() => onRemove(url)}
							onView={() => onView(url)}
						/>
					))}
				</ul>
			)}
		</div>
	)
}

interface VariantTileProps {
	url: string
	/** The position among the candidates, from 1. */
	number: number
	ratio: string
	/**
	 * An adopted tile can't be adopted again, but it can still be viewed and removed, with a
	 * different label on its delete button.
	 */
	isAdopted: boolean
	onAdopt(): void
	onRemove(): void
	onView(): void
}

/**
 * Shared by both tool buttons of a tile; each adds its own side, `left-1` or `right-1`.
 */
const toolClass =
	'absolute bottom-1 bg-black/55 text-white not-disabled:hover:bg-black/80 not-disabled:hover:text-white'

/**
 * The button that adopts the picture is an empty layer over the whole tile, because buttons must
 * not be nested in one another. The order of the elements matters: the tool buttons come after
 * that layer, so they lie on top of it and get their own clicks. The number and the star also lie
 * above it, but `pointer-events-none` lets clicks on them through to the layer.
 */
function VariantTile({ url, number, ratio, isAdopted, onAdopt, onRemove, onView }: VariantTileProps) {
	const { t } = useLocale()
	return (
		<li
			style={{ aspectRatio: shapeOf(ratio) }}
			className={cn(
				'relative overflow-hidden rounded-md bg-muted',
				isAdopted && 'outline-2 outline-primary outline-offset-1',
			)}
		>
			<FrameImage url={url} width={100} />
			<button
				type="button"
				aria-label={t('storyboard.imageIndex', { n: number })}
				aria-pressed={isAdopted}
				disabled={isAdopted}
				onClick={onAdopt}
				className="absolute inset-0"
			/>
			<span className={cn('pointer-events-none absolute top-1 left-1', onPictureClass)}>{number}</span>
			{isAdopted && <span className={cn('pointer-events-none absolute top-1 right-1', onPictureClass)}>★</span>}
			<IconButton
				size="sm"
				label={t(isAdopted ? 'storyboard.deleteImageHint' : 'storyboard.deleteCandidate')}
				onClick={onRemove}
				className={cn(toolClass, 'left-1')}
			>
				<Trash2 />
			</IconButton>
			<IconButton
				size="sm"
				label={t('storyboard.viewLargeOriginal')}
				onClick={onView}
				className={cn(toolClass, 'right-1')}
			>
				<Maximize2 />
			</IconButton>
		</li>
	)
}
