/*
 * Draws the card of one shot: a line of facts, a tile for the film, a tile for each picture slot,
 * and any failures. Film and pictures come from the same `frames` map, keyed by shot and slot,
 * while the state of a running or failed picture comes from `usePictureRun`. `ShotCard` works out
 * what its tiles share, such as the valid references, and `SlotTile` adds the run of its own slot.
 * Nothing is stored here: clicks go to `actions` with the shot's id, and the result returns as new
 * props.
 */
import { ChevronDown, ChevronRight, Film, Send } from 'lucide-react'
import { memo } from 'react'
import { cn, FILM_SLOT, frameKey, hasEnded } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { Badge, Button, IconButton } from '../../ui'
import { FrameImage } from '../FrameImage'
import { FRAME_SLOT_COUNT, type FrameSlot, firstFrame, frameSlots } from '../frameSlots'
import { InTurn } from '../LazyRow'
import { usePictureRun } from '../placedPictures'
import type { DecoratedShot } from '../production/decorateShots'
import { tileWidth } from '../ratio'
import { referenceOrder } from '../references'
import { shotStatusLabel } from '../shotStatus'
import { useFilmTerms } from '../useFilmTerms'
import { CharacterChips, type CharacterColors } from './CharacterChips'
import { ShotTile, TILE_WIDTH, tileLabelClass } from './ShotTile'
import { ShotVideoThumb } from './ShotVideoThumb'

export type ShotPart = 'image' | 'video'

/** What the user can do with a shot. All cards share these functions, so they cause no new rendering. */
export interface ShotCardActions {
	/**
	 * The film's tile passes slot 0 along with 'video', so the slot tells pictures apart only if
	 * the part is 'image'.
	 */
	pickPart(shotId: string, part: ShotPart, slot: number): void
	/**
	 * The film's tile also opens slot 0, the same slot as the first picture.
	 */
	openFrame(shotId: string, slot: number): void
	/**
	 * Can't be called from the card once it shows `FRAME_SLOT_COUNT` slots, because the button is
	 * disabled then.
	 */
	addImage(shotId: string): void
	/**
	 * Offered only while the card shows more than one slot, so the last tile can't be removed
	 * here.
	 */
	removeImage(shotId: string, slot: number): void
	/**
	 * `cap` is the limit that the tile applied itself: `refCap`, or the number of slots if that is
	 * `null`.
	 */
	toggleReference(shotId: string, slot: number, cap: number): void
	toggleCollapsed(shotId: string): void
	/** `undefined` where the storyboard isn't on a canvas. */
	sendToCanvas?(shotId: string): void
}

interface ShotCardProps {
	shot: DecoratedShot
	/** The shot's number within its scene, from 1. */
	number: number
	ratio: string
	/** The part of this shot that is open in the drawer. */
	selectedPart?: ShotPart
	/**
	 * Matters only if `selectedPart` is 'image'. The film's tile ignores it.
	 */
	selectedSlot?: number
	isCollapsed: boolean
	extraSlots: number
	/**
	 * The picks as stored, in the order they were made. They may name slots that have no picture,
	 * which the card drops before use.
	 */
	references: readonly number[]
	/** How many references the picture model takes, as far as that is known. */
	refCap: number | null
	characterColors: CharacterColors
	actions: ShotCardActions
}

/** One shot with its film and its pictures. */
export const ShotCard = memo(function ShotCard(props: ShotCardProps) {
	const { shot, number, ratio, selectedPart, selectedSlot, isCollapsed, extraSlots, actions } = props
	const { t, locale } = useLocale()
	const { cameraOf } = useFilmTerms()
	const { id, code, frames, film } = shot
	const slots = frameSlots(id, frames, extraSlots)
	const first = firstFrame(id, frames)
	// Slot 0 is the first frame. Its run is read here as well as in its tile, because the card
	// reports the failure in full below the tiles, even when these are collapsed.
	const frameRun = usePictureRun(frameKey(id, 0))
	// An old failure isn't shown if the shot has got another first frame since.
	const isFramed = shot.opening !== null && shot.opening !== frameRun.redrawn
	// With the opening "b" and `redrawn` "a", the shot has another frame since, so the error is
	// hidden. If both are "a", or the opening is `null`, it shows. A new run hides it until that
	// run ends.
	const frameError = isFramed || frameRun.isRunning ? undefined : frameRun.error
	const video = frames[frameKey(id, FILM_SLOT)]
	// The still in the film's tile: the film's own frame if there is one, otherwise the first
	// picture. With neither, only the film icon is left.
	const filmFrame = shot.filmFrame ?? first
	// Drops picks whose slot has no picture, so they take up neither a number nor a place under
	// the limit. Picks [0, 2, 3] with slot 2 empty become [0, 3], and slot 3 is numbered 2. The
	// tiles get this list in place of the one in `props`, so it must come after the spread.
	const references = props.references.filter((slot) => frames[frameKey(id, slot)])
	// The film's failure is left out if its message equals `frameError`, so that one cause isn't
	// reported twice on the same card.
	return (
		<article
			aria-label={code}
			className={cn('space-y-2 rounded-lg border p-2.5', selectedPart && 'border-primary/50 bg-primary/5')}
		>
			<div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs">
				<span className="font-semibold tabular-nums">#{String(number).padStart(3, '0')}</span>
				{shot.name && (
					<span title={t('storyboard.shotName')} className="max-w-full truncate font-medium text-sm">
						{shot.name}
					</span>
				)}
				<ShotStatusLabel status={shot.status} />
				{cameraOf(shot.parsed).map((fact) => (
					<Badge key={fact}>{fact}</Badge>
				))}
				<CharacterChips names={shot.chars} colors={props.characterColors} />
				<span className="ml-auto flex items-center gap-2">
					{actions.sendToCanvas && (video || first) && (
						<Button
							size="sm"
							look="quiet"
							data-tooltip={t('storyboard.sendToCanvas')}
							onClick={() => actions.sendToCanvas?.(id)}
						>
							<Send aria-hidden />
							{t('storyboard.sendToCanvasShort')}
						</Button>
					)}
					<span className="text-muted-foreground tabular-nums">{shot.runtime}</span>
				</span>
			</div>
			<div className="flex flex-wrap items-center gap-2">
				<ShotTile
					label={t('storyboard.videoLabel')}
					title={t('storyboard.finalVideoHint')}
					ratio={ratio}
					isSelected={selectedPart === 'video'}
					isBusy={film && !hasEnded(film)}
					onPick={() => actions.pickPart(id, 'video', 0)}
					onOpen={() => actions.openFrame(id, 0)}
					picture={
						<>
							{filmFrame && <FrameImage url={filmFrame} width={tileWidth(ratio, TILE_WIDTH)} />}
							{!video && (
								<Film aria-hidden className={cn('absolute inset-0 m-auto', filmFrame && 'text-white drop-shadow')} />
							)}
						</>
					}
				>
					<ShotVideoThumb url={video} />
					<span className={tileLabelClass}>{t('storyboard.videoLabel')}</span>
				</ShotTile>
				<IconButton
					size="sm"
					label={t(isCollapsed ? 'storyboard.expandImages' : 'storyboard.collapseImages')}
					onClick={() => actions.toggleCollapsed(id)}
				>
					{isCollapsed ? <ChevronRight /> : <ChevronDown />}
				</IconButton>
				{isCollapsed ? (
					<span className="text-muted-foreground text-xs">{t('storyboard.slotCount', { count: slots.length })}</span>
				) : (
					<InTurn>
						{slots.map((slot) => (
							<SlotTile
								key={slot.index}
								{...props}
								references={references}
								slot={slot}
								count={slots.length}
								isSelected={selectedPart === 'image' && selectedSlot === slot.index}
							/>
						))}
						<button
							type="button"
							disabled={slots.length >= FRAME_SLOT_COUNT}
							aria-label={t('storyboard.addImage')}
							data-tooltip={t('storyboard.addImage')}
							onClick={() => actions.addImage(id)}
							className="grid w-12 shrink-0 place-items-center self-stretch rounded-md border border-input border-dashed text-lg text-muted-foreground not-disabled:hover:bg-accent disabled:opacity-50"
						>
							+
						</button>
					</InTurn>
				)}
			</div>
			{frameError && (
				<FailureLine
					isAnnounced
					className="text-xs"
					text={t('storyboard.noFirstFrame', { reason: translateReason(frameError, locale) })}
				>
					{frameError}
				</FailureLine>
			)}
			{film?.status === 'failed' && film.error !== frameError && (
				<FailureLine isAnnounced className="text-xs">
					{film.error ?? ''}
				</FailureLine>
			)}
			{shot.desc && <p className="line-clamp-2 text-muted-foreground text-xs italic">“{shot.desc}”</p>}
		</article>
	)
})

function ShotStatusLabel({ status }: { status: string }) {
	const { t } = useLocale()
	// The colour is only known at run time, so it is set as an inline style rather than a class.
	// The dot is hidden from screen readers, as the label beside it says the same.
	const { lbl, color } = shotStatusLabel(status, t)
	return (
		<span className="flex items-center gap-1.5">
			<span aria-hidden className="size-1.5 rounded-full" style={{ background: color }} />
			{lbl}
		</span>
	)
}

/**
 * Takes all props of the card, since the card spreads its own into each tile. Only `references` is
 * replaced, by the list without empty slots.
 */
interface SlotTileProps extends ShotCardProps {
	slot: FrameSlot
	/**
	 * The number of tiles, empty ones included. It replaces an unknown `refCap`, and at 1 it hides
	 * the delete button.
	 */
	count: number
	isSelected: boolean
}

function SlotTile({ shot: { id }, slot, count, ratio, isSelected, references, refCap, actions }: SlotTileProps) {
	const { t, locale } = useLocale()
	const { index, fileId, label } = slot
	// Each tile reads the run of its own slot, so progress and failure appear on the picture they
	// concern.
	const run = usePictureRun(frameKey(id, index))
	// An existing picture takes precedence over the run: it stays visible while it is redrawn, and
	// a failure then shows only in the tooltip. An empty slot shows the run as text, where running
	// comes before failed. Only a slot with a picture can be picked as a reference. The limit uses
	// `??`, so a `refCap` of 0 counts as a real limit and isn't replaced by `count`.
	return (
		<ShotTile
			label={label}
			title={run.error ? translateReason(run.error, locale) : t('storyboard.clickSelectDoubleClickDetails')}
			ratio={ratio}
			isSelected={isSelected}
			isBusy={run.isRunning}
			onPick={() => actions.pickPart(id, 'image', index)}
			onOpen={() => actions.openFrame(id, index)}
			picture={
				fileId ? (
					<FrameImage url={fileId} width={tileWidth(ratio, TILE_WIDTH)} />
				) : (
					<span
						className={cn(
							'absolute inset-0 grid place-items-center p-1 text-center text-xs',
							run.error && 'text-destructive-ink',
						)}
					>
						{t(
							run.isRunning
								? 'storyboard.generatingShort'
								: run.error
									? 'storyboard.failed'
									: 'storyboard.notGenerated',
						)}
					</span>
				)
			}
		>
			<span className={tileLabelClass}>{label}</span>
			{fileId && (
				<ReferenceToggle
					order={referenceOrder(references, index)}
					isFull={references.length >= (refCap ?? count)}
					cap={refCap ?? count}
					onToggle={() => actions.toggleReference(id, index, refCap ?? count)}
				/>
			)}
			{count > 1 && (
				<button
					type="button"
					aria-label={t('storyboard.deleteSlot')}
					data-tooltip={t('storyboard.deleteSlot')}
					onClick={() => actions.removeImage(id, index)}
					className="absolute top-1 left-1 grid size-5 place-items-center rounded-full bg-black/55 text-white hover:bg-black/80"
				>
					×
				</button>
			)}
		</ShotTile>
	)
}

interface ReferenceToggleProps {
	/** The position among the picked references, from 1. 0 if the picture isn't picked. */
	order: number
	/**
	 * Whether the limit is reached. This blocks new picks only, as a picked picture can still be
	 * released.
	 */
	isFull: boolean
	cap: number
	onToggle(): void
}

function ReferenceToggle({ order, isFull, cap, onToggle }: ReferenceToggleProps) {
	const { t } = useLocale()
	// `order` is tested before `isFull`, so a picked picture offers to cancel even at the limit.
	// With a cap of 3 and three picks, the second one reads as number 2 and stays clickable, while
	// a fourth picture explains the limit and is disabled.
	const title = order
		? t('storyboard.referenceOrderCancel', { n: order })
		: isFull
			? t('storyboard.referenceLimit', { cap })
			: t('storyboard.useAsReference')
	// The title serves as both label and tooltip, because the button itself shows just a number,
	// or nothing when `order` is 0.
	return (
		<button
			type="button"
			aria-label={title}
			aria-pressed={order > 0}
			data-tooltip={title}
			disabled={order === 0 && isFull}
			onClick={onToggle}
			className="absolute top-1 right-1 grid size-5 place-items-center rounded-full border border-white/80 bg-black/40 font-medium text-white text-xs tabular-nums hover:bg-black/70 disabled:opacity-40 aria-pressed:bg-primary aria-pressed:text-primary-foreground"
		>
			{order || ''}
		</button>
	)
}
