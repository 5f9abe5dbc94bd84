/*
 * Checks how the one storyboard that all projects shared in earlier releases becomes a storyboard
 * for each project that shows it. Before each test the old files are written to an emptied data
 * folder, and `start` then loads the app's modules afresh, so what a test sees after a second
 * `start` comes from the disk. The tests cover the copying itself, a copy that is interrupted or
 * can't read its source, a lost list of projects, and the deletion of a project.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import type { ScriptRecord } from '#shared'
import {
	canvasBoardFileOf,
	canvasProjectsFile,
	singleScriptsFile,
	singleStoryboardFile,
	storyboardFileOf,
	storyboardsDir,
	userDataDir,
} from '../../core/paths'

/** Starts the app again, so that it has nothing in memory. */
async function start() {
	// Modules such as `store` keep their storyboards in memory. The imports have to come after
	// this reset and can't stand at the top of the file, or they would return the old instances.
	// Imported together, they share one new `jobStore`, so jobs that a test creates are seen by
	// `shotJobs`.
	vi.resetModules()
	const { findStoryboard } = await import('./store')
	const { shotJobs } = await import('./shotJobs')
	const { jobStore } = await import('../jobs/jobStore')
	const projects = await import('../canvas/projects')
	/** What the user sees of a project's storyboard. */
	const shown = async (id: string) => {
		const storyboard = await findStoryboard(id)
		const [newest] = await storyboard.scripts.list()
		const { shots, storyboardFrames } = await storyboard.read()
		// For a project without a storyboard, `script` and `film` are undefined. `toEqual` ignores
		// undefined properties, so `{ shots: {} }` matches.
		return { script: newest?.id, shots, film: storyboardFrames['EP01-S01-001:-1'] }
	}
	const filmsOf = async (projectId: string) =>
		(await shotJobs.listShotFilms.handle([{ projectId }], { senderId: 1 })).map(({ jobId }) => jobId)
	return { findStoryboard, jobStore, projects, shown, filmsOf }
}

const write = (path: string, value: unknown) => writeFileSync(path, JSON.stringify(value))
const script = (id: string): Partial<ScriptRecord> => ({
	...{ id, createdAt: 1, updatedAt: 1, rawText: id },
	result: { title: id, scenes: [] },
})
const edits = (desc: string) => ({ shots: { S01: [{ desc, number: 1 }] }, scenePromptTags: {}, sceneFieldRoutes: {} })

/**
 * Writes the files of a release in which all projects shared one storyboard. The second project's has replaced the
 * first's.
 */
beforeEach(() => {
	rmSync(userDataDir, { recursive: true, force: true })
	mkdirSync(userDataDir, { recursive: true })
	const project = (id: string) => ({
		id,
		name: id,
		createdAt: 1,
		canvases: [{ id: `on-${id}`, name: '', createdAt: 1 }],
	})
	const projects = ['first', 'second', 'pictures'].map(project)
	write(canvasProjectsFile, { projects, activeProjectId: 'pictures', activeCanvasId: 'on-pictures', updatedAt: 1 })
	const node = (scriptId?: string) => ({ id: 'n', type: scriptId ? 'script' : 'image', data: { scriptId } })
	// 'first' shows the script 'old' and 'second' shows 'new'. 'pictures' has no script id, so its
	// node is an image and the project has no part in the shared storyboard.
	for (const [id, scriptId] of [['first', 'old'], ['second', 'new'], ['pictures']] as const)
		write(canvasBoardFileOf(`on-${id}`), { nodes: [node(scriptId)], edges: [], layers: [] })
	write(singleScriptsFile, [script('new'), script('old')])
	// The edits of 'new' are the current ones, while those of 'old' wait in `earlierEdits`, from
	// where the copy for 'first' must get them. `later` stands for a field that the app doesn't
	// know and must keep.
	write(singleStoryboardFile, {
		...{ id: 'default', scriptId: 'new', shotNumbers: { S01: 1 }, ...edits('new'), later: 1 },
		...{ earlierEdits: { old: edits('old') }, storyboardFrames: { 'EP01-S01-001:-1': 'film.mp4' } },
	})
})

test('each project that shows the storyboard of earlier releases has its own from then on, also its jobs', async () => {
	const app = await start()
	const film = { type: 'video_gen', status: 'active', progress: 0, attempts: 0, createdAt: 1 } as const
	// The id 'default' marks a job from the time of the shared storyboard. Both copies list it,
	// but 'own' belongs to 'second' alone, and 'pictures' gets neither.
	await app.jobStore.create({ ...film, id: 'common', input: { shotId: 'EP01-S01-001', projectId: 'default' } })
	await app.jobStore.create({ ...film, id: 'own', input: { shotId: 'EP01-S01-001', projectId: 'second' } })
	const [first, second] = [
		{ script: 'old', shots: edits('old').shots, film: 'film.mp4' },
		{ script: 'new', shots: edits('new').shots, film: 'film.mp4' },
	]
	expect(await app.shown('first')).toEqual(first)
	expect(await app.shown('second')).toEqual(second)
	expect(await app.shown('pictures')).toEqual({ shots: {} })
	expect([await app.filmsOf('first'), await app.filmsOf('second')]).toEqual([['common'], ['common', 'own']])
	expect(await app.filmsOf('pictures')).toEqual([])

	// After a change to one copy and a new start, the other copy must be as before, and the old
	// files must not be copied over the change again.
	const changed = { 'EP01-S01-001:-1': 'another.mp4' }
	await (await app.findStoryboard('second')).update(() => ({ storyboardFrames: changed }))
	const later = await start()
	expect(await later.shown('first')).toEqual(first)
	expect(await later.shown('second')).toEqual({ ...second, film: 'another.mp4' })
	expect(JSON.parse(readFileSync(storyboardFileOf('second'), 'utf8'))).toMatchObject({ later: 1 })
})

test('an app that is killed while it copies begins anew, and what can’t be read is left for the next time', async () => {
	const stored = readFileSync(singleStoryboardFile)
	mkdirSync(`${storyboardsDir}.unfinished`)
	// If this leftover of a killed run were used, 'second' would have no film. The copy has to be
	// made from the shared file again.
	write(`${storyboardsDir}.unfinished/second.json`, {})
	rmSync(singleStoryboardFile)
	// A folder can't be read as a file.
	mkdirSync(singleStoryboardFile)
	const app = await start()
	await expect(app.shown('second')).rejects.toThrow('cannot be read')
	// The final folder must not exist after a failed copy. The next call, in the same run of the
	// app, then tries again and finds the film.
	expect(existsSync(storyboardsDir)).toBe(false)

	rmSync(singleStoryboardFile, { recursive: true })
	writeFileSync(singleStoryboardFile, stored)
	expect((await app.shown('second')).film).toBe('film.mp4')
	expect(readFileSync(singleStoryboardFile)).toEqual(stored)
})

test('when the list of projects is lost, each canvas still shows its own film', async () => {
	// Taking over isn't limited to the project asked for, so this one call also gives 'second' its
	// own storyboard before the list is destroyed. The ids 'first' and 'second' can then be found
	// again, while the canvas without a storyboard goes to 'default-project'.
	await (await start()).shown('first')
	writeFileSync(canvasProjectsFile, '{')
	const { projects, shown } = await start()
	const found = (await projects.getCanvasManifest()).projects
	expect(found.map(({ id, canvases }) => [id, canvases.map((canvas) => canvas.id).join()]).toSorted()).toEqual([
		['default-project', 'on-pictures'],
		['first', 'on-first'],
		['second', 'on-second'],
	])
	expect((await shown('first')).script).toBe('old')
})

test('a deleted project takes its storyboard along, and nothing of it ends in another one', async () => {
	const { findStoryboard, projects, shown } = await start()
	const storyboard = await findStoryboard('second')
	// Opens 'first' instead of 'pictures'. That is why 'default' leads to the script 'old' at the
	// end of the test.
	await projects.setActiveCanvas('first')
	await projects.deleteProject('second')
	// The storyboard is removed by an asynchronous listener, so the test polls. The shared file
	// goes as well, because the storyboard of 'second' is a copy of it.
	await expect.poll(() => [storyboardFileOf('second'), singleStoryboardFile].some(existsSync)).toBe(false)
	// `storyboard` was found before the deletion, like one held by a job that is still running. A
	// late change through it must not create the file again.
	await storyboard.update(() => ({ storyboardFrames: {} }))
	expect(existsSync(storyboardFileOf('second'))).toBe(false)
	await expect(findStoryboard('second')).rejects.toThrow('deleted')
	expect((await shown('default')).script).toBe('old')
})
