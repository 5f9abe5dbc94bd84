import { frameSlots } from '../frameSlots'
import type { DecoratedShot } from '../production/decorateShots'
import { useShotSlots } from '../production/shotSlots'
import { imageGenMode, mergeReferencePool, pickReferences } from '../references'

/** A picture that the screenplay has brought along. */
export interface ExtractedImage {
	assetUrl: string
	name: string
}

/** The shot's slots that hold a picture, and those of them that the next one is made after, in the order of their picking. */
export function usePickedSlots({ id, frames }: DecoratedShot) {
	const slots = frameSlots(id, frames).filter(({ fileId }) => fileId)
	const picks = useShotSlots(({ refSelByShot }) => refSelByShot[id])
	return { slots, picks: picks?.filter((pick) => slots.some(({ index }) => index === pick)) ?? [] }
}

/** What a shot's next picture is made after: the picked slots as they stand, then the pictures of the screenplay. */
export function useShotReferences(shot: DecoratedShot, cap: number | null, pool: readonly ExtractedImage[]) {
	const { slots, picks } = usePickedSlots(shot)
	const chosen = slots
		.filter(({ index }) => picks.includes(index))
		.map(({ fileId, label }) => ({ coverFileId: fileId!, name: label }))
	const merged = mergeReferencePool(chosen, pool, cap ?? 0)
	const isGiven = imageGenMode(merged.length, cap) === 'i2i'
	const sent = isGiven ? pickReferences(merged, cap ?? 0).refFileIds : []
	return {
		sent,
		names: merged.map(({ name }) => name),
		left: pool.filter(({ assetUrl }) => !sent.includes(assetUrl)),
		picked: chosen.length,
		/** People have picked pictures, and the model takes none. */
		isBlocked: chosen.length > 0 && sent.length === 0,
	}
}
