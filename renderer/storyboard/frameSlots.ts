import { frameKey } from '#shared'
import { translateStored } from '../core/locale'

export const FRAME_SLOT_COUNT = 64

/** The shown pictures and films of shots, by frame key. A cleared slot holds an empty string. */
export type Frames = Readonly<Record<string, string | undefined>>

export interface FrameSlot {
	index: number
	fileId: string | null
	label: string
}

export interface SlotWrite {
	key: string
	/** `null` clears the slot. */
	fileId: string | null
}

const frameIn = (shotId: string, frames: Frames, slot: number): string | null => frames[frameKey(shotId, slot)] || null

const filledSlots = (shotId: string, frames: Frames): number[] =>
	Array.from({ length: FRAME_SLOT_COUNT }, (_, slot) => slot).filter((slot) => frameIn(shotId, frames, slot))

export function lastFilledSlot(shotId: string, frames: Frames): number {
	for (let slot = FRAME_SLOT_COUNT - 1; slot >= 0; slot--) if (frameIn(shotId, frames, slot)) return slot
	return -1
}
export const filledSlotCount = (shotId: string, frames: Frames): number => filledSlots(shotId, frames).length

export function slotLabel(index: number, count: number): string {
	if (index === 0) return translateStored('storyboard.firstSlot')
	if (index === count - 1) return translateStored('storyboard.lastSlot')
	return translateStored('storyboard.slotIndex', { n: index + 1 })
}

/** A shot's slots up to its last picture, but at least `minimum`, because the user can add empty ones. */
export function frameSlots(shotId: string, frames: Frames, minimum = 0): FrameSlot[] {
	const count = Math.max(1, lastFilledSlot(shotId, frames) + 1, minimum)
	return Array.from({ length: count }, (_, index) => ({
		index,
		fileId: frameIn(shotId, frames, index),
		label: slotLabel(index, count),
	}))
}

const writesFor = (shotId: string, slots: FrameSlot[], after: (string | null)[]): SlotWrite[] =>
	slots.flatMap(({ index, fileId }) =>
		after[index] === fileId ? [] : [{ key: frameKey(shotId, index), fileId: after[index] ?? null }],
	)

/** What to write when a slot is deleted. Later pictures move up. `newExtra` is the number of slots that are left. */
export function removeSlotWrites(shotId: string, frames: Frames, minimum: number, index: number) {
	const slots = frameSlots(shotId, frames, minimum)
	if (slots.length < 2 || !(index in slots)) return { writes: [], newExtra: slots.length }
	const after = [...slots.map(({ fileId }) => fileId).toSpliced(index, 1), null]
	return { writes: writesFor(shotId, slots, after), newExtra: slots.length - 1 }
}

export function reorderSlotWrites(shotId: string, frames: Frames, minimum: number, from: number, to: number) {
	const slots = frameSlots(shotId, frames, minimum)
	if (from === to || !(from in slots) || !(to in slots)) return { writes: [] }
	const values = slots.map(({ fileId }) => fileId)
	return { writes: writesFor(shotId, slots, values.toSpliced(from, 1).toSpliced(to, 0, values[from]!)) }
}

export const firstFrame = (shotId: string, frames: Frames): string | null => frameIn(shotId, frames, 0)

/** The last picture of a shot. `null` if the shot has fewer than two. */
export const lastFrame = (shotId: string, frames: Frames): string | null =>
	filledSlotCount(shotId, frames) < 2 ? null : frameIn(shotId, frames, lastFilledSlot(shotId, frames))
