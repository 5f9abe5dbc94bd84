/*
 * Tests the pure functions behind a project's entities: finding them in parsed scenes, merging
 * them with the stored ones, composing prompts for their slots and renaming their properties. Most
 * merge tests pass scenes through `extractProjectEntities` and then `mergeProjectEntities`, often
 * feeding the result into a further merge, as successive drafts would. What they guard above all
 * is that a new parse doesn't lose what people have added.
 */
import { expect, test } from 'vitest'
import type { ParsedScene, ParsedShot } from '#shared'
import { scenesByHand } from '../sceneRecords'
import { renameProperty } from './EntityPropertiesEditor'
import { buildAssetGenRequest, composeSheetPrompt, entitySlots, SLOT_PRESETS } from './entitySlots'
import {
	type Entities,
	extractProjectEntities,
	inLatestFirst,
	mergeProjectEntities,
	type ProjectEntity,
	sameProjectAssets,
} from './projectEntities'

const shot = (fields: Partial<ParsedShot>) => fields as ParsedShot
/**
 * `index` counts from 0 and the scene names from 1, so index 2 is `S03`.
 */
const scene = (index: number, heading: string, characters: string[], ...shots: ParsedShot[]) =>
	({ index, heading, characters, shots }) as ParsedScene

/**
 * Without a character, the line of dialogue must not yield an entity.
 */
const speech = (character: string | null) => ({ character, text: 'Hm.' })
/**
 * Full of near duplicates: `Lin` and `LIN`, `Old  Wei` with two spaces and with one, and `lamp`
 * with and without spaces around it. The second scene has a blank heading and the third is marked
 * as untitled, so neither may become a scene entity.
 */
const scenes = [
	scene(
		0,
		'INT. BAR',
		['Lin'],
		shot({ characters: ['Lin', 'Old  Wei'], dialogue: [speech('Lin'), speech(null)], props: ['lamp', ' lamp '] }),
	),
	scene(2, '  ', ['LIN'], shot({ characters: ['Old Wei'], props: ['lamp'] })),
	{ ...scene(3, 'The Lost Lamp', []), isUntitled: true },
]

test('a parse names each entity once, with the scenes that it is in', () => {
	// The id of Old Wei has its spaces collapsed, while his name keeps them as first written.
	const entities = Object.values(mergeProjectEntities(extractProjectEntities(scenes), {}))
	expect(entities.map(({ id, name, mentions }) => `${id} (${name}) ${mentions}`)).toEqual([
		'scene:INT. BAR (INT. BAR) S01',
		'character:Lin (Lin) S01,S03',
		'character:Old Wei (Old  Wei) S01,S03',
		'prop:lamp (lamp) S01,S03',
	])
})

/** The characters in the order of the list. A `-` marks those that the newest screenplay lacks. */
const castOf = (entities: Entities) =>
	inLatestFirst(Object.values(entities)).map(({ id, name, cover, presentInLatestParse }) =>
		[presentInLatestParse ? '' : '-', id.slice('character:'.length), name, cover].join(' ').trim(),
	)

type Person = Partial<ProjectEntity> & { name: string }

// Each row gives what is stored, the names in the new screenplay and the expected cast. An
// expected entry reads as id, name and cover, so `MARA Mara a` is the entity with the id `MARA`,
// now called Mara, with the cover `a`. The rows show that a spelling with a cover in the latest
// parse wins over one without, and that the loser is kept but marked as absent.
test.each<[what: string, stored: Person[], named: string[], cast: string[]]>([
	['is one person', [], ['MARA', 'Mara', 'MARA (V.O.)'], ['Mara Mara']],
	[
		'is one person, but not her younger self',
		[],
		['MARA', 'Young Mara', 'MARA LIND'],
		['MARA MARA', 'Young Mara Young Mara', 'MARA LIND MARA LIND'],
	],
	['keeps her name in a draft that shouts it', [{ name: 'Mara' }], ['MARA'], ['Mara Mara']],
	['loses her capitals, and keeps her id', [{ name: 'MARA', cover: 'a' }], ['Mara'], ['MARA Mara a']],
	[
		'has two portraits',
		[
			{ name: 'Mara', cover: 'a' },
			{ name: 'MARA', cover: 'b' },
		],
		['MARA', 'Mara'],
		['Mara Mara a', '- MARA MARA b'],
	],
	[
		'has one portrait',
		[
			{ name: 'Mara', description: 'Tall' },
			{ name: 'MARA', cover: 'b' },
		],
		['Mara'],
		['MARA Mara b', '- Mara Mara'],
	],
	[
		'has the one of an earlier draft',
		[{ name: 'Mara', cover: 'a', presentInLatestParse: false }, { name: 'MARA' }],
		['MARA'],
		['Mara Mara a', '- MARA MARA'],
	],
	[
		'gets a new one',
		[
			{ name: 'Mara', description: 'Tall' },
			{ name: 'MARA', cover: 'b', presentInLatestParse: false },
		],
		['Mara'],
		['Mara Mara', '- MARA MARA b'],
	],
])('who is called Mara and MARA %s', (_what, people, named, cast) => {
	// The id comes from the stored name, so two spellings are two entities. `person` is spread
	// last, which lets a row override any default.
	const stored = people.map((person): [string, ProjectEntity] => {
		const id = `character:${person.name}`
		const made = { description: null, cover: null, attributes: {}, slots: {}, slotCovers: {}, mentions: [] }
		return [id, { id, category: 'character', status: 'pending', presentInLatestParse: true, ...made, ...person }]
	})
	// The heading is blank so that only characters are found.
	const found = extractProjectEntities([scene(0, '', named)])
	const merged = mergeProjectEntities(found, Object.fromEntries(stored))
	expect(castOf(merged)).toEqual(cast)
	// Merging the same parse into its own result must change nothing, or each further parse would
	// count as a change.
	expect(sameProjectAssets(merged, mergeProjectEntities(found, merged))).toBe(true)
})

test('a new parse takes nothing from what people have made of an entity', () => {
	const first = mergeProjectEntities(extractProjectEntities(scenes), {})
	// Stands for an entity that people have worked on, with a description, a cover and a property.
	const lin = { ...first['character:Lin']!, description: 'Tall', cover: 'a.png', attributes: { age: '30' } }
	const kept: Entities = { ...first, 'character:Lin': lin }
	expect(sameProjectAssets(kept, mergeProjectEntities(extractProjectEntities(scenes), kept))).toBe(true)

	const without = mergeProjectEntities(extractProjectEntities([scene(0, 'EXT. SEA', [])]), kept)
	// An entity that the screenplay no longer names is only marked. It even keeps its old
	// mentions.
	expect(without['character:Lin']).toEqual({ ...lin, presentInLatestParse: false })
	expect(sameProjectAssets(kept, without)).toBe(false)
	// When Lin comes back she has all her additions. Her mentions are replaced, not extended:
	// index 4 gives `S05` alone.
	const again = mergeProjectEntities(extractProjectEntities([scene(4, 'EXT. SEA', ['Lin'])]), without)
	expect(again['character:Lin']).toEqual({ ...lin, mentions: ['S05'] })
})

test('whom people put into a shot is an entity too, and who is in none any more goes', () => {
	// Extra is listed for the scene but is in no shot, whereas Lin is in one, spelled `LIN`.
	const bar = scene(0, 'INT. BAR', ['Lin', 'Extra'], shot({ characters: ['LIN'], props: ['lamp'] }))
	// The shots of `S01` are replaced by one with Lin Wan and a torch, so Lin and the lamp are in
	// no shot any more.
	const corrected = scenesByHand([bar], { S01: [shot({ characters: ['Lin Wan'], props: ['torch'] })] })
	expect([...extractProjectEntities(corrected).values()].map(({ name }) => name)).toEqual([
		...['INT. BAR', 'Extra', 'Lin Wan', 'torch'],
	])
	// Lin goes because the shot that had her is gone. Extra stays, since no shot had him before
	// either.
	expect(corrected[0]!.characters).toEqual(['Extra', 'Lin Wan'])
	expect(scenesByHand([bar], {})).toEqual([bar])
})

test('a sheet is asked for whole, other slots with the words about the entity first', () => {
	// The spaces around the description must be trimmed, and its full-width stop must count as the
	// end of a sentence.
	const lin = { category: 'character' as const, name: 'Lin', description: ' Tall。 ' }
	const [sheet, face] = SLOT_PRESETS.character
	const whole = composeSheetPrompt(lin)
	// No second stop is added after `Tall。`, whereas the bare name `Lin`, used when there is no
	// description, gets one.
	expect(whole).toMatch(/^Tall。High-quality professional character reference sheet, /)
	// A description that already is the whole sheet prompt comes back unchanged, so composing
	// twice doesn't repeat the text.
	expect(composeSheetPrompt({ ...lin, description: whole })).toBe(whole)
	expect(composeSheetPrompt({ ...lin, description: null })).toMatch(/^Lin\.High-quality/)
	// The sheet takes the typed prompt alone and a wide format. The face gets the description in
	// front, and a square.
	expect(buildAssetGenRequest(sheet!, lin, 'My own sheet')).toEqual({ prompt: 'My own sheet', size: '1536x1024' })
	expect(buildAssetGenRequest(face!, lin, 'smiling')).toEqual({ prompt: 'Tall。, smiling', size: '1024x1024' })
	const establishing = SLOT_PRESETS.scene[1]!
	// An empty description falls back to the name, and an empty prompt to the slot's own words.
	expect(buildAssetGenRequest(establishing, { category: 'scene', name: 'Bar', description: '' }, '')).toEqual({
		prompt: 'Bar, Establishing',
		size: '1024x1024',
	})
	// The sheet is listed although the entity stores nothing for it, and `main` although it has no
	// pictures.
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
	// A taken name, a blank one and the property's own name each return the same object, which
	// `toBe` checks by identity.
	for (const name of ['hair', ' ', 'age']) expect(renameProperty(notes, 'age', name)).toBe(notes)
})
