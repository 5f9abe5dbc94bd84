import { pickedReferences, useCastLeftOut } from '../castReferences'
import { frameSlots } from '../frameSlots'
import type { DecoratedShot } from '../production/decorateShots'
import { useShotSlots } from '../production/shotSlots'
import { type ExtractedImage, imageGenMode, mergeReferencePool, pickReferences } from '../references'

/** The shot's slots that hold a picture, and the numbers of those picked as references, in the order of picking. */
export function usePickedSlots({ id, frames }: DecoratedShot) {
	const slots = frameSlots(id, frames).filter(({ fileId }) => fileId)
	const picks = useShotSlots(({ refSelByShot }) => refSelByShot[id])
	return { slots, picks: picks?.filter((pick) => slots.some(({ index }) => index === pick)) ?? [] }
}

/** The pictures that can be references without being picked. */
interface Unpicked {
	cast: readonly ExtractedImage[]
	/** The pictures that came with the screenplay, and those that are wired into the storyboard. */
	pool: readonly ExtractedImage[]
	place: readonly ExtractedImage[]
}

/**
 * The references for a shot's next picture, as many as the model takes: the picked slots, the cast, `pool`, and the
 * place.
 */
export function useShotReferences(shot: DecoratedShot, cap: number | null, { cast, pool, place }: Unpicked) {
	const { picks } = usePickedSlots(shot)
	const leftOut = useCastLeftOut(shot.id)
	const chosen = pickedReferences(shot.id, shot.frames, picks)
	const isWanted = ({ assetUrl }: ExtractedImage) => !leftOut.includes(assetUrl)
	const going = [...cast.filter(isWanted), ...pool, ...place.filter(isWanted)]
	const merged = mergeReferencePool(chosen, going, cap ?? 0)
	const isGiven = imageGenMode(merged.length, cap) === 'i2i'
	const sent = isGiven ? pickReferences(merged, cap ?? 0).refFileIds : []
	return {
		sent,
		names: merged.map(({ name }) => name),
		picked: chosen.length,
		/** The user has picked pictures, but the model takes none. */
		isBlocked: chosen.length > 0 && sent.length === 0,
	}
}
