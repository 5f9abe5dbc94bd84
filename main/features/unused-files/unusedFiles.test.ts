/*
 * Runs the search for unused assets and their move to the bin through the router, on real files in
 * the data folder. Only the window and the system's bin are replaced: a mocked page answers the
 * question about needed ids, and a shell script named `gio` moves files to a folder beside the
 * data folder. Each test stores assets, sets the clock ahead so that they are old enough, and
 * compares what was moved with what is left. The asset folder is emptied between tests, but other
 * files in the data folder stay, so a test has to remove whatever would block the next search.
 */
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { CanvasNode, JobRecord, NodeData, PlannedOp } from '#shared'
import {
	assetIndexFile,
	assetsDir,
	assetThumbsDir,
	backupPathOf,
	canvasBoardFileOf,
	userDataDir,
	versionsDir,
} from '../../core/paths'
import { ChatFile } from '../agent/chatFile'
import { proposePlan } from '../agent/plans/canvasPlans'
import { answerAssetRequest } from '../assets/assetScheme'
import { storeUploadedAsset } from '../assets/storeAsset'
import { createSnapshot } from '../canvas/snapshots'
import { writeBoardFile } from '../canvas/store'
import { jobStore } from '../jobs/jobStore'
import { writePluginStore } from '../plugins/pluginData'
import { setPluginSecret } from '../plugins/pluginSecrets'
import { findStoryboard } from '../projects/store'
import { stylesRouter } from '../styles/stylesRouter'
import { unusedFilesRouter } from './unusedFilesRouter'

const DAY_MS = 86_400_000
const context = { senderId: 1 }

/** The ids that the open page reports as needed. */
const page = vi.hoisted(() => ({ ids: [] as string[], isSilent: false }))
// Vitest runs this before the imports, so `page` has to come from `vi.hoisted`. The rest of the
// module stays real, including the function that moves files to the bin.
vi.mock('../../core/desktop', async (original) => ({
	...(await original<object>()),
	desktop: () => ({
		windows: [{ id: 1 }],
		documents: {
			// Answers while the question is still being sent. That works because `askPages`
			// registers its resolvers before it broadcasts. The sender's id has to equal the
			// window's id, 1, or the answer finds no resolver.
			push: (_pages: number[], event: string, question: string) =>
				event === 'files:asked' &&
				!page.isSilent &&
				unusedFilesRouter.hearPage.handle([{ question, ids: page.ids }], context),
		},
	}),
}))

/**
 * Beside the data folder and not in it, because the search would otherwise read the files in the
 * bin too.
 */
const bin = join(userDataDir, '../', `${basename(userDataDir)}-bin`)
const tools = join(bin, 'tools')

beforeEach(() => {
	rmSync(bin, { recursive: true, force: true })
	mkdirSync(tools, { recursive: true })
	// Takes the place of the system's command: `gio trash <path>` moves the file to `bin`. The
	// folder `tools` comes first in `PATH`, so this script is found before a real `gio`.
	writeFileSync(join(tools, 'gio'), `#!/bin/sh\n[ "$1" = trash ] && mv "$2" "${bin}/"`, { mode: 0o700 })
	vi.stubEnv('PATH', `${tools}:${process.env.PATH}`)
	rmSync(assetsDir, { recursive: true, force: true })
	// Vitest calls the returned function after each test, so neither the changed clock nor the bin
	// reaches the next one.
	return () => {
		vi.useRealTimers()
		rmSync(bin, { recursive: true, force: true })
	}
})

/** Sets the clock ahead, because the time at which a file was created can't be changed. */
const later = (days: number) => vi.useFakeTimers({ toFake: ['Date'], now: vi.getRealSystemTime() + days * DAY_MS })
const inBin = () => readdirSync(bin).filter((name) => name !== 'tools')
const move = async (withRecent = false) => unusedFilesRouter.move.handle([{ withRecent }], context)
const find = async () => unusedFilesRouter.find.handle([], context)

/**
 * The content is 6 bytes long, which the sums of bytes below rely on.
 */
const store = async () => {
	const { fileId, assetUrl, path } = await storeUploadedAsset({ bytes: Buffer.from('a film'), mimeType: 'video/mp4' })
	return { fileId, assetUrl, path }
}
const node = (data: NodeData) => ({ id: 'n', type: 'video', data }) as CanvasNode
const boardOf = (...data: NodeData[]) => ({ nodes: data.map(node), edges: [], layers: [] })
const addJob = (id: string, more: Partial<JobRecord>) =>
	jobStore.create({
		id,
		type: 'video_gen',
		status: 'completed',
		progress: 100,
		attempts: 0,
		createdAt: 1,
		input: {},
		...more,
	})

test('a file that anything may still show stays, whatever names it; others go to the bin, and show again from there', async () => {
	// Each entry names a fresh asset in one place only, so a place that the search misses loses
	// exactly its own file. The plugin's data holds the id in capitals, which has to count as
	// well.
	const places: Record<string, (asset: Awaited<ReturnType<typeof store>>) => unknown> = {
		snapshot: async ({ assetUrl }) => {
			await writeBoardFile(boardOf({ videoUrl: assetUrl }))
			await createSnapshot('then')
			await writeBoardFile(boardOf())
		},
		'snapshot that knows only the job': async ({ assetUrl }) => {
			// A real UUID, because the search finds the job by the id in the snapshot and then
			// looks through the job's result.
			const id = crypto.randomUUID()
			await addJob(id, { result: { assetUrl } })
			await writeBoardFile(boardOf({ status: 'active', jobId: id }))
			await createSnapshot('while it was made')
			await writeBoardFile(boardOf())
		},
		// The field is none that a board is expected to have: an id counts wherever it stands.
		board: ({ assetUrl }) => writeBoardFile(boardOf({ customModel: [{ assetUrl }] } as NodeData), 'closed'),
		'kept copy': ({ assetUrl }) => writeFileSync(backupPathOf(canvasBoardFileOf('old')), JSON.stringify({ assetUrl })),
		'finished job of a closed canvas': async ({ assetUrl }) => {
			// `awaited` is no UUID, so the id on the board doesn't lead the search to the job. The
			// asset has to be found through the jobs whose results no canvas has taken yet.
			await addJob('awaited', { result: { assetUrl } })
			await writeBoardFile(boardOf({ status: 'active', jobId: 'awaited' }), 'closed too')
		},
		'job under way': ({ assetUrl }) => addJob('running', { status: 'active', input: { referenceImages: [assetUrl] } }),
		'first frame': async ({ assetUrl }) =>
			(await findStoryboard()).update(() => ({ storyboardFrames: { 's1:0': assetUrl } })),
		candidate: async ({ assetUrl }) =>
			(await findStoryboard()).update(() => ({ storyboardVariants: { 's1:0': [assetUrl] } })),
		style: ({ assetUrl }) => stylesRouter.upsert.handle([{ name: 'Mine', coverAssetUrl: assetUrl }], context),
		plan: ({ assetUrl }) => {
			const ops = [{ op: 'update_node', id: 'n', patch: { data: { videoUrl: assetUrl } } }] as PlannedOp[]
			proposePlan({ canvasId: 'closed', ops, summary: '' })
		},
		conversation: async ({ assetUrl }) => {
			const chat = await ChatFile.open('talk')
			chat.change((items) => [...items, { type: 'user', id: '1', text: assetUrl } as never])
		},
		"plugin's data": ({ fileId }) => writePluginStore('mine', 'notes', { of: fileId.toUpperCase() }),
		"plugin's secret": ({ fileId }) => setPluginSecret('mine', 'token', fileId),
		"agent's notes": ({ fileId }) => {
			mkdirSync(join(userDataDir, 'agent-workspace/jobs/1'), { recursive: true })
			// In UTF-16 the dots take 2 × 524,288 = 1,048,576 bytes, just one chunk of the reader.
			// The id therefore starts in the second chunk, and can only be found once the zero
			// bytes between its characters are dropped.
			writeFileSync(
				join(userDataDir, 'agent-workspace/notes.txt'),
				Buffer.from(`${'.'.repeat(1 << 19)}${fileId}`, 'utf16le'),
			)
		},
		'board that the full disk refuses': async ({ assetUrl }) => {
			// A folder in place of the board's file makes the write fail. The text then exists
			// only in memory, among the kept writes.
			mkdirSync(canvasBoardFileOf('refused'))
			await expect(writeBoardFile(boardOf({ videoUrl: assetUrl }), 'refused')).rejects.toThrow()
		},
		'undo step of an open page': ({ fileId }) => void page.ids.push(fileId),
	}
	vi.spyOn(console, 'error').mockImplementation(() => {})
	const kept: Record<string, string> = {}
	for (const [place, name] of Object.entries(places)) {
		const asset = await store()
		await name(asset)
		kept[place] = asset.path
	}
	// These three are named only in places that don't count: a finished job's record, the papers
	// of an agent's job, and the asset index.
	const [recorded, inPapers, inBucket] = [await store(), await store(), await store()]
	await addJob('taken', { result: { assetUrl: recorded.assetUrl } })
	writeFileSync(join(userDataDir, 'agent-workspace/jobs/1/job.json'), JSON.stringify({ inputs: [inPapers] }))
	writeFileSync(assetIndexFile, JSON.stringify({ byFileId: { [inBucket.fileId]: {} } }))
	// Its name isn't one that the app gives, so it is neither counted nor moved.
	writeFileSync(join(assetsDir, 'mine.mp4'), 'of somebody else')
	mkdirSync(join(versionsDir, '9.0.0'), { recursive: true })
	// The comma at the end makes this invalid JSON, and the link below leads nowhere. Either would
	// stop the search if it entered these folders.
	writeFileSync(join(versionsDir, '9.0.0/tsconfig.json'), '{ "strict": true, }')
	mkdirSync(join(userDataDir, 'outside'))
	symlinkSync('this-computer-123', join(userDataDir, 'outside/SingletonLock'))
	mkdirSync(assetThumbsDir)
	for (const { fileId } of [recorded, inPapers]) writeFileSync(join(assetThumbsDir, `${fileId}@320w.png`), 'small')

	later(40)
	// After 40 days all three are older than a month, so both sums agree: 3 files of 6 bytes are
	// 18.
	expect(await find()).toEqual({ old: { count: 3, bytes: 18 }, all: { count: 3, bytes: 18 } })
	expect(await move()).toEqual({ moved: 3 })
	expect(Object.entries(kept).filter(([, path]) => !existsSync(path))).toEqual([])
	const gone = [recorded, inPapers, inBucket].map(({ path }) => path)
	expect(inBin().toSorted()).toEqual(gone.map((path) => basename(path)).toSorted())
	expect(existsSync(join(assetsDir, 'mine.mp4'))).toBe(true)
	// The small copies go together with their asset.
	expect(readdirSync(assetThumbsDir)).toEqual([])

	// Puts the file back where it was, as restoring it from the bin does.
	renameSync(join(bin, basename(recorded.path)), recorded.path)
	const shown = await answerAssetRequest({ url: recorded.assetUrl })
	expect('path' in shown && existsSync(shown.path)).toBe(true)
})

test('what came within a month stays unless people say so, of the last day always, however old the photo is', async () => {
	const { path } = await store()
	// Sets the access and modification times to 1970. The age is taken from `ctime`, which can't
	// be set this way, so the file still counts as new.
	utimesSync(path, 1, 1)
	expect(await move(true)).toEqual({ moved: 0 })
	// Two days lie between the limits of a day and a month: the file is counted in `all`, but not
	// in `old`.
	later(2)
	expect(await find()).toEqual({ old: { count: 0, bytes: 0 }, all: { count: 1, bytes: 6 } })
	expect(await move()).toEqual({ moved: 0 })
	expect(await move(true)).toEqual({ moved: 1 })
})

test('while anything is in doubt nothing goes, and people hear why', async () => {
	const { path } = await store()
	later(40)
	const half = '{"nodes": [{'
	const board = canvasBoardFileOf('half')
	const broken = join(userDataDir, 'styles-of-mine.json')
	writeFileSync(broken, half)
	await expect(move()).rejects.toThrow('"styles-of-mine.json" in the data folder can\'t be read')
	rmSync(broken)
	page.isSilent = true
	// `setTimeout` is faked too, so that the 15 seconds of patience needn't pass. The clock stays
	// 40 days ahead.
	vi.useFakeTimers({ toFake: ['Date', 'setTimeout'], now: Date.now() })
	const refused = expect(move()).rejects.toThrow('A window of the app does not answer')
	// The timer is set only after the asset folder has been read. Running the timers earlier would
	// find none, and the move would wait on.
	await vi.waitUntil(() => vi.getTimerCount() > 0)
	vi.runAllTimers()
	await refused
	page.isSilent = false
	const copy = backupPathOf(board)
	writeFileSync(copy, half)
	await expect(move()).rejects.toThrow('is what was left of a damaged file')
	writeFileSync(join(tools, 'gio'), '#!/bin/sh\necho "no bin on this disk" >&2; exit 1', { mode: 0o700 })
	// The damaged copy was set aside on day 40. On day 80 it is older than a month and no longer
	// blocks the search, so the move gets as far as the bin. The single file is refused, which is
	// enough to give up, because no other file is left to try.
	later(80)
	vi.spyOn(console, 'error').mockImplementation(() => {})
	await expect(move()).rejects.toThrow('no bin on this disk')
	expect(existsSync(path)).toBe(true)
	// In the next test, on day 40, this copy would count as recently damaged again and stop the
	// move.
	rmSync(copy)
})

test('a file that somebody asks for while others are being moved stays', async () => {
	const assets = [await store(), await store(), await store()]
	later(40)
	// Files are moved in the order in which the folder lists them, so this one is still waiting
	// when the first has gone.
	const [, , last] = readdirSync(assetsDir)
	// The pause leaves time to ask for the last file before its turn comes.
	writeFileSync(join(tools, 'gio'), `#!/bin/sh\nsleep 0.3\nmv "$2" "${bin}/"`, { mode: 0o700 })
	const moving = move()
	await vi.waitFor(() => expect(inBin()).toHaveLength(1))
	await answerAssetRequest({ url: assets.find(({ path }) => basename(path) === last)!.assetUrl })
	expect(await moving).toEqual({ moved: 2 })
	expect(readdirSync(assetsDir)).toEqual([last])
})
