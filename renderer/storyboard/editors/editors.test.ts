/*
 * Checks the pure helpers behind the storyboard editors, without rendering anything: moving and
 * inserting shots, clamping a duration, dropping empty values and sizing a chip field. The last
 * test covers the order in which reads and edits may finish.
 */
import { expect, test } from 'vitest'
import { readAfterEdits, sendEdit } from '../readAfterEdits'
import { insertBlankShotAfter, moveByOffset } from '../shotLists'
import { nextSlot } from './ComposerPrompts'
import { tidyFields } from './CustomFieldsEditor'
import { chipInputSize } from './chipInputSize'
import { clampSeconds } from './ShotCoreEditor'
import { withExtra } from './ShotExtrasEditor'

// `toBe` asks for the very same array, so a move past either end must return its input and not a
// copy.
test('a shot list keeps its ends, and a new shot comes right below', () => {
	const list = ['a', 'b', 'c']
	expect(moveByOffset(list, 0, 1)).toEqual(['b', 'a', 'c'])
	expect(moveByOffset(list, 2, 1)).toBe(list)
	expect(moveByOffset(list, 0, -1)).toBe(list)
	expect(insertBlankShotAfter([], -1)).toMatchObject([{ desc: '', durationSec: 5 }])
})

// The second argument of `clampSeconds` is 5, which is why "soon" stays at 5.
test.each([
	['12', 8],
	['2', 3],
	['4.7', 4],
	['soon', 5],
])('a duration of "%s" becomes %d seconds', (typed, seconds) => {
	expect(clampSeconds(typed, 5)).toBe(seconds)
})

test('what holds nothing is not kept', () => {
	expect(withExtra({ mood: ['dark'], '': ['x'] }, { key: 'mood' }, [' '])).toBeNull()
	expect(withExtra(null, { key: 'mood' }, [' dark '])).toEqual({ mood: ['dark'] })
	const reviewed = { reviewStatus: 'approved' }
	expect(withExtra(reviewed, { key: 'mood' }, ['dark'])).toEqual({ ...reviewed, mood: ['dark'] })
	const pair = { k: ' a ', v: '' }
	expect(
		tidyFields([
			{ key: ' ', value: ' ' },
			{ key: '', value: 'x' },
			{ key: 'y', value: [pair, { k: '', v: ' ' }] },
		]),
	).toEqual([
		{ key: '', value: 'x' },
		{ key: 'y', value: [{ k: 'a', v: '' }] },
	])
	// The next slot follows the highest one in use, so the gap at 1 isn't filled.
	expect([nextSlot({ 0: 'a', 2: 'b' }), nextSlot({ 0: 'a', 1: 'b' })]).toEqual(['3', '2'])
	// An empty text would get 1 and is raised to the minimum of 2. The two wide characters count
	// double, and one is added: 2 + 2 + 1 = 5.
	expect(['', 'ab', '林晚'].map(chipInputSize)).toEqual([2, 3, 5])
})

// Each read puts its own resolver into `answer`. The first read is answered with "old" only after
// the edit, so that answer must be discarded and a second read started. The poll waits for this
// second resolver, since answering earlier would only resolve the first promise again.
test('an answer from before an edit never takes its place', async () => {
	let stored = 'old'
	let answer = (_: string) => {}
	const reading = readAfterEdits(() => new Promise<string>((resolve) => (answer = resolve)))
	const first = answer
	await sendEdit(async () => (stored = 'new'))
	first('old')
	await expect.poll(() => answer !== first).toBe(true)
	answer(stored)
	expect(await reading).toBe('new')
})
