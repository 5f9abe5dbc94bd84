/*
 * Exercises the path of a new draft: planning it, reading the scenes that need it, storing script
 * and shots together, and taking that back. The storyboard is the real one, kept in files that are
 * deleted before each test, while plain functions stand in for the model. `start` loads the
 * modules and returns helpers bound to one storyboard. Most tests call `update` with successive
 * texts, then compare the texts that had to be read and the shot ids that came out. Ids matter
 * most, because films and pictures are stored under them.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
	blankShot,
	idEpisodeOf,
	newUuid,
	type ParsedScene,
	type ParsedShot,
	sceneId,
	sceneShots,
	shotId,
} from '#shared'
import { singleScriptsFile, singleStoryboardFile, storyboardsDir } from '../../core/paths'
import { toDraft } from '../scripts/draft'
import type { ReadScene } from '../scripts/readScenes'

/**
 * Has no number of its own yet, unlike the shots in the test where the model refers to known ones.
 */
const shot = (desc: string): ParsedShot => ({ ...blankShot(), desc })

/** Reads a scene like a model that makes a shot of each line below the heading. */
const readText = (text: string): ReadScene => {
	// The first line becomes the heading and each further line one shot, so "INT. ROOM 0 - DAY"
	// with Look, Turn and Go below it gives three shots. Changing one line of a text therefore
	// changes exactly one shot.
	const [heading = '', ...lines] = text.split('\n')
	const place = { heading, summary: '', characters: [], location: '', timeOfDay: 'DAY' as const }
	return { ...place, beats: [], shots: lines.map(shot), text, isUntitled: false }
}

/**
 * Importing after `resetModules` gives new module instances, so nothing that the modules held in
 * memory is left. Files remain, which is why a second call within a test acts like a restart of
 * the app. Files of earlier releases have to be written before the call.
 */
async function start() {
	vi.resetModules()
	const { keepDraft, undoDraft } = await import('./keepDraft')
	const { planDraft } = await import('./planDraft')
	const { foreseeDraft } = await import('./foreseeDraft')
	const { findStoryboard } = await import('./store')
	const storyboard = await findStoryboard()
	const newest = async () => (await storyboard.scripts.list())[0]!
	return {
		undoDraft: () => undoDraft(storyboard),
		foresee: (rawText: string) => foreseeDraft({ rawText }),
		newest,
		storyboard,
		scripts: () => storyboard.scripts.list(),
		/** Updates the screenplay, and returns the texts that a model had to read. */
		async update(text: string, options = {}, read = readText) {
			const draft = toDraft(text)
			// Plans with the same draft, scripts and options that `keepDraft` gets below. If they
			// differed, the scenes in `asked` might not be the ones that `keepDraft` needs.
			const { scenes } = planDraft(draft, await storyboard.scripts.list(), options)
			const asked = scenes.filter(({ mustBeRead }) => mustBeRead).map((scene) => scene.text)
			await keepDraft(storyboard, { draft, read: asked.map(read), newId: newUuid(), ...options })
			return asked
		},
		// Builds the id with the scene's `idEpisodeOf`, not its current `epIndex`, so a scene can
		// move to another episode and still show its old id.
		async shown() {
			const { shots } = await storyboard.read()
			return (await newest()).result.scenes.map((scene) =>
				sceneShots(scene, shots).map(
					(one, at) => `${shotId(one, idEpisodeOf(scene), sceneId(scene.index), at)} ${one.desc}`,
				),
			)
		},
		// Records one film and one picture whose file names contain the id of the shot. If an
		// entry is copied to another shot, its value still tells where it came from.
		film: (id: string) =>
			storyboard.update(({ storyboardFrames, storyboardVariants }) => ({
				storyboardFrames: { ...storyboardFrames, [`${id}:-1`]: `${id}.mp4` },
				storyboardVariants: { ...storyboardVariants, [`${id}:0`]: [`${id}.png`] },
			})),
	}
}

beforeEach(() => {
	// `force` accepts paths that don't exist, and `recursive` removes the directory with its
	// content. Both also cover the test that leaves a plain file in the place of `storyboardsDir`.
	for (const path of [storyboardsDir, singleStoryboardFile, singleScriptsFile])
		rmSync(path, { recursive: true, force: true })
})

const scenes = Array.from(
	{ length: 6 },
	(_, index) => `INT. ROOM ${index} - DAY\nLook ${index}.\nTurn ${index}.\nGo ${index}.`,
)
const [a, b, c, d, e, f] = scenes as [string, string, string, string, string, string]
const text = (...parts: string[]) => parts.join('\n\n')
/**
 * `id` and `number` are separate because ids count from 1 and the texts from 0:
 * `shotsOf('EP01-S02', 1)` begins with "EP01-S02-001 Look 1.".
 */
const shotsOf = (id: string, number: number) =>
	['Look', 'Turn', 'Go'].map((word, at) => `${id}-00${at + 1} ${word} ${number}.`)

test('a draft with a scene put in, two swapped, one cut and one changed leaves all others what they have', async () => {
	const app = await start()
	expect(await app.update(text(...scenes))).toHaveLength(6)
	const { id } = await app.newest()
	const changed = e.replace('Turn 4', 'Jump 4')
	const before = await app.shown()
	const added = 'EXT. SEA - NIGHT\nWaves.'
	expect(await app.update(text(a, b, added, d, c, changed))).toEqual([added, changed])
	// The six scenes have taken the indexes 0 to 5, so the added one gets 6, which is S07. The
	// swapped scenes take their ids along. In the changed scene, Jump gets 004, as the 002 of the
	// replaced Turn isn't given again.
	const now = [
		...[shotsOf('EP01-S01', 0), shotsOf('EP01-S02', 1), ['EP01-S07-001 Waves.'], shotsOf('EP01-S04', 3)],
		...[shotsOf('EP01-S03', 2), ['EP01-S05-001 Look 4.', 'EP01-S05-004 Jump 4.', 'EP01-S05-003 Go 4.']],
	]
	expect(await app.shown()).toEqual(now)
	// The script keeps its id: an update without `anew` changes the newest script instead of
	// adding one.
	expect(await app.newest()).toMatchObject({ id, rawText: text(a, b, added, d, c, changed) })

	expect(await app.undoDraft()).toBe(true)
	expect(await app.shown()).toEqual(before)
	expect(await app.undoDraft()).toBe(false)
	// Scenes that were read before aren't read again, and a changed scene isn't announced as removed.
	expect(await app.foresee(text(a, b, added, d, c, changed))).toMatchObject({ changed: 2, gone: 1 })
	// The forecast above counts two changes although nothing has to be read here, because
	// `foreseeDraft` also counts scenes whose former version isn't in the present text. The one
	// that is gone is `f`.
	expect(await app.update(text(a, b, added, d, c, changed))).toEqual([])
	expect(await app.shown()).toEqual(now)

	// After the restart, `f`, which the last draft had cut, and the first version of `e` can come
	// only from the files. Both return with their first ids and shots.
	const restarted = await start()
	expect(await restarted.update(text(a, f, e))).toEqual([])
	expect(await restarted.shown()).toEqual([before[0], before[5], before[4]])
})

test('a scene that comes back while another one has its id gets a new one, with copies of what was made', async () => {
	const app = await start()
	await app.update(text(a, b))
	await app.film('EP01-S02-002')
	const changed = b.replace('Turn 1', 'Jump 1')
	await app.update(text(a, changed))
	// `changed` holds S02, so `b` can't have it back. Indexes 0 and 1 are in use, and the next one
	// makes it S03.
	expect(await app.update(text(a, changed, b))).toEqual([])
	expect((await app.shown())[2]).toEqual(shotsOf('EP01-S03', 1))
	// The film is copied, not moved: S02-002 keeps its entry, and S03-002 points to the same file.
	expect(await app.storyboard.read()).toMatchObject({
		storyboardFrames: { 'EP01-S02-002:-1': 'EP01-S02-002.mp4', 'EP01-S03-002:-1': 'EP01-S02-002.mp4' },
		storyboardVariants: { 'EP01-S03-002:0': ['EP01-S02-002.png'] },
	})
	// A new scene never gets the id of a removed one.
	await app.update(text(a, changed, 'EXT. SEA\nWaves.'))
	expect((await app.shown())[2]).toEqual(['EP01-S04-001 Waves.'])
})

test('what was made for a scene that had been cut is there again, also when the scene comes back in other words', async () => {
	const app = await start()
	await app.update(text(a, b, c))
	await app.film('EP01-S02-001')
	await app.film('EP01-S02-002')
	await app.update(text(a, c))
	const changed = b.replace('Turn 1', 'Jump 1')
	expect(await app.update(text(a, c, changed))).toEqual([changed])
	expect((await app.shown())[2]).toEqual(['EP01-S02-001 Look 1.', 'EP01-S02-004 Jump 1.', 'EP01-S02-003 Go 1.'])
	// `other` is another version of the scene that was cut, but `changed` already has that scene's id. So `other` gets a new
	// id, and copies of the films of those shots that haven't changed.
	const other = b.replace('Turn 1', 'Stay 1')
	await app.update(text(a, c, changed, other))
	// S01 to S03 have been given, so this scene is S04. Its shots go on with the numbers of the
	// scene it stems from: 004 was Jump, so Stay gets 005.
	expect((await app.shown())[3]).toEqual(['EP01-S04-001 Look 1.', 'EP01-S04-005 Stay 1.', 'EP01-S04-003 Go 1.'])
	const { storyboardFrames } = await app.storyboard.read()
	expect(storyboardFrames['EP01-S04-001:-1']).toBe('EP01-S02-001.mp4')
	expect(storyboardFrames).not.toHaveProperty(['EP01-S04-005:-1'])
})

test('each part of a scene that was divided keeps what was made for its shots', async () => {
	const app = await start()
	// `whole` is `first` and `second` without the heading between them. Its shots are numbered 001
	// to 007, with Run, Fall and Lie as 005 to 007, and they keep these numbers in the separate
	// scene below.
	const [first, second] = [`${a}\nStop 0.`, 'INT. LOFT\nRun 0.\nFall 0.\nLie 0.']
	const whole = `${first}\nRun 0.\nFall 0.\nLie 0.`
	await app.update(text(whole, b))
	await app.film('EP01-S01-006')
	expect(await app.update(text(first, second, b))).toEqual([first, second])
	expect(await app.shown()).toEqual([
		[...shotsOf('EP01-S01', 0), 'EP01-S01-004 Stop 0.'],
		['EP01-S03-005 Run 0.', 'EP01-S03-006 Fall 0.', 'EP01-S03-007 Lie 0.'],
		shotsOf('EP01-S02', 1),
	])
	expect((await app.storyboard.read()).storyboardFrames['EP01-S03-006:-1']).toBe('EP01-S01-006.mp4')
	// When the scene is joined again, it also has the films that were made meanwhile.
	await app.film('EP01-S03-005')
	await app.film('EP01-S03-006')
	expect(await app.update(text(whole, b))).toEqual([])
	expect((await app.shown())[0]).toContain('EP01-S01-005 Run 0.')
	const { storyboardFrames, storyboardVariants } = await app.storyboard.read()
	expect(storyboardFrames['EP01-S01-005:-1']).toBe('EP01-S03-005.mp4')
	// S01-006 already had a film, so the one made for S03-006 is added as a variant. S01-005 had
	// none and gets the film of S03-005 as its frame.
	expect(storyboardVariants['EP01-S01-006:-1']).toEqual(['EP01-S01-006.mp4', 'EP01-S03-006.mp4'])
	expect(storyboardVariants['EP01-S01-006:0']).toEqual(['EP01-S01-006.png', 'EP01-S03-006.png'])
})

test('scenes that were joined keep what was made for the shots of each', async () => {
	const app = await start()
	const second = 'INT. LOFT\nRun 0.\nFall 0.'
	await app.update(text(a, second, b))
	await app.film('EP01-S01-002')
	await app.film('EP01-S02-002')
	const joined = `${a}\nRun 0.\nFall 0.`
	expect(await app.update(text(joined, b))).toEqual([joined])
	// Numbers of the joined scene go on after the highest of the first one: Run 001 becomes 004
	// and Fall 002 becomes 005. The film of S02-002 is therefore found under S01-005.
	expect((await app.shown())[0]).toEqual([...shotsOf('EP01-S01', 0), 'EP01-S01-004 Run 0.', 'EP01-S01-005 Fall 0.'])
	const { storyboardFrames } = await app.storyboard.read()
	expect(['002', '004', '005'].map((shot) => storyboardFrames[`EP01-S01-${shot}:-1`])).toEqual([
		...['EP01-S01-002.mp4', undefined, 'EP01-S02-002.mp4'],
	])
	// When the scenes are separate again, each has its own shots.
	expect(await app.update(text(a, second, b))).toEqual([])
	expect((await app.shown())[1]).toEqual(['EP01-S02-001 Run 0.', 'EP01-S02-002 Fall 0.'])
})

test('a story that an earlier release has cut at its pages is one scene with all that was made for them', async () => {
	const pages = ['第1页\n陈默点灯。', '第2页\n船来了。', '第3页\n林晚推开门。', '第4页\n雨停了。', '第5页\n天亮了。']
	const result = { title: 'Screenplay', scenes: pages.map((page, index) => ({ index, ...readText(page) })) }
	const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: text(...pages), result }
	writeFileSync(singleScriptsFile, JSON.stringify([script]))
	const app = await start()
	await app.film('EP01-S03-001')
	const changed = text(...pages.with(3, '第4页\n雪停了。').with(4, '第5页\n门开着。').with(0, '第1页\n灯灭了。'))
	// Takes only lines that end in a full stop as shots, so the page lines in the middle of the
	// text make none.
	const read = (scene: string) => ({ ...readText(scene), shots: (scene.match(/.+。/g) ?? []).map(shot) })
	expect(await app.update(changed, { append: 'others' }, read)).toEqual([changed])
	// An id such as "EP01-S01-001" has 12 characters. Cutting 13 also removes the space and leaves
	// the description.
	expect((await app.shown()).map((shots) => shots.map((one) => one.slice(13)))).toEqual([
		['灯灭了。', '船来了。', '林晚推开门。', '雪停了。', '门开着。'],
	])
	expect(Object.values((await app.storyboard.read()).storyboardFrames)).toHaveLength(2)
})

test('of a scene that was changed the model keeps shots by their numbers, with what people write meanwhile', async () => {
	const app = await start()
	await app.update(text(a, b))
	const changed = b.replace('Turn 1', 'Jump 1')
	await app.update(text(a, changed), {}, (scene) => {
		// The description differs from the stored one on purpose. The result shows "Go 1." and
		// "Look 1.", so for a known number the stored shot counts, not the words that the model
		// returns.
		const known = [1, 2, 3].map((number) => ({ ...shot('as it was'), number }))
		return { ...readText(scene), shots: [known[2]!, shot('new'), known[0]!], known: [1, 2, 3] }
	})
	expect((await app.shown())[1]).toEqual(['EP01-S02-003 Go 1.', 'EP01-S02-004 new', 'EP01-S02-001 Look 1.'])
})

test('an update changes only the text that it was made of, also in scripts of earlier releases', async () => {
	const toScene = (text: string, index: number): ParsedScene => ({ index, ...readText(text) })
	const record = (id: string, ...texts: string[]) => {
		const times = { createdAt: 1, updatedAt: 1 }
		return { id, ...times, rawText: text(...texts), result: { title: 'Screenplay', scenes: texts.map(toScene) } }
	}
	// The newest script comes first. The older one holds just `a` and `b`, which shows where the
	// first text of `both` ends and the second begins.
	writeFileSync(singleScriptsFile, JSON.stringify([record('both', a, b, c, d), record('first', a, b)]))
	const app = await start()
	const changed = d.replace('Turn 3', 'Jump 3')
	// A copy, so that the comparison below is with the scenes as they were, even if the update
	// changes the same objects.
	const { result } = structuredClone(await app.newest())
	expect(await app.update(text(c, changed))).toEqual([changed])
	const now = await app.newest()
	expect(now.result.scenes.slice(0, 2)).toEqual(result.scenes.slice(0, 2))
	expect(now).toMatchObject({ id: 'both', rawText: text(a, b, c, changed) })
	expect((await app.shown())[3]).toEqual(['EP01-S04-001 Look 3.', 'EP01-S04-004 Jump 3.', 'EP01-S04-003 Go 3.'])

	await app.update(e, { append: true })
	// Replaces only the text of `a` and `b`. `f` gets S06 because `e` already took S05, and the
	// scenes of the other texts stay behind it.
	expect(await app.update(text(f, a, b))).toEqual([f])
	expect((await app.shown()).map(([first]) => first?.slice(0, 12))).toEqual([
		...['EP01-S06-001', 'EP01-S01-001', 'EP01-S02-001', 'EP01-S03-001', 'EP01-S04-001', 'EP02-S05-001'],
	])
})

test('an episode that is put before others changes no id', async () => {
	const app = await start()
	await app.update(text('第一集 灯塔', a, '第二集', b))
	const before = await app.shown()
	await app.update(text('第一集 开始', c, '第二集 灯塔', a, '第三集', b))
	// The scenes now belong to the second and third episode, as `epIndex` shows, but their ids
	// still name the episodes they were first in.
	expect((await app.shown()).slice(1)).toEqual(before)
	const { scenes, episodes } = (await app.newest()).result
	expect(scenes.map(({ epIndex }) => epIndex)).toEqual([0, 1, 2])
	expect(episodes?.map(({ title }) => title)).toEqual(['第一集 开始', '第二集 灯塔', '第三集'])

	// Seasons that were appended separately keep their ids when they come back as one text.
	await app.update(text(d, e))
	await app.update(f, { append: true })
	const seasons = await app.shown()
	expect(await app.update(text(d, e, f))).toEqual([])
	expect(await app.shown()).toEqual(seasons)
	await app.update(text(d, e, f.replace('Turn', 'Jump')))
	expect((await app.newest()).result.scenes.map(({ epIndex }) => epIndex)).toEqual([undefined, undefined, 1])
})

/**
 * Replaces each 0 by the indexes of episode and scene, so that no two scenes are alike: the second
 * scene of the third episode is "INT. ROOM 22 - DAY".
 */
const episodes = ['一', '二', '三', '四', '五'].map((number, episode) => {
	const [first = '', second = '', last = ''] = [1, 2, 3].map((scene) => a.replaceAll('0', `${episode}${scene}`))
	return { title: `第${number}集`, scenes: [first, second, last] as const }
})
const series = episodes.map(({ title, scenes }) => text(title, ...scenes))
const third = episodes[2]!
/**
 * This scene has place 2 * 3 + 1 = 7 in `all`, hence `all.with(7, corrected)` in the table below.
 */
const corrected = third.scenes[1].replace('Turn', 'Jump')
const sea = 'EXT. SEA - NIGHT\nWaves.'
const all = episodes.flatMap(({ scenes }) => scenes)

// Runs the same cases on a series stored as one text and as five, where each text repeats the
// title of the series.
describe.each([
	['at once', [text(...series)]],
	['episode by episode', series.map((episode) => text('THE LIGHTHOUSE', episode))],
])('of a series that came %s', (_, texts) => {
	test.each<[what: string, brought: string, asked: string[], scenes: string[]]>([
		['an episode', text(series[2]!.replace(third.scenes[1], corrected)), [corrected], all.with(7, corrected)],
		['one without its title', text(third.scenes[0], corrected, third.scenes[2]), [corrected], all.with(7, corrected)],
		['a scene', corrected, [corrected], all.with(7, corrected)],
		['a scene without its heading', corrected.slice(corrected.indexOf('\n')), [corrected], all.with(7, corrected)],
		[
			'two episodes',
			text(series[2]!.replace(third.scenes[1], corrected), series[0]!),
			[corrected],
			all.with(7, corrected),
		],
		['an episode and the next new one', text(series[4]!, '第六集', sea), [sea], [...all, sea]],
		['a new episode that begins as another one', text('第六集', all[0]!, sea), [sea], [...all, all[0]!, sea]],
		['all episodes but one', text(...series.toSpliced(2, 1)), [], all.toSpliced(6, 3)],
	])('%s can come alone', async (_, brought, asked, scenes) => {
		const app = await start()
		for (const part of texts) await app.update(part, { append: 'others' })
		expect(await app.update(brought, { append: 'others' })).toEqual(asked)
		const { result } = await app.newest()
		// The title may have become part of a scene's text. It is removed so that both ways of
		// bringing the series can share one expectation.
		expect(result.scenes.map((scene) => scene.text?.replace('THE LIGHTHOUSE\n', ''))).toEqual(scenes)
		// No episode may be left without scenes, nor scenes without an entry for their episode.
		expect(result.episodes).toHaveLength(new Set(result.scenes.map(({ epIndex }) => epIndex)).size)
	})

	test('all but one leave what came after them', async () => {
		const app = await start()
		for (const part of [...texts, text('第六集', sea)]) await app.update(part, { append: 'others' })
		await app.update(text(...series.toSpliced(2, 1)), { append: 'others' })
		// Of 15 scenes, the three of the missing episode go, and the one of the sixth stays: 13.
		expect((await app.newest()).result.scenes).toHaveLength(all.length - 3 + 1)
	})
})

test('a chapter that comes alone leaves the others, and is all that is read again', async () => {
	const app = await start()
	const chapters = ['第一章 门\n林晚推开门。', '第二章 灯塔\n风灌了进来。\n灯亮了。\n雨停了。', '第三章 船\n船来了。']
	await app.update(text(...chapters))
	const changed = chapters[1]!.replace('灯亮', '灯灭')
	expect(await app.update(changed)).toEqual([changed])
	expect((await app.newest()).rawText).toBe(text(...chapters.with(1, changed)))
	// The text is the same as before, so without `readAll` nothing would be asked.
	expect(await app.update(changed, { readAll: true })).toEqual([changed])
})

test('a plugin gets a new script of all that it reads, with what was made for the one before', async () => {
	const app = await start()
	await app.update(text(a, b))
	await app.film('EP01-S02-001')
	const before = await app.shown()
	expect(await app.update(text(b, a), { anew: true, readAll: true })).toHaveLength(2)
	expect(await app.scripts()).toHaveLength(2)
	expect(await app.shown()).toEqual(before.toReversed())
	await app.undoDraft()
	expect(await app.shown()).toEqual(before)
})

test('a scene that no model could read keeps what it had, and is read the next time', async () => {
	const app = await start()
	const draft = toDraft(text(a, b))
	const { keepDraft } = await import('./keepDraft')
	// `b` is missing from `read`, as if the model had failed on it. The draft is kept all the
	// same, and the next update asks for `b` alone.
	await keepDraft(app.storyboard, { draft, read: [readText(a)], newId: 'n' })
	expect(await app.update(text(a, b))).toEqual([b])
	const changed = a.replace('Turn 0', 'Jump 0')
	await keepDraft(app.storyboard, { draft: toDraft(text(changed, b)), read: [], newId: 'n' })
	// The scene keeps the text that its shots were made of, and the mark makes the next plan ask
	// for it again. A successful reading removes the mark.
	expect((await app.newest()).result.scenes[0]).toMatchObject({ text: a, isOutdated: true })
	expect(await app.update(text(changed, b))).toEqual([changed])
	expect((await app.newest()).result.scenes[0]).not.toHaveProperty('isOutdated')
})

test('read all again, scenes in which something was made keep their shots', async () => {
	const app = await start()
	await app.update(text(a, b))
	await app.film('EP01-S01-001')
	const other = (scene: string) => ({ ...readText(scene), shots: [shot('in other words')] })
	expect(await app.update(text(a, b), { readAll: true }, other)).toHaveLength(2)
	// Both scenes were read, but S01 has a film, so its shots stay. S02 has nothing to lose and
	// takes the new shot, numbered 004 because 001 to 003 were used.
	expect(await app.shown()).toEqual([shotsOf('EP01-S01', 0), ['EP01-S02-004 in other words']])
})

test('a draft that the full disk refuses changes shots and script together, and can be taken back', async () => {
	vi.spyOn(console, 'error').mockImplementation(() => {})
	const app = await start()
	await app.update(text(a, b))
	const before = await app.shown()
	// A plain file in the place of the directory makes every write below it fail, much like a full
	// disk.
	rmSync(storyboardsDir, { recursive: true })
	writeFileSync(storyboardsDir, '')
	await expect(app.update(text(a, b.replace('Turn 1.\n', '')))).rejects.toThrow()
	// The update was rejected, yet script and shots both show the new state. If only one did,
	// shots would belong to scenes of another text.
	expect((await app.newest()).rawText).not.toContain('Turn 1')
	expect((await app.shown())[1]).toHaveLength(2)
	await expect(app.undoDraft()).rejects.toThrow()
	expect(await app.shown()).toEqual(before)
})
