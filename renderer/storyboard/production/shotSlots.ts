import { frameKey } from '#shared'
import { byHand, followByHand } from '../byHand'
import { FRAME_SLOT_COUNT, frameSlots, removeSlotWrites, reorderSlotWrites, type SlotWrite } from '../frameSlots'
import { createInProjects } from '../openProject'
import { movePictures } from '../placedPictures'
import { capList, toggleCapped } from '../references'
import { changeMedia, shownMedia } from './shotMedia'

interface ShotSlots {
	/** The least number of slots that each shot shows, by the shot's id. */
	extraSlots: Readonly<Record<string, number | undefined>>
	/** The slots that the user has picked as references for the shot's next picture, in the order of picking. */
	refSelByShot: Readonly<Record<string, number[] | undefined>>
	/** How many reference pictures the chosen model takes. `null` if that isn't known. */
	currentRefCap: number | null
}

/** The slots that the user has added to shots, and the references picked there. Kept as long as the page is open. */
export const useShotSlots = createInProjects<ShotSlots>({ extraSlots: {}, refSelByShot: {}, currentRefCap: null })

for (const part of ['extraSlots', 'refSelByShot'] as const)
	followByHand({
		shown: () => useShotSlots.getState()[part],
		putBack: (records) => useShotSlots.setState((state) => ({ [part]: { ...state[part], ...records } })),
	})

const setMinimum = (shotId: string, minimum: number): void =>
	useShotSlots.setState(({ extraSlots }) => ({ extraSlots: { ...extraSlots, [shotId]: minimum } }))

const setPicks = (shotId: string, change: (picks: number[]) => number[]): void =>
	useShotSlots.setState(({ refSelByShot }) => ({
		refSelByShot: { ...refSelByShot, [shotId]: change(refSelByShot[shotId] ?? []) },
	}))

const slotsOf = (shotId: string) => {
	const frames = shownMedia()?.frames ?? {}
	const minimum = useShotSlots.getState().extraSlots[shotId] ?? 0
	return { frames, minimum, places: frameSlots(shotId, frames, minimum).map(({ index }) => index) }
}

export function addImageSlot(shotId: string): void {
	const { places } = slotsOf(shotId)
	if (places.length < FRAME_SLOT_COUNT) setMinimum(shotId, places.length + 1)
}

export function removeImageSlotFor(shotId: string, slot: number): void {
	const { frames, minimum, places } = slotsOf(shotId)
	const { writes, newExtra } = removeSlotWrites(shotId, frames, minimum, slot)
	if (newExtra === places.length) return
	byHand(() => {
		rearrange(shotId, places, places.toSpliced(slot, 1), writes)
		setMinimum(shotId, newExtra)
	}, 'storyboard.slotDeleted')
}

export function reorderImageSlotFor(shotId: string, from: number, to: number): void {
	const { frames, minimum, places } = slotsOf(shotId)
	if (from === to || !(from in places) || !(to in places)) return
	const { writes } = reorderSlotWrites(shotId, frames, minimum, from, to)
	byHand(() => {
		rearrange(shotId, places, places.toSpliced(from, 1).toSpliced(to, 0, from), writes)
		setMinimum(shotId, places.length)
	})
}

/**
 * Moves pictures, candidates, picks and running jobs with their slots. `order` has the old slots in their new order.
 */
function rearrange(shotId: string, places: number[], order: number[], writes: SlotWrite[]): void {
	const keyOf = (place: number) => frameKey(shotId, place)
	const newPlace = (place: number) => (order.includes(place) ? order.indexOf(place) : undefined)
	void changeMedia(({ frames, variants }) => ({
		frames: {
			// Empty slots are stored as cleared. Otherwise `pictureChanges` would fill them with pictures that were ordered
			// for the slots that were there before.
			...Object.fromEntries(places.map((place) => [keyOf(place), frames[keyOf(place)] ?? ''])),
			...Object.fromEntries(writes.map(({ key, fileId }) => [key, fileId ?? ''])),
		},
		variants: Object.fromEntries(
			places.map((place) => [keyOf(place), variants[keyOf(order[place] ?? FRAME_SLOT_COUNT)] ?? []]),
		),
	}))
	setPicks(shotId, (picks) => picks.flatMap((place) => newPlace(place) ?? []))
	movePictures(
		shotId,
		places.map((from) => ({ from, to: newPlace(from) })),
	)
}

/** Adds a slot's picture to the references for the next one, or removes it. Picks of empty slots are dropped. */
export const toggleRefSel = (shotId: string, slot: number, cap: number): void =>
	setPicks(shotId, (picks) => {
		const { frames } = slotsOf(shotId)
		return toggleCapped(
			picks.filter((place) => frames[frameKey(shotId, place)]),
			slot,
			cap,
		)
	})

export function setCurrentRefCap(cap: number | null): void {
	useShotSlots.setState(({ refSelByShot }) => ({
		currentRefCap: cap,
		...(cap !== null && {
			refSelByShot: Object.fromEntries(
				Object.entries(refSelByShot).map(([shotId, picks = []]) => [shotId, capList(picks, cap)]),
			),
		}),
	}))
}
