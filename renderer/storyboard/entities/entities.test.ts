import { expect, test } from 'vitest'
import type { ParsedScene, ParsedShot } from '#shared'
import { scenesByHand } from '../sceneRecords'
import { renameProperty } from './EntityPropertiesEditor'
import { buildAssetGenRequest, composeSheetPrompt, entitySlots, SLOT_PRESETS } from './entitySlots'
import { type Entities, extractProjectEntities, mergeProjectEntities, sameProjectAssets } from './projectEntities'

const shot = (fields: Partial<ParsedShot>) => fields as ParsedShot
const scene = (index: number, heading: string, characters: string[], ...shots: ParsedShot[]) =>
	({ index, heading, characters, shots }) as ParsedScene

const speech = (character: string | null) => ({ character, text: 'Hm.' })
const scenes = [
	scene(
		0,
		'INT. BAR',
		['Lin'],
		shot({ characters: ['Lin', 'Old  Wei'], dialogue: [speech('Lin'), speech(null)], props: ['lamp', ' lamp '] }),
	),
	scene(2, '  ', ['lin'], shot({ characters: ['Old Wei'], props: ['lamp'] })),
]

test('a parse names each entity once, with the scenes that it is in', () => {
	expect([...extractProjectEntities(scenes)].map(([id, { name, mentions }]) => `${id} (${name}) ${mentions}`)).toEqual([
		'scene:INT. BAR (INT. BAR) S01',
		'character:Lin (Lin) S01',
		'character:Old Wei (Old  Wei) S01,S03',
		'prop:lamp (lamp) S01,S03',
		'character:lin (lin) S03',
	])
})

test('a new parse takes nothing from what people have made of an entity', () => {
	const first = mergeProjectEntities(extractProjectEntities(scenes), {})
	const lin = { ...first['character:Lin']!, description: 'Tall', cover: 'a.png', attributes: { age: '30' } }
	const kept: Entities = { ...first, 'character:Lin': lin }
	expect(sameProjectAssets(kept, mergeProjectEntities(extractProjectEntities(scenes), kept))).toBe(true)

	const without = mergeProjectEntities(extractProjectEntities([scene(0, 'EXT. SEA', [])]), kept)
	expect(without['character:Lin']).toEqual({ ...lin, presentInLatestParse: false })
	expect(sameProjectAssets(kept, without)).toBe(false)
	const again = mergeProjectEntities(extractProjectEntities([scene(4, 'EXT. SEA', ['Lin'])]), without)
	expect(again['character:Lin']).toEqual({ ...lin, mentions: ['S05'] })
})

test('whom people put into a shot is an entity too, and who is in none any more goes', () => {
	const bar = scene(0, 'INT. BAR', ['Lin', 'Extra'], shot({ characters: ['Lin'], props: ['lamp'] }))
	const corrected = scenesByHand([bar], { S01: [shot({ characters: ['Lin Wan'], props: ['torch'] })] })
	expect([...extractProjectEntities(corrected).keys()]).toEqual([
		...['scene:INT. BAR', 'character:Extra', 'character:Lin Wan', 'prop:torch'],
	])
	expect(corrected[0]!.characters).toEqual(['Extra', 'Lin Wan'])
	expect(scenesByHand([bar], {})).toEqual([bar])
})

test('a sheet is asked for whole, other slots with the words about the entity first', () => {
	const lin = { category: 'character' as const, name: 'Lin', description: ' Tall。 ' }
	const [sheet, face] = SLOT_PRESETS.character
	const whole = composeSheetPrompt(lin)
	expect(whole).toMatch(/^Tall。High-quality professional character reference sheet, /)
	expect(composeSheetPrompt({ ...lin, description: whole })).toBe(whole)
	expect(composeSheetPrompt({ ...lin, description: null })).toMatch(/^Lin\.High-quality/)
	expect(buildAssetGenRequest(sheet!, lin, 'My own sheet')).toEqual({ prompt: 'My own sheet', size: '1536x1024' })
	expect(buildAssetGenRequest(face!, lin, 'smiling')).toEqual({ prompt: 'Tall。, smiling', size: '1024x1024' })
	const establishing = SLOT_PRESETS.scene[1]!
	expect(buildAssetGenRequest(establishing, { category: 'scene', name: 'Bar', description: '' }, '')).toEqual({
		prompt: 'Bar, Establishing',
		size: '1024x1024',
	})
	expect(entitySlots({ category: 'prop', slots: { main: [], hero: ['a.png'] } }).map(({ key }) => key)).toEqual([
		'sheet',
		'main',
		'hero',
	])
})

test('a renamed property comes last, and none takes the place of another', () => {
	const notes = { age: '30', hair: 'red' }
	expect(Object.entries(renameProperty(notes, 'age', ' years '))).toEqual([
		['hair', 'red'],
		['years', '30'],
	])
	for (const name of ['hair', ' ', 'age']) expect(renameProperty(notes, 'age', name)).toBe(notes)
})
