/*
 * Pins down how a shot's slots are counted, shifted and reordered as minimal writes, and how
 * reference pictures are capped.
 */
import { expect, test } from 'vitest'
import { filledSlotCount, frameSlots, lastFrame, removeSlotWrites, reorderSlotWrites } from './frameSlots'
import { imageGenMode, mergeReferencePool, toggleCapped } from './references'

/**
 * Slot 2 is cleared, and -1 and 64 lie outside the slots 0 to 63, so shot `a` has three pictures
 * in four slots.
 */
const frames = { 'a:0': 'A', 'a:1': 'B', 'a:2': '', 'a:3': 'D', 'a:-1': 'film', 'a:64': 'x' }

test('the slots of a shot end with its last picture, or with those that people have added', () => {
	expect(frameSlots('a', frames).map(({ fileId, label }) => [fileId, label])).toEqual([
		['A', '首'],
		['B', '图2'],
		[null, '图3'],
		['D', '尾'],
	])
	expect(['b', 'a'].map((shot) => frameSlots(shot, frames, 0).length)).toEqual([1, 4])
	expect(frameSlots('b', frames, 3)).toHaveLength(3)
	// A single picture counts as the first frame, so it gives no last one, even in slot 5.
	expect([filledSlotCount('a', frames), lastFrame('a', frames), lastFrame('a', { 'a:5': 'x' })]).toEqual([3, 'D', null])
})

test('taking a slot away, or moving it, writes only what changes', () => {
	const written = ({ writes }: { writes: { key: string; fileId: string | null }[] }) =>
		writes.map(({ key, fileId }) => `${key} ${fileId}`)
	// A, B, empty, D becomes A, empty, D, empty: slot 0 keeps its picture and needs no write.
	expect(written(removeSlotWrites('a', frames, 0, 1))).toEqual(['a:1 null', 'a:2 D', 'a:3 null'])
	// The only slot of a shot can't be removed.
	expect(removeSlotWrites('b', frames, 0, 0)).toEqual({ writes: [], newExtra: 1 })
	expect(written(reorderSlotWrites('a', { 'a:0': 'A', 'a:1': 'B', 'a:2': 'C' }, 0, 0, 2))).toEqual([
		'a:0 B',
		'a:1 C',
		'a:2 A',
	])
	// Index 4 is past the last slot, 3, so nothing moves.
	expect(reorderSlotWrites('a', frames, 0, 1, 4).writes).toEqual([])
})

test('references never exceed what the model takes', () => {
	const picked = { coverFileId: 'a', name: 'A' }
	const pool = ['a', 'b', 'b', 'c'].map((assetUrl) => ({ assetUrl, name: assetUrl }))
	expect(mergeReferencePool([picked], pool, 2).map(({ coverFileId }) => coverFileId)).toEqual(['a', 'b'])
	// A full list refuses a new item but still lets a chosen one go.
	expect([toggleCapped([1, 2], 3, 2), toggleCapped([1, 2], 1, 2)]).toEqual([[1, 2], [2]])
	expect([imageGenMode(2, null), imageGenMode(2, 0), imageGenMode(1, 4)]).toEqual(['t2i', 't2i', 'i2i'])
})
