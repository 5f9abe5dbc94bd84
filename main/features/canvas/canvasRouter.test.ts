import {
	existsSync,
	mkdirSync,
	mkdtempSync,
	readdirSync,
	readFileSync,
	renameSync,
	rmdirSync,
	utimesSync,
	writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { InvokeProcedure } from '../../ipc/procedures'

/**
 * `vi.mock` is moved above the imports, so the array that its factory uses is created by
 * `vi.hoisted` to exist in time.
 */
const sent = vi.hoisted(() => [] as unknown[][])
vi.mock('../../ipc/push', () => ({
	broadcast: (...event: unknown[]) => void sent.push(event),
	// The event is recorded only after the change has resolved. A rejected change passes its error
	// on and leaves no event.
	notifyCanvasManifestChanged: async (change: Promise<unknown>) => {
		const manifest = await change
		sent.push(['canvas:activeChanged'])
		return manifest
	},
}))

/**
 * Read once, before `beforeEach` points the same variable to a folder inside this one.
 */
const root = process.env.VELLORA_USER_DATA!
let folder: string
const pathOf = (name: string) => join(folder, name)
const put = (name: string, value: unknown) => writeFileSync(pathOf(name), JSON.stringify(value))
const stored = (name: string) => JSON.parse(readFileSync(pathOf(name), 'utf8'))
const keptAside = (name: string) => readdirSync(folder).filter((entry) => entry.startsWith(`${name}.corrupt-`))

/** Makes each write of the file fail until the returned function is called. */
function refuseWrites(name: string): () => void {
	// A folder at the file's own path makes writes fail, while the old content waits under another
	// name. The file must exist already, or this rename throws.
	renameSync(pathOf(name), pathOf('aside'))
	mkdirSync(pathOf(name))
	return () => {
		// The folder has to go first, because the old file returns to the same path. `rmdirSync`
		// removes only an empty folder, so anything written into it would make this throw.
		rmdirSync(pathOf(name))
		renameSync(pathOf('aside'), pathOf(name))
	}
}

const node = (id: string) => ({ id, type: 'note', label: id, x: 0, y: 0, width: 9, height: 9, layerId: '', data: {} })
const boardOf = (...ids: string[]) => ({ nodes: ids.map(node), edges: [], layers: [] })

/** Starts the app again with the files in the folder. */
async function start() {
	// Drops module state such as the loaded manifest, so that the import below reads the current
	// folder as a newly started app would.
	vi.resetModules()
	const { canvasRouter } = await import('./canvasRouter')
	type Router = typeof canvasRouter
	// biome-ignore lint/suspicious/noExplicitAny: pages may send anything
	return async (pick: (router: Router) => InvokeProcedure<any, any>, input?: unknown): Promise<any> => {
		const { schema, handle } = pick(canvasRouter)
		// A schema error is thrown inside this async function, so tests see it as a rejected
		// promise, just like an error of the handler. Procedures without a schema get the input as
		// it is.
		return await handle([schema ? schema.parse(input) : input], { senderId: 1 })
	}
}

/** The copies of damaged files that the user is told about. */
async function toldOf(): Promise<string[]> {
	// Imported here and not at the top, because after `resetModules` a static import would be
	// another instance than the one the router reports to.
	const { damagedFiles } = await import('../../core/damagedFiles')
	const told: string[] = []
	// Copies noted earlier are handed over during `subscribe` itself, so the list is filled
	// although the subscription ends at once.
	damagedFiles.subscribe((copy) => told.push(copy)).unsubscribe()
	return told
}

beforeEach(() => {
	folder = mkdtempSync(join(root, 'run-'))
	process.env.VELLORA_USER_DATA = folder
	// Emptied in place, because the mocked push module holds this very array.
	sent.length = 0
	vi.spyOn(console, 'error').mockImplementation(() => {})
})

describe('boards', () => {
	test('a saved board comes back as it was sent, and every window hears of it', async () => {
		const call = await start()
		// The extra key `tag` stands before `id` to show that unknown keys and the order of keys
		// survive. The undefined `parentId` passes as optional and vanishes in the JSON.
		const sentNode = { tag: 'mine', ...node('a'), parentId: undefined }
		const board = {
			nodes: [sentNode],
			edges: [{ width: 3, id: 'e', sourceId: 'a', targetId: 'a' }],
			layers: [{ id: 'l', name: '', color: '', visible: true, locked: false, mood: 'calm' }],
			viewport: { x: 1, y: 2, zoom: 0.01 },
		}
		// `stray` is no field of the schema, so it is stripped from the board. If it were stored,
		// the comparison after loading would fail.
		await call((canvas) => canvas.save, { canvasId: 'c', clear: true, stray: 1, ...board })
		const text = readFileSync(pathOf('canvas-c.json'), 'utf8')
		expect(text).toMatch(/^\{"nodes":\[\{"tag":"mine","id":"a","type":"note",/)
		expect(await call((canvas) => canvas.load, { canvasId: 'c' })).toEqual({ ...board, updatedAt: expect.any(Number) })
		expect(sent).toEqual([['canvas:changed', { canvasId: 'c', clear: true }]])
	})

	test('nodes show the names that vendors have for their models by now; the file waits for the next save', async () => {
		// Each entry is one case: a key with an outdated model, the older pair of provider and
		// model, a key whose model is no image model, a provider with its own host, and a model
		// without a provider.
		const made = [
			{ prompt: 'a', genModelKey: 'openai::gpt-image-1' },
			{ prompt: 'b', providerId: 'openai', model: 'dall-e-3' },
			{ prompt: 'c', genModelKey: 'openai::tts-1' },
			{ prompt: 'd', genModelKey: 'relay::gpt-image-1' },
			{ prompt: 'e', model: 'gpt-image-1' },
		]
		const board = { ...boardOf(), nodes: made.map((data) => ({ ...node('a'), data })) }
		put('canvas-c.json', board)
		put('providers.json', [
			{ id: 'openai', type: 'openai' },
			{ id: 'relay', type: 'openai', apiHost: 'https://relay' },
		])
		const call = await start()
		const { nodes } = await call((canvas) => canvas.load, { canvasId: 'c' })
		const genModelKey = 'openai::gpt-image-2.6-flare'
		// The first two end with the same current key, the third loses its key, and the last two
		// come back unchanged.
		expect(nodes.map(({ data }: (typeof board.nodes)[number]) => data)).toEqual([
			{ prompt: 'a', genModelKey },
			{ prompt: 'b', genModelKey },
			{ prompt: 'c' },
			...made.slice(3),
		])
		// Loading changes only the returned board. The file still has the old names.
		expect(stored('canvas-c.json')).toEqual(board)
	})

	// Each row spoils one field of a valid save and names the path of the complaint. The expected
	// list has one entry, so a flaw that raised two issues would fail the test too.
	test.each([
		['a node without label', { nodes: [{ ...node('a'), label: undefined }] }, ['nodes', 0, 'label']],
		['a null parent', { nodes: [node('a'), { ...node('b'), parentId: null }] }, ['nodes', 1, 'parentId']],
		['an unending place', { nodes: [{ ...node('a'), x: Number.POSITIVE_INFINITY }] }, ['nodes', 0, 'x']],
		['an edge without end', { edges: [{ id: 'e', sourceId: 'a', targetId: '' }] }, ['edges', 0, 'targetId']],
		['no list of layers', { layers: undefined }, ['layers']],
		['a path for an id', { canvasId: '..' }, ['canvasId']],
	])('refuses %s', async (_what, flaw, path) => {
		const call = await start()
		const saving = call((canvas) => canvas.save, { canvasId: 'c', ...boardOf(), ...flaw })
		await expect(saving).rejects.toMatchObject({ issues: [{ path }] })
		// The schema refuses the input before the handler runs, so not even an empty file may
		// appear.
		expect(readdirSync(folder)).toEqual([])
	})

	test('saves reach the file in call order', async () => {
		const call = await start()
		const save = (id: string) => call((canvas) => canvas.save, { canvasId: 'c', ...boardOf(id) })
		// All 20 saves start without waiting for one another, so `n19` wins only if they are
		// written in the order of the calls.
		await Promise.all(Array.from({ length: 20 }, (_, index) => save(`n${index}`)))
		expect(stored('canvas-c.json').nodes[0].id).toBe('n19')
		// No temporary file may be left beside the board.
		expect(readdirSync(folder)).toEqual(['canvas-c.json'])
	})

	test('a page never undoes what another one saved since it loaded the board', async () => {
		put('canvas-c.json', { ...boardOf('a'), updatedAt: 7 })
		const call = await start()
		const save = (savedBy: string | undefined, basedOn: number | undefined, id: string) =>
			call((canvas) => canvas.save, { canvasId: 'c', savedBy, basedOn, ...boardOf(id) })
		// All three are based on time 7. The first is accepted, the second is stale because `one`
		// has saved since, and the third passes because the only newer save is the page's own. So
		// the board ends as `d`, with two notices.
		const saves = [save('one', 7, 'b'), save('two', 7, 'c'), save('one', 7, 'd')]
		expect((await Promise.all(saves)).map(({ success }) => success)).toEqual([true, false, true])
		expect(sent).toHaveLength(2)
		const { nodes, updatedAt } = await call((canvas) => canvas.load, { canvasId: 'c' })
		expect(nodes[0].id).toBe('d')
		expect(await save('two', updatedAt, 'e')).toEqual({ success: true })
		// `two` has just saved on the same base, so now `one` is the stale page.
		expect(await save('one', updatedAt, 'f')).toEqual({ success: false })
		// Without `basedOn` there is nothing to compare, so the save goes through.
		expect(await save(undefined, undefined, 'g')).toEqual({ success: true })

		// The time goes back to 3, below that of the earlier saves. A save based on it must pass,
		// so the newest time seen before must not count against it.
		put('canvas-c.json', { ...boardOf('restored by hand'), updatedAt: 3 })
		await call((canvas) => canvas.load, { canvasId: 'c' })
		expect(await save('one', 3, 'h')).toEqual({ success: true })
	})

	test('people hear of the copy of a damaged board once, and it survives the next save', async () => {
		writeFileSync(pathOf('canvas-c.json'), '{"nodes":[')
		writeFileSync(pathOf('canvas-c.json.corrupt-2026-01-01'), 'other damage')
		// This copy has the same text as the damaged board, so it is the one reported and no
		// further copy is made. The copy with other text does not count.
		writeFileSync(pathOf('canvas-c.json.corrupt-2026-01-02'), '{"nodes":[')
		const call = await start()
		const keptAs = pathOf('canvas-c.json.corrupt-2026-01-02')
		// The first load reports the copy, the second reports nothing, and both return a board
		// without nodes.
		for (const told of [[keptAs], []]) {
			expect(await call((canvas) => canvas.load, { canvasId: 'c' })).toEqual({ updatedAt: 0 })
			expect(await toldOf()).toEqual(told)
		}
		await call((canvas) => canvas.save, { canvasId: 'c', ...boardOf() })
		const kept = keptAside('canvas-c.json').sort()
		expect(kept.map((name) => readFileSync(pathOf(name), 'utf8'))).toEqual(['other damage', '{"nodes":['])
	})

	// The last value of a row is the opposite of what `savesWhole` gives for the file. An edge
	// with `from` and `to`, for example, lacks `sourceId` and `targetId`, so the file is kept.
	test.each([
		['of a newer version', { version: 9, document: boardOf('a') }, true],
		['with more than a board', { ...boardOf('a'), comments: ['Nice'] }, true],
		['with nodes by name', { ...boardOf(), nodes: { a: node('a') } }, true],
		['with holes among its nodes', { ...boardOf(), nodes: [null, { ...node('a'), data: null }] }, true],
		['with edges that would be dropped', { ...boardOf('a'), edges: [{ id: 'e', from: 'a', to: 'a' }] }, true],
		['of this version', { ...boardOf('a'), activeLayerId: 'l', updatedAt: 1 }, false],
	])('a file %s is kept before a save replaces it: %j %s', async (_which, file, isKept) => {
		put('canvas-c.json', file)
		vi.spyOn(console, 'warn').mockImplementation(() => {})
		const call = await start()
		const { nodes } = await call((canvas) => canvas.load, { canvasId: 'c' })
		// When the loaded board has no list of nodes, the user is told at once. Otherwise the page
		// can show the nodes, and nothing is reported at this point.
		expect(await toldOf()).toEqual(Array.isArray(nodes) ? [] : [pathOf(keptAside('canvas-c.json')[0]!)])
		await call((canvas) => canvas.save, { canvasId: 'c', ...boardOf() })
		// The copy must hold the whole original, including the fields that the save has just
		// dropped from the board file.
		expect(keptAside('canvas-c.json').map(stored)).toEqual(isKept ? [file] : [])
	})

	test('a board that the disk does not take is what windows get, and is written once there is room', async () => {
		const call = await start()
		const save = (id: string, origin = {}) =>
			call((canvas) => canvas.save, { canvasId: 'c', savedBy: 'one', ...origin, ...boardOf(id) })
		// Creates the file that `refuseWrites` moves away.
		await save('old')
		const free = refuseWrites('canvas-c.json')
		sent.length = 0
		await expect(save('first')).rejects.toMatchObject({ code: 'INTERNAL' })
		await expect(save('second')).rejects.toMatchObject({ code: 'INTERNAL' })
		expect(sent).toEqual([])
		// Both saves were rejected, yet loading gives the newer one and not the `old` board on
		// disk.
		const { nodes, updatedAt } = await call((canvas) => canvas.load, { canvasId: 'c' })
		expect(nodes[0].id).toBe('second')
		// The base is compared with the board still waiting to be written, so a page that is
		// behind it is refused even now.
		expect(await save('stale', { savedBy: 'two', basedOn: updatedAt - 1 })).toEqual({ success: false })
		free()
		// No further save is made here: the waiting board is written by itself. One notice comes,
		// for `second`, and `first` is never announced.
		await vi.waitFor(() => expect(sent).toHaveLength(1), 5000)
		expect(sent).toEqual([['canvas:changed', { canvasId: 'c', clear: false, savedBy: 'one' }]])
		expect(stored('canvas-c.json')).toMatchObject({ nodes: [{ id: 'second' }], updatedAt })
	})

	test('what a page has changed since its last save is written when it is gone, beside what others saved', async () => {
		// The handlers are called directly, because the function from `start` passes no `gone`
		// signal.
		vi.resetModules()
		const { save, holdChanges } = (await import('./canvasRouter')).canvasRouter
		const page = new AbortController()
		const none = { set: [], removed: [] }
		const hold = (x: number) =>
			holdChanges.handle(
				[
					{
						canvasId: 'c',
						savedBy: 'one',
						nodes: { set: [{ ...node('a'), x }], removed: [] },
						edges: none,
						layers: none,
					},
				],
				{ senderId: 1, gone: page.signal },
			)
		const saveAs = (savedBy: string, ...ids: string[]) =>
			save.handle([{ canvasId: 'c', savedBy, ...boardOf(...ids) }], { senderId: 1 })
		const xs = () => stored('canvas-c.json').nodes.map(({ id, x }: { id: string; x: number }) => `${id}${x}`)
		// The save by the same page discards these held changes, so x = 1 never reaches the file.
		hold(1)
		await saveAs('one', 'a')
		hold(2)
		// A save by another page leaves what `one` holds in place. It writes x = 0 for both nodes.
		await saveAs('two', 'a', 'b')
		expect(xs()).toEqual(['a0', 'b0'])
		page.abort()
		// The held changes name only `a`, so it gets x = 2 while `b` from the other page stays.
		// The write starts with the abort and finishes later, hence the waiting.
		await vi.waitFor(() => expect(xs()).toEqual(['a2', 'b0']))
	})

	test('a board that cannot be read fails to load, and a later save moves it aside', async () => {
		mkdirSync(pathOf('canvas-c.json')) // A folder can't be read as a file, not even by root.
		const call = await start()
		// Damaged text loads as a board without nodes, but a file that can't be read at all must
		// make the load fail.
		await expect(call((canvas) => canvas.load, { canvasId: 'c' })).rejects.toThrow('cannot be read')
		await call((canvas) => canvas.save, { canvasId: 'c', ...boardOf('a') })
		expect(await toldOf()).toEqual(keptAside('canvas-c.json').map(pathOf))
		expect(stored('canvas-c.json').nodes).toHaveLength(1)
	})

	test('who brings nodes along hears which of them other canvases have', async () => {
		put('projects-and-canvases.json', {
			projects: [
				{ id: 'p', name: '', createdAt: 1, canvases: ['a', 'b'].map((id) => ({ id, name: id, createdAt: 1 })) },
			],
			...{ activeProjectId: 'p', activeCanvasId: 'a', updatedAt: 1 },
		})
		put('canvas-a.json', boardOf('here', 'both'))
		put('canvas-b.json', boardOf('there', 'both'))
		const call = await start()
		// Loads the manifest first, so that `a` is the active canvas and "elsewhere" means `b`.
		await call((canvas) => canvas.manifest.get)
		const nodeIds = ['here', 'both', 'there', 'new']
		// `here` is only on the active canvas and `new` is nowhere. `both` counts because `b` has
		// it as well.
		expect(await call((canvas) => canvas.findIdsElsewhere, { nodeIds })).toEqual(['both', 'there'])
	})

	test('a node is missing once no canvas has it; one that cannot be read may have it', async () => {
		const call = await start()
		const { hasPlace } = await import('./store')
		const { activeProjectId: projectId } = await call((canvas) => canvas.manifest.get)
		const { activeCanvasId: canvasId } = await call((canvas) => canvas.canvas.create, { projectId })
		// A save without `canvasId` goes to the active canvas, and creating a canvas makes it
		// active. So `there` lands on the first new canvas and `here` on the second.
		await call((canvas) => canvas.save, boardOf('there'))
		await call((canvas) => canvas.canvas.create, { projectId })
		await call((canvas) => canvas.save, boardOf('here'))
		const places = () => Promise.all(['here', 'there', 'gone'].map(hasPlace))
		expect(await places()).toEqual([true, true, false])
		await call((canvas) => canvas.canvas.delete, { projectId, canvasId })
		expect(await places()).toEqual([true, false, false])
		// The damaged board might hold any node, so even `gone` can't be called missing any more.
		writeFileSync(pathOf('canvas-damaged.json'), '{')
		expect(await places()).toEqual([true, true, true])
	})

	test('a batch of ops is checked against the active board', async () => {
		const call = await start()
		await call((canvas) => canvas.manifest.get)
		const plan = () => call((canvas) => canvas.planOps, { ops: [{ op: 'delete_node', id: 'a' }] })
		// Nothing has been saved yet, so the active board has no node `a`. The same batch passes
		// once a save has added it.
		expect(await plan()).toMatchObject({ ok: false, errors: [{ index: 0, code: 'unknown-node' }] })
		await call((canvas) => canvas.save, boardOf('a'))
		expect(await plan()).toMatchObject({ ok: true, ops: [{ op: 'delete_node', id: 'a' }] })
	})
})

describe('projects and canvases', () => {
	const project = (id: string, ...canvasIds: string[]) => ({
		id,
		name: id,
		createdAt: 1,
		canvases: canvasIds.map((canvasId) => ({ id: canvasId, name: canvasId, createdAt: 1 })),
	})
	// `p` and `a` are named as active whatever projects are given, so tests that use this include
	// both.
	const manifest = (...projects: ReturnType<typeof project>[]) =>
		put('projects-and-canvases.json', { projects, activeProjectId: 'p', activeCanvasId: 'a', updatedAt: 1 })

	test('the single board of early versions becomes the default canvas', async () => {
		put('canvas.json', boardOf('old'))
		const call = await start()
		// Taking over the old board is no change by the user, so `updatedAt` keeps its starting
		// value.
		expect(await call((canvas) => canvas.manifest.get)).toMatchObject({
			activeCanvasId: 'default-canvas',
			updatedAt: 0,
		})
		expect(stored('canvas-default-canvas.json').nodes[0].id).toBe('old')
	})

	test('when the manifest is lost, every board is listed again and none is replaced', async () => {
		put('canvas.json', boardOf('old'))
		put('canvas-default-canvas.json', boardOf('new'))
		put('canvas-latest.json', boardOf('latest'))
		// Makes the default canvas by far the older file, because the rebuilt list starts with the
		// board that changed last, which also becomes active.
		utimesSync(pathOf('canvas-default-canvas.json'), 1, 1)
		writeFileSync(pathOf('projects-and-canvases.json'), '{')
		const call = await start()
		const manifest = await call((canvas) => canvas.manifest.get)
		expect(manifest.projects).toMatchObject([{ canvases: [{ id: 'latest' }, { id: 'default-canvas' }] }])
		expect(manifest.activeCanvasId).toBe('latest')
		// The old single board is taken over only when no other board is on disk. Otherwise it
		// would replace `new` here.
		expect(stored('canvas-default-canvas.json').nodes[0].id).toBe('new')
		expect(keptAside('projects-and-canvases.json')).toHaveLength(1)
	})

	test('a damaged manifest is repaired: no empty project, and active ids that name something', async () => {
		// The first two entries have no list of canvases and are dropped. `q` has an empty list
		// and gets a new canvas. The active canvas `a` belongs to `p`, so the first canvas of the
		// active project `q` takes its place.
		put('projects-and-canvases.json', {
			projects: [null, { id: 'x' }, { ...project('q'), color: 'red' }, project('p', 'a')],
			activeProjectId: 'q',
			activeCanvasId: 'a',
		})
		const call = await start()
		const loaded = await call((canvas) => canvas.manifest.get)
		expect(loaded.projects).toMatchObject([{ id: 'q', color: 'red', canvases: [{ name: '' }] }, { id: 'p' }])
		expect(loaded).toMatchObject({ activeProjectId: 'q', activeCanvasId: loaded.projects[0].canvases[0].id })
	})

	test('a deleted canvas stays deleted when a window saves it once more', async () => {
		manifest(project('p', 'a', 'b'))
		const call = await start()
		const save = () => call((canvas) => canvas.save, { canvasId: 'a', ...boardOf('x') })
		await call((canvas) => canvas.manifest.get)
		await save()
		sent.length = 0
		// Not awaited, so that the save below comes while the delete is under way.
		const deleting = call((canvas) => canvas.canvas.delete, { projectId: 'p', canvasId: 'a' })
		expect(await Promise.all([deleting, save()])).toMatchObject([{ activeCanvasId: 'b' }, { success: true }])
		// A late save reports success, although it must not bring the file back.
		expect(await save()).toEqual({ success: true })
		expect(existsSync(pathOf('canvas-a.json'))).toBe(false)
		// The save just above came after the delete, so a notice from it would stand last instead.
		expect(sent.at(-1)).toEqual(['canvas:activeChanged'])
	})

	test('while the manifest cannot be written, canvases can be switched but not deleted', async () => {
		manifest(project('p', 'a', 'b'))
		put('canvas-a.json', boardOf('a'))
		const call = await start()
		await call((canvas) => canvas.manifest.get)
		const free = refuseWrites('projects-and-canvases.json')
		await expect(call((canvas) => canvas.canvas.delete, { projectId: 'p', canvasId: 'a' })).rejects.toThrow()
		// Switching succeeds in memory although the file can't be written. Both canvases are still
		// listed, so the failed delete has left no trace.
		expect(await call((canvas) => canvas.setActive, { projectId: 'p', canvasId: 'b' })).toMatchObject({
			activeCanvasId: 'b',
			projects: [{ canvases: [{ id: 'a' }, { id: 'b' }] }],
		})
		// The board of `a` must still accept saves, which it would not if the canvas counted as
		// deleted.
		await call((canvas) => canvas.save, { canvasId: 'a', ...boardOf('drawn later') })
		expect(stored('canvas-a.json').nodes[0].id).toBe('drawn later')
		free()
		// The switch reaches the file without another change once writing works again.
		await vi.waitFor(() => expect(stored('projects-and-canvases.json').activeCanvasId).toBe('b'), 5000)
	})

	test('two deletes at once leave a project its last canvas, with its board', async () => {
		manifest(project('p', 'a', 'b'))
		put('canvas-a.json', boardOf('a'))
		put('canvas-b.json', boardOf('b'))
		const call = await start()
		const remove = (canvasId: string) => call((canvas) => canvas.canvas.delete, { projectId: 'p', canvasId })
		// The second delete sees what the first one left. By then `b` is the last canvas, so it
		// stays, and so does its board.
		await Promise.all([remove('a'), remove('b')])
		expect(stored('projects-and-canvases.json').projects[0].canvases).toMatchObject([{ id: 'b' }])
		expect(existsSync(pathOf('canvas-b.json'))).toBe(true)
	})

	test('changes build on one another and reach the file', async () => {
		manifest(project('p', 'a', 'b', 'c'), project('q', 'd'))
		put('canvas-d.json', boardOf('d'))
		const call = await start()
		// Reordering `a`, `b`, `c` by these ids gives `c`, `a`, `b`: the unknown `x` and the
		// second `c` are ignored, and the unlisted `b` goes last. The empty name leaves `p` as it
		// was, and deleting `p` does nothing because it is the only project by then.
		const steps: [Parameters<typeof call>[0], unknown][] = [
			[(canvas) => canvas.canvas.reorder, { projectId: 'p', ids: ['c', 'x', 'a', 'c'] }],
			[(canvas) => canvas.project.rename, { id: 'p', name: '' }],
			[(canvas) => canvas.canvas.rename, { projectId: 'p', canvasId: 'a', name: 'Film' }],
			[(canvas) => canvas.setActive, { projectId: 'q', canvasId: 'a' }],
			[(canvas) => canvas.project.delete, { id: 'q' }],
			[(canvas) => canvas.project.delete, { id: 'p' }],
			[(canvas) => canvas.canvas.create, { projectId: 'p', name: 'New' }],
		]
		// The calls are not awaited one by one, so each step has to build on the result of the one
		// before it, even while files are still being written.
		const results = await Promise.all(steps.map(([pick, input]) => call(pick, input)))
		// Canvas `a` is not in `q`, so the first canvas of `q` is chosen. After `q` is deleted,
		// `p` becomes active with `c`, its first canvas since the reordering.
		expect(results[3]).toMatchObject({ activeProjectId: 'q', activeCanvasId: 'd' })
		expect(results[4]).toMatchObject({ activeProjectId: 'p', activeCanvasId: 'c' })
		const last = stored('projects-and-canvases.json')
		expect(last.projects).toHaveLength(1)
		expect(last.projects[0].name).toBe('p')
		expect(last.projects[0].canvases.map((canvas: { name: string }) => canvas.name)).toEqual(['c', 'Film', 'b', 'New'])
		expect(last.activeCanvasId).toBe(last.projects[0].canvases[3].id)
		expect(existsSync(pathOf('canvas-d.json'))).toBe(false)
		// One notice comes for each step, even for the delete that changed nothing.
		expect(sent).toHaveLength(steps.length)
	})
})
