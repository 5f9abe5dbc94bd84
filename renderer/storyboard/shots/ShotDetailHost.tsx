/*
 * Connects the detail dialog to the production of the storyboard. It looks up the shot by its id
 * on each rendering, gathers the pictures and candidates of its slots, and turns what the user
 * does in the dialog into calls that name a slot by its frame key. The dialog itself knows neither
 * the project nor the production.
 */
import { FILM_SLOT, frameKey, type ShotRecord } from '#shared'
import { unique } from '../../nodes/nodeFields'
import { useReferencesNow } from '../castReferences'
import { frameSlots } from '../frameSlots'
import { useOpenProject } from '../openProject'
import { pictureOfShot } from '../pictureOfShot'
import { orderPictures } from '../placedPictures'
import { briefOf } from '../production/briefs'
import { bringFrame, pickFrame } from '../production/shotMedia'
import type { ShotProduction } from '../production/useShotProduction'
import { useStoryMaterial } from '../storyMaterial'
import { ShotDetailModal } from './ShotDetailModal'

interface ShotDetailHostProps {
	/**
	 * `slot` is the slot to show first. It is absent when the user steps to a neighbouring shot.
	 */
	detailOpen: { id: string; slot?: number }
	production: ShotProduction
	ratio: string
	onClose(): void
	onPatchPrompt(shot: ShotRecord, description: string): void
	onPickShot(shotId: string): void
}

/** Shows the detail dialog of one shot, and stores what the user changes there. */
export function ShotDetailHost({
	detailOpen,
	production,
	ratio,
	onClose,
	onPatchPrompt,
	onPickShot,
}: ShotDetailHostProps) {
	const { decoratedSource, frameByKey, variantsByKey, extraSlots } = production
	const material = useStoryMaterial()
	const projectId = useOpenProject()
	const { id, slot: initialSlot } = detailOpen
	// Loads what `pictureOfShot` needs.
	useReferencesNow()
	// The shot can vanish while the dialog is open, and then nothing is shown. The return has to
	// stay below the hooks, because React needs the same hooks on each rendering.
	const shot = decoratedSource.find((candidate) => candidate.id === id)
	if (!shot) return null
	const placeOf = (slot: number) => frameKey(id, slot)
	// Built from the shot as stored, so it stands for the saved description even while the editor
	// holds other words.
	const brief = briefOf(shot, { filmRatio: ratio, material })
	const slots = frameSlots(id, frameByKey, extraSlots[id])
	return (
		<ShotDetailModal
			key={id}
			shot={shot}
			allShots={decoratedSource}
			initialSlot={initialSlot}
			slots={slots}
			variantsBySlot={Object.fromEntries(slots.map(({ index }) => [index, variantsByKey[placeOf(index)] ?? []]))}
			hasVideo={Boolean(frameByKey[placeOf(FILM_SLOT)])}
			ratio={ratio}
			placeOf={placeOf}
			onClose={onClose}
			onPickShot={onPickShot}
			onAddImage={() => production.addImageSlot(id)}
			onAdoptFrame={(slot, url) => pickFrame(placeOf(slot), url, brief, projectId)}
			onRemoveVariant={(slot, url) => production.removeVariantAt(placeOf(slot), url)}
			onReorderSlot={(from, to) => production.reorderImageSlotFor(id, from, to)}
			onUploadVideo={(url) => bringFrame(placeOf(FILM_SLOT), url, projectId)}
			onPatchPrompt={(description) => onPatchPrompt(shot, description)}
			onRegenerate={(slot, desc, model) => {
				// The words in the editor replace the stored ones for this order only; nothing is
				// saved here. With "A" saved and "B" in the editor, the picture is ordered with
				// "B", and the brief of "A" is added to its own briefs.
				const picture = pictureOfShot({ ...shot, desc }, { slot, frames: shot.frames, ratio, model })
				// `desc` may not be saved yet. The picture also counts as made for the saved description, because it would be
				// taken for outdated otherwise.
				const briefs = unique([...(picture.briefs ?? []), brief])
				void orderPictures({ shotId: id, imgIdx: slot }, { ...picture, briefs })
			}}
		/>
	)
}
