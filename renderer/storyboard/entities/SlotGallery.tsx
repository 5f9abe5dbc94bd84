/*
 * Lays out an entity's slots as tiles and opens a panel for one of them underneath. A tile with a
 * picture sets the entity's cover when clicked and opens the panel through a separate button,
 * while an empty or busy tile opens the panel directly. Which slot is open is the only state kept
 * here. Tile and panel look up the same run by entity and slot, so an order made in the panel
 * shows on its tile.
 */
import { Circle, CircleDot, ImagePlus, SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { IconButton, Spinner } from '../../ui'
import { FrameImage } from '../FrameImage'
import { placeKey, usePictureRun } from '../placedPictures'
import { ZoomButton } from './CoverFrame'
import { type EntitySlot, entitySlots } from './entitySlots'
import type { ProjectEntity } from './projectEntities'
import { SlotDetailModal } from './SlotDetailModal'
import { useSlotLabel } from './slotPictures'
import { editEntity } from './storedEntities'

/** The slots of an entity, and below them the panel of the open slot. */
export function SlotGallery({ entity }: { entity: ProjectEntity }) {
	const { t } = useLocale()
	// The key is kept and not the slot itself, so that the panel gets the slots as they are on
	// each render.
	const [openKey, setOpenKey] = useState<string>()
	const slots = entitySlots(entity)
	// The panel reads `initialSlotKey` only when it mounts. Its `key` makes it start anew for
	// another tile; without that it would stay on the slot and prompt it had.
	return (
		<section className="space-y-2">
			<h3 className="font-medium text-muted-foreground text-xs">{t('slotGallery.title')}</h3>
			<div className="grid grid-cols-[repeat(auto-fill,minmax(132px,1fr))] gap-2">
				{slots.map((slot) => (
					<SlotTile key={slot.key} slot={slot} entity={entity} onOpen={() => setOpenKey(slot.key)} />
				))}
			</div>
			{openKey && (
				<SlotDetailModal
					key={openKey}
					entity={entity}
					slots={slots}
					initialSlotKey={openKey}
					onClose={() => setOpenKey(undefined)}
				/>
			)}
		</section>
	)
}

interface SlotTileProps {
	slot: EntitySlot
	entity: ProjectEntity
	onOpen(): void
}

function SlotTile({ slot, entity, onOpen }: SlotTileProps) {
	const { t, locale } = useLocale()
	const { isRunning, error } = usePictureRun(placeKey({ entityId: entity.id, slot: slot.key }))
	const label = useSlotLabel()(slot)
	const images = entity.slots[slot.key] ?? []
	// Prefers the picture chosen for this slot, then the entity's cover, then the first picture.
	// The first two count only if the slot still has them. With pictures `a` and `b`, a slot cover
	// `c` that was removed and the cover `b`, the tile shows `b`; if the cover belongs to another
	// slot, it shows `a`. An empty slot gives undefined.
	const shown = [entity.slotCovers[slot.key], entity.cover].find((url) => url && images.includes(url)) ?? images[0]
	// A running order hides the pictures that the slot already has until it ends. The error of a
	// failed run is shown here only if there is no picture; otherwise it has to be read in the
	// panel.
	if (isRunning || !shown) {
		return (
			<button
				type="button"
				data-tooltip={isRunning ? undefined : t('slotGallery.generateNamed', { label })}
				onClick={onOpen}
				className="flex aspect-square flex-col items-center justify-center gap-1.5 rounded-lg border border-dashed text-muted-foreground text-xs transition hover:bg-accent hover:text-accent-foreground"
			>
				{isRunning ? <Spinner /> : <ImagePlus />}
				{isRunning ? t('slotGallery.generating') : label}
				{!isRunning && error && (
					<span className="line-clamp-3 px-2 text-center text-destructive-ink">{translateReason(error, locale)}</span>
				)}
			</button>
		)
	}
	const isCover = shown === entity.cover
	// Changes the cover of the whole entity, and leaves the choice for the slot alone. Clicking
	// the present cover stores the same URL again.
	const makeCover = () => editEntity(entity.id, { cover: shown })
	// The picture's button fills the tile, with the other controls laid over it as siblings, since
	// buttons can't be nested. The caption ignores the pointer, so that clicks on it reach the
	// picture. `key` gives each URL an image component of its own.
	return (
		<div className="group/cover relative aspect-square overflow-hidden rounded-lg bg-muted">
			<button
				type="button"
				data-tooltip={t(isCover ? 'slotGallery.defaultCover' : 'slotGallery.setDefaultCover')}
				onClick={makeCover}
				className="absolute inset-0"
			>
				<FrameImage key={shown} url={shown} width={200} alt={label} />
			</button>
			<span className="pointer-events-none absolute inset-x-0 bottom-0 flex justify-between gap-1 bg-linear-to-t from-black/70 px-2 pt-4 pb-1 text-white text-xs">
				<span className="truncate">{(isCover ? '★ ' : '') + label}</span>
				{images.length > 1 && <span className="tabular-nums">×{images.length}</span>}
			</span>
			<IconButton
				size="sm"
				label={t(isCover ? 'slotGallery.isDefaultCover' : 'slotGallery.setDefaultCover')}
				onClick={makeCover}
				className={`${onPicture} top-1 left-1 rounded-full`}
			>
				{isCover ? <CircleDot /> : <Circle />}
			</IconButton>
			<IconButton
				size="sm"
				label={t('slotGallery.manage', { label })}
				onClick={onOpen}
				className={`${onPicture} top-1 right-1 opacity-0 focus-visible:opacity-100 group-hover/cover:opacity-100`}
			>
				<SlidersHorizontal />
			</IconButton>
			<ZoomButton url={shown} name={`${entity.name} ${label}`} className="right-8.5" />
		</div>
	)
}

/**
 * Shared by the small buttons on the picture. It can stand below its use because it is read at
 * render time, when the module has been evaluated.
 */
const onPicture = 'absolute bg-black/55 text-white not-disabled:hover:bg-black/75 not-disabled:hover:text-white'
