/*
 * Checks how scripts and shots turn into what people see: table rows, ids, outline trees, scene
 * breakdowns and the colours of characters. Small builders make shots, scenes and scripts with
 * defaults that a test overrides where it matters. The tests pass these through the pure functions
 * and compare the results, mainly where a stable number and a present position differ.
 */
import { expect, test } from 'vitest'
import { buildCharacterList, withCharacterColors, withoutVoiceNote } from './characters'
import type { ParsedScene, ParsedScript } from './script'
import { buildOutlineTree, buildSceneBreakdown, buildScriptOutline, buildShotRecords } from './scriptViews'
import { blankShot, type ParsedShot } from './shotSchema'
import { highestNumber, mergeShots, numberShots, secToRuntime, toShotRecord } from './shots'
import { shotTypeLabel } from './vocabularies'

/**
 * The blank shot supplies 5 seconds and a static camera, which the first test sees as "0:05" and
 * "Static". It has no `number`.
 */
const shot = (desc: string, more?: Partial<ParsedShot>): ParsedShot => ({
	...blankShot(),
	...{ desc, shotType: 'mcu', ...more },
})
const scene = (index: number, more?: Partial<ParsedScene>): ParsedScene => ({
	...{ index, heading: `Scene ${index}`, summary: '', characters: [], location: `Place ${index}`, timeOfDay: 'NIGHT' },
	...{ beats: [], shots: [shot('a'), shot('b')], ...more },
})
const script = (...scenes: ParsedScene[]): ParsedScript => ({ title: 'Screenplay', scenes })

test('a shot becomes a row with the id of its place, or of its own number; people see its place', () => {
	// The row spreads `extras` first, so its own `status` wins over the one stored there, while
	// `mood` passes through.
	expect(toShotRecord(shot('a', { extras: { status: ['x'], mood: ['dark'] } }), 3, 's2', 0)).toMatchObject({
		...{ id: 'EP03-s2-001', status: 'queued', mood: ['dark'], runtime: '0:05', shotType: 'MCU', movement: 'Static' },
	})
	// The id follows the shot's number, 7, but the code follows its position: index 99 gives 100.
	expect(toShotRecord(shot('a', { number: 7 }), 12, 'S01', 99)).toMatchObject({
		id: 'EP12-S01-007',
		code: 'EP12-S01-100',
	})
	// 75.4 rounds to 75, one minute and 15 seconds. Hours stay in minutes, and negative lengths
	// become zero.
	expect([75.4, 3600, -3].map(secToRuntime)).toEqual(['1:15', '60:00', '0:00'])
	expect(shotTypeLabel('from afar')).toBe('from afar')
	expect(mergeShots(['a'], { S01: [] }, 'S01')).toEqual(['a'])
})

test('no number of a shot is given twice, wherever shots move and however often they are copied', () => {
	const numbersOf = (shots: ParsedShot[]) => shots.map(({ number }) => number)
	const [a, b, c] = numberShots([shot('a'), shot('b'), shot('c')]) as [ParsedShot, ParsedShot, ParsedShot]
	expect(numbersOf([a, b, c])).toEqual([1, 2, 3])
	const moved = [c, a]
	// `toBe` demands the same array, not an equal one: numbers 3 and 1 are distinct, so nothing is
	// copied.
	expect(numberShots(moved, 3)).toBe(moved)
	// The third shot was deleted before the fourth was added.
	expect(numbersOf(numberShots([b, shot('new'), a, { ...a }], 3))).toEqual([2, 4, 1, 5])
	expect(highestNumber([a, c], 2)).toBe(3)
})

test('what people see of a script: rows, outline and breakdown', () => {
	const beats: ParsedScene['beats'] = [
		{ kind: 'narration', text: 'Rain.' },
		{ kind: 'dialogue', character: '林晚（画外音）', text: '走吧' },
		{ kind: 'dialogue', character: null, text: 'Yes' },
	]
	// This scene comes first in the list but has index 2, so its id is S03. Its empty location
	// must stay empty and not fall back to the heading.
	const second = scene(2, { epIndex: 1, location: '', beats, characters: ['林晚', '陈默', '林晚（画外音）'] })
	const whole = script(second, scene(0, { epIndex: 0 }))
	// The stored list replaces both parsed shots of S01. S03 has no list, so its parsed shots get
	// 1 and 2.
	const { shots, scenes } = buildShotRecords(whole, { S01: [shot('edited', { number: 9 })] })
	expect(shots.map(({ id }) => id)).toEqual(['EP02-S03-001', 'EP02-S03-002', 'EP01-S01-009'])
	expect(scenes[0]).toEqual({ id: 'S03', label: '', count: 2 })

	// Episode 0 has no title here, so the tree calls it "Episode 1", and sorting by index puts it
	// first.
	const outline = buildScriptOutline({ ...whole, episodes: [{ index: 1, title: '重逢' }] }, {})
	const titles = (items: ReturnType<typeof buildOutlineTree>): unknown[] =>
		items.map(({ title, children }) => (children.length > 0 ? [title, titles(children)] : title))
	expect(titles(buildOutlineTree(outline))).toEqual([
		['Episode 1', ['Place 0']],
		['重逢', ['']],
	])
	const own = { sceneIndex: 2, title: 'The end', children: [] }
	// The outline's `sceneIndex` 2 matches S03, because the tree takes the number from the id and
	// subtracts 1.
	expect(titles(buildOutlineTree(outline, [own]))).toEqual(['The end'])
	// One shot belongs to a scene that doesn't exist.
	expect(buildOutlineTree(outline, [own, { ...own, sceneIndex: 5 }])).toHaveLength(2)
	expect(titles(buildOutlineTree(buildScriptOutline(script(scene(0), scene(1)), {})))).toEqual(['Place 0', 'Place 1'])

	expect(buildSceneBreakdown(whole)[0]).toMatchObject({
		...{ time: 'Night', narration: 'Rain.', dialog: ['林晚（画外音）: 走吧', 'Yes'] },
	})
	// One spoken line counts both for the bare name and for the name with a voice note, and the
	// two share a colour.
	const characters = withCharacterColors(buildCharacterList(whole), { 陈默: 'red' })
	expect(characters.map(({ color, lines }) => [color, lines])).toEqual([
		['hsl(0 68% 62%)', 1],
		['red', 0],
		['hsl(0 68% 62%)', 1],
	])
})

test('a person is one of the cast, whatever the case of the name, and in one colour', () => {
	const characters = ['MARA (V.O.)', 'JON', 'Mara', 'MARA', 'YOUNG MARA']
	const whole = script(scene(0, { characters }))
	expect(buildSceneBreakdown(whole)[0]!.chars).toEqual(['Mara', 'JON', 'YOUNG MARA'])
	// The colour is stored under "Mara" alone, yet has to reach all three spellings of the name,
	// but not "YOUNG MARA".
	const colors = withCharacterColors(buildCharacterList(whole), { Mara: 'red' }).map(({ color }) => color)
	expect(colors).toEqual(['red', 'hsl(138 68% 62%)', 'red', 'red', 'hsl(275 68% 62%)'])
})

test('a row of notes on how a character is heard holds nothing up', () => {
	// The 1000 notes go when they end the name, but stay when more text follows.
	const name = `MARA${' (V.O.)（画外音）'.repeat(500)}`
	expect([name, `${name} AND JON`].map(withoutVoiceNote)).toEqual(['MARA', `${name} AND JON`])
})
