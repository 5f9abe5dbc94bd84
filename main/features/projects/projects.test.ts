/*
 * Tests how shots, edits and pictures survive new drafts, restarts and calls at once, with the
 * router and `keepDraft` working on files on disk. Each test calls `start` for a fresh set of
 * modules, brings drafts with `parse`, changes the project through `call`, and compares lists such
 * as `EP01-S01-003 c`, an id with its description. The files are the only state that outlives a
 * `start`, and they are deleted before each test.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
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
import { singleScriptsFile, singleStoryboardFile, storyboardFileOf, storyboardsDir } from '../../core/paths'
import type { InvokeProcedure } from '../../ipc/procedures'

const shot = (desc: string): ParsedShot => ({ ...blankShot(), desc })
/**
 * The whole text also serves as the heading, so a changed second line, as in `Roof\nSnow.`,
 * changes both.
 */
const scene = (text: string, ...shots: string[]) => ({ text, shots: shots.map(shot) })
type TestScene = ReturnType<typeof scene>
/** The scene as a model has read it. */
const read = ({ text, shots }: TestScene) => ({
	...{ heading: text, summary: '', characters: [], location: '', timeOfDay: 'DAY' as const },
	...{ beats: [], shots, text, isUntitled: false },
})
const toScene = (scene: TestScene, index: number): ParsedScene => ({ index, ...read(scene) })
/**
 * A draft holds no shots. They come separately through `read`, in the same order as the scenes, as
 * if a model had answered.
 */
const toDraft = (scenes: TestScene[]) => ({
	rawText: scenes.map(({ text }) => text).join('\n'),
	scenes: scenes.map(({ text }) => ({ heading: text, lead: '', body: '', text })),
})

const projectFile = storyboardFileOf('default-project')

/** Starts the app again, so that it has nothing in memory. */
async function start() {
	// Must come before the imports below. Otherwise they would return the modules that are already
	// loaded, with their state.
	vi.resetModules()
	const { projectRouter } = await import('./projectRouter')
	const { keepDraft } = await import('./keepDraft')
	const { findStoryboard } = await import('./store')
	const storyboard = await findStoryboard()
	// biome-ignore lint/suspicious/noExplicitAny: pages may send anything
	const call = async ({ schema, handle }: InvokeProcedure<any, any>, input: object = {}): Promise<any> =>
		await handle([schema?.parse({ projectId: 'any', ...input })], { senderId: 1 })
	// Needs one answer in `read` for each scene of the draft. Whether the shots in it are used
	// depends on what was made for the scene before.
	const parse = (scenes: TestScene[], options: { append?: boolean; readAll?: boolean; anew?: boolean } = {}) =>
		keepDraft(storyboard, { draft: toDraft(scenes), read: scenes.map(read), newId: newUuid(), ...options })
	/** The shots of each scene, each with its id. */
	const shown = async () => {
		// `sceneShots` lays these edits over the shots in the script, so the list is what a page
		// would show. At least one script must exist.
		const stored = await call(projectRouter.getShots)
		const [newest] = await storyboard.scripts.list()
		return newest!.result.scenes.map((scene) =>
			sceneShots(scene, stored).map(
				(one, index) => `${shotId(one, idEpisodeOf(scene), sceneId(scene.index), index)} ${one.desc}`,
			),
		)
	}
	const shotsOf = async (index: number) => {
		const [newest] = await storyboard.scripts.list()
		return sceneShots(newest!.result.scenes[index]!, await call(projectRouter.getShots))
	}
	return { project: projectRouter, call, parse, shown, shotsOf, scripts: () => storyboard.scripts.list() }
}

beforeEach(() => {
	// Includes the two single files of earlier releases, which one test writes. `force` accepts
	// paths that don't exist.
	for (const path of [storyboardsDir, singleStoryboardFile, singleScriptsFile])
		rmSync(path, { recursive: true, force: true })
})

test('a shot keeps its id through every change, and no other one ever gets it', async () => {
	const app = await start()
	const { project, call, parse, shown, shotsOf } = app
	const setShots = (shots: ParsedShot[]) => call(project.setShots, { sceneId: 'S01', shots })
	await parse([scene('Kitchen', 'a', 'b', 'c'), scene('Roof', 'd')])
	const [a, b, c] = (await shotsOf(0)) as [ParsedShot, ParsedShot, ParsedShot]

	// `a`, `b` and `c` have the numbers 1, 2 and 3, which move with them. Then `new` gets 4 and is
	// deleted again, so `newer` gets 5 and not the free 2 or 4.
	await setShots([c, a, b])
	await setShots([c, shot('new'), a])
	await setShots([c, a])
	await setShots([c, a, shot('newer')])
	const edited = ['EP01-S01-003 c', 'EP01-S01-001 a', 'EP01-S01-005 newer']
	expect(await shown()).toEqual([edited, ['EP01-S02-001 d']])

	// Only the second scene has changed.
	await call(project.setStoryboardFrame, { key: 'EP01-S02-001:0', value: 'roof.png' })
	// The text of the kitchen is unchanged and its shots were edited, so `x` is ignored. The
	// cellar is a new scene and gets `S03`, because `S02` belongs to the roof and its picture.
	await parse([scene('Kitchen', 'x'), scene('Cellar', 'e')])
	expect(await shown()).toEqual([edited, ['EP01-S03-001 e']])

	await parse([scene('Garden', 'f')], { append: true })
	expect(await shown()).toEqual([edited, ['EP01-S03-001 e'], ['EP02-S04-001 f']])

	await parse([scene('Another film', 'g', 'h')])
	// `S01` is used again for another scene, but its numbers go on after 5, so no picture of the
	// kitchen can appear here.
	const other = [['EP01-S01-006 g', 'EP01-S01-007 h']]
	expect(await shown()).toEqual(other)
	const restarted = await start()
	expect(await restarted.shown()).toEqual(other)

	// The first text is back, and so is everything that was made for it, also for a scene with only a picture.
	await restarted.parse([scene('Kitchen', 'y'), scene('Roof', 'z')])
	// The kitchen keeps its edited shots instead of `y`. The roof was never edited, but the
	// picture in slot 0 of its shot is enough to keep `d` instead of `z`.
	expect(await restarted.shown()).toEqual([edited, ['EP01-S02-001 d']])

	// The user divides the scene in a new way.
	await restarted.call(restarted.project.setShots, { sceneId: 'S01', shots: [shot('i')] })
	// The numbers 6 and 7 went to the other film under the same scene id, so the next one is 8.
	expect((await restarted.shown())[0]).toEqual(['EP01-S01-008 i'])
})

test('an app that ended between a new script and the project lays no old edits over it', async () => {
	const first = await start()
	await first.parse([scene('Kitchen', 'a')])
	await first.call(first.project.setShots, { sceneId: 'S01', shots: [shot('edited')] })
	const before = readFileSync(projectFile)
	await first.parse([scene('Roof', 'b')])
	// Puts the project back to its state before the second script, while the script itself stays.
	// The project now holds an edit for `S01` that was meant for the kitchen.
	writeFileSync(projectFile, before)
	// `a` had number 1 and `edited` number 2, so `b` has 3. If the old edit were applied by scene
	// id alone, `edited` would show up here.
	expect(await (await start()).shown()).toEqual([['EP01-S01-003 b']])
})

test('what people type while another draft comes stays with its own scene', async () => {
	const { project, call, parse, shown, scripts } = await start()
	const { id: scriptId, updatedAt } = await parse([scene('Kitchen', 'a'), scene('Roof\nRain.', 'b', 'c')])
	// Gives the second draft a later time than `updatedAt`. With equal times, the calls below
	// wouldn't look as if they came from a page with the older draft.
	await new Promise((resolve) => setTimeout(resolve, 5))
	await parse([scene('Kitchen', 'x'), scene('Roof\nSnow.', 'b', 'd')])
	expect(await scripts()).toHaveLength(1)
	// What a page still knows that hasn't seen the second draft. It is sent with each edit to tell
	// which scenes and shots the edit means.
	const seen = { scriptId, scriptUpdatedAt: updatedAt }
	const typed = (number: number) => ({ ...shot(`typed ${number}`), number })
	await call(project.setShots, { ...seen, sceneId: 'S01', shots: [typed(1)] })
	// The page has added the third shot.
	await call(project.setShots, { ...seen, sceneId: 'S02', shots: [typed(1), typed(2), typed(3)] })
	// For the page, 2 was `c`, which the new draft has dropped, so `typed 2` goes too. The page's
	// own third shot can't keep 3, which `d` has now, and gets 4.
	const roof = ['EP01-S02-001 typed 1', 'EP01-S02-003 d', 'EP01-S02-004 typed 3']
	expect(await shown()).toEqual([['EP01-S01-001 typed 1'], roof])

	await parse([scene('Another film', 'e')])
	await call(project.setShots, { ...seen, sceneId: 'S01', shots: [typed(1), typed(2)] })
	// The edit was meant for the kitchen of the first script, so the scene that has `S01` now
	// stays as it is.
	expect(await shown()).toEqual([['EP01-S01-002 e']])
	await parse([scene('Kitchen', 'e'), scene('Roof\nSnow.', 'f')])
	// The late edit was kept with the kitchen and comes back with it, in place of the new answer
	// `e`.
	expect(await shown()).toEqual([['EP01-S01-001 typed 1', 'EP01-S01-002 typed 2'], roof])
})

test('files of earlier releases: shots are known by their place, and deleted ones with a picture count too', async () => {
	const result = { title: 'Screenplay', scenes: [toScene(scene('Kitchen', 'a', 'b'), 0)] }
	writeFileSync(singleScriptsFile, JSON.stringify([{ id: 's', createdAt: 1, updatedAt: 1, rawText: '', result }]))
	// The scene has two shots, but a film is stored for a fourth one, at slot -1. `later` stands
	// for a field that this app doesn't know.
	const stored = { id: 'other', shots: null, storyboardFrames: { 'EP01-S01-004:-1': 'film.mp4' }, later: 1 }
	writeFileSync(singleStoryboardFile, JSON.stringify(stored))
	const { project, call, shown, shotsOf } = await start()
	// `null` for the shots is read as an empty object, and the unknown field is kept.
	expect(await call(project.getActive)).toMatchObject({ id: 'default', shots: {}, later: 1 })
	await call(project.setShots, { sceneId: 'S01', shots: [shot('new'), ...(await shotsOf(0))] })
	// The old shots get 1 and 2 from their places before the new one is put in front. The film's
	// key shows that 4 was used, so the new shot gets 5.
	expect(await shown()).toEqual([['EP01-S01-005 new', 'EP01-S01-001 a', 'EP01-S01-002 b']])
	expect(JSON.parse(readFileSync(projectFile, 'utf8'))).toMatchObject({ later: 1 })
})

test('each part is changed alone, also by calls that come at once', async () => {
	const { project, call } = await start()
	expect(await call(project.get, { id: 'x' })).toBe(null)
	expect(await call(project.getActive)).toMatchObject({ id: 'default', shots: {}, parserSchema: null })
	// Reading alone creates no file.
	expect(existsSync(projectFile)).toBe(false)

	const key = 'EP01-S01-001:0'
	const variants = ['a', 'b', 'a'].map((value) => call(project.addStoryboardVariants, { key, values: [value] }))
	const routes = ['mood', 'sfx'].map((fieldKey) =>
		call(project.setSceneFieldRoutes, { sceneId: 'S01', fieldKey, values: [fieldKey] }),
	)
	// All five calls start before any has ended, and they change two parts, so a change based on
	// an outdated project would lose a variant or a route.
	await Promise.all([...variants, ...routes])
	const entries = ['1.png', '2.png'].map((value) => ({ key, value }))
	expect(await call(project.setStoryboardFrames, { entries })).toEqual({ [key]: '2.png' })
	// `a` was added twice, and both are removed.
	expect(await call(project.removeStoryboardVariant, { key, value: 'a' })).toEqual({ [key]: ['b'] })
	// A key without variants gets an empty list instead of an error.
	expect(await call(project.removeStoryboardVariant, { key: 'k', value: 'a' })).toEqual({ [key]: ['b'], k: [] })
	await call(project.setAssets, { assets: { x: 1, y: 2 } })
	expect(await call(project.removeAsset, { entityId: 'x' })).toEqual({ y: 2 })
	expect(JSON.parse(readFileSync(projectFile, 'utf8'))).toMatchObject({
		...{ sceneFieldRoutes: { S01: { mood: ['mood'], sfx: ['sfx'] } }, storyboardVariants: { [key]: ['b'] } },
	})
	// `sceneId` is missing, so the schema throws before the handler runs.
	await expect(call(project.setShots, { shots: [] })).rejects.toThrow()
})
