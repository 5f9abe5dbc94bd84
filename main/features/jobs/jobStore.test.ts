/*
 * Checks the job store against real SQLite databases, from single records up to damaged files.
 * Tests of queries and statistics use a database in memory, while those about failed writes,
 * damage and copied folders need files, each in a fresh folder. The usual path is to build records
 * with `job`, store them through `create`, and read them back through the public methods. Where
 * the state on disk matters, a second `JobStore` opens the same path, or a copy of it, so that
 * nothing kept by the first one can hide a loss.
 */
import { copyFileSync, existsSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, test, vi } from 'vitest'
import type { JobRecord } from '#shared'
import { userDataDir } from '../../core/paths'
import { JobStore } from './jobStore'
import { JobsConnection } from './jobsConnection'
import { migrateLegacyJobsJson } from './migrateLegacyJobs'

const newFolder = () => mkdtempSync(join(userDataDir, 'jobs-'))

/**
 * All jobs get the same `createdAt` by default, so a test that relies on the order of a list has
 * to set it.
 */
const job = (id: string, fields: Partial<JobRecord> = {}): JobRecord => ({
	id,
	type: 'image_gen',
	status: 'completed',
	progress: 100,
	input: {},
	attempts: 0,
	createdAt: 1,
	...fields,
})

async function storeWith(...jobs: JobRecord[]): Promise<JobStore> {
	const store = new JobStore(':memory:')
	for (const job of jobs) await store.create(job)
	return store
}

test('a record comes back as it went in, and an update clears what it names', async () => {
	const full = job('a', {
		input: { prompt: 'Ein "Fuchs"' },
		result: { assetUrls: ['x'] },
		error: 'no',
		costUsd: 0.5,
		startedAt: 2,
	})
	const store = await storeWith(full)
	expect(await store.get('a')).toEqual(full)
	// `cleared` lacks the key `error` altogether. `toStrictEqual` tells that from a key holding
	// `undefined`, so this also checks that `rowToJob` leaves out empty columns.
	const { error: _, ...cleared } = { ...full, progress: 7 }
	await store.update('a', { error: undefined, progress: 7 })
	expect(await store.get('a')).toStrictEqual(cleared)
	// The stored progress is 7 by now, so `7 > 7` refuses the change. The last line of the test
	// shows that 8 was never written.
	expect(await store.update('a', { progress: 8 }, ({ progress }) => progress > 7)).toBeUndefined()
	expect(await store.update('b', { progress: 8 })).toBeUndefined()
	expect(await store.get('a')).toStrictEqual(cleared)
})

test('of changes made together, one that fails takes back only itself', async () => {
	const path = join(newFolder(), 'jobs.db')
	const store = new JobStore(path)
	// `error` is bound as it is, without a `write` function, and SQLite can't bind an object. So
	// the insert throws.
	const unreadable = { error: {} as string }
	// Nothing is awaited between these calls, so they are pending together. The update relies on
	// the job "a" that the first call creates.
	const changes = [store.create(job('a')), store.create(job('b', unreadable)), store.update('a', { progress: 5 })]
	expect((await Promise.allSettled(changes)).map(({ status }) => status)).toEqual([
		'fulfilled',
		'rejected',
		'fulfilled',
	])
	expect(await new JobStore(path).list()).toMatchObject({ total: 1, rows: [{ id: 'a', progress: 5 }] })
})

test('a full disk takes back what was changed together, and says so to whom it concerns', async () => {
	const jobs = new JobsConnection(join(newFolder(), 'jobs.db'))
	await jobs.write((prepare) => prepare('CREATE TABLE notes (text)').run())
	// SQLite applies this limit to the connection, not to the file, so it has to be set through
	// the connection that writes later.
	jobs.read((prepare) => prepare('PRAGMA max_page_count = 30').get())
	const add = (text: string) => jobs.write((prepare) => prepare('INSERT INTO notes VALUES (?)').run(text))
	const outcomes = await Promise.allSettled([add('one'), add('x'.repeat(300_000)), add('two')])
	// "one" would fit by itself, but is rejected with the large text because both are taken back
	// together. "two" must still succeed afterwards.
	expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'fulfilled'])
	expect(jobs.read((prepare) => prepare('SELECT text FROM notes').pluck().all())).toEqual(['two'])
})

// Each case names the filter, the ids expected in order, and the total if it differs from the
// number of ids. "IMAGE" finds "a" by its type and "c" by its error, whatever the case of the
// letters. The range from 2 to 3 leaves out "c", created at 3, so its end is exclusive.
test.each([
	[{ status: 'all' }, ['c', 'b', 'a']],
	[{ search: 'IMAGE' }, ['c', 'a']],
	[{ search: "o'clock_%" }, ['b']],
	[{ timeFrom: 2, timeTo: 3 }, ['b']],
	[{ status: 'failed', type: 'video_gen', nodeId: 'n' }, ['b']],
	[{ shotId: 's' }, ['b']],
	[{ assetUrl: 'asset/2.png' }, ['a']],
	[{ limit: 1, offset: 1 }, ['b'], 3],
] as const)('the list for %o', async (filter, ids, total: number = ids.length) => {
	// Names `asset/2.png` only among the skipped pictures, so the search by `assetUrl` must find
	// "a" but not "c".
	const result = { assetUrl: 'asset/3.mp4', skipped: [{ url: 'asset/2.png' }] }
	const store = await storeWith(
		job('a', { result: { assetUrl: 'asset/1.png', assetUrls: ['asset/1.png', 'asset/2.png'] } }),
		job('b', {
			type: 'video_gen',
			status: 'failed',
			nodeId: 'n',
			createdAt: 2,
			input: { prompt: "5 o'clock_%", shotId: 's' },
		}),
		job('c', { input: { prompt: 's', shotId: 't' }, type: 'video_op', createdAt: 3, error: 'No image', result }),
	)
	const { rows, ...count } = await store.list(filter)
	expect({ ids: rows.map(({ id }) => id), ...count }).toEqual({ ids, total })
})

test('a row begins with what people wrote and the first picture, of the rest it knows nothing', async () => {
	const input = { prompt: 'A fox. Style: film noir', typedPrompt: 'A fox', rawText: 'INT. DEN' }
	const store = await storeWith(
		job('new', { input, result: { assetUrls: ['asset/1.png', 'asset/2.png'] }, createdAt: 3 }),
		job('old', { input: { prompt: 'x'.repeat(9000) }, createdAt: 2 }),
		job('film', { type: 'video_gen', result: { assetUrl: 'asset/3.mp4' } }),
	)
	const { rows } = await store.summarize()
	const { input: _, result: __, ...known } = job('new', { createdAt: 3 })
	// `toEqual` would fail on any additional field with a value, so this also proves that `input`
	// and `result` are absent.
	expect(rows[0]).toEqual({ ...known, prompt: 'A fox', pictureUrl: 'asset/1.png' })
	expect(rows[1]?.prompt).toHaveLength(200)
	// The film has an `assetUrl`, but it is neither of type `image_gen` nor marked as an image, so
	// the address isn't taken for a picture.
	expect(rows[2]).not.toHaveProperty('pictureUrl')
})

test('statistics count what has ended and what it has cost', async () => {
	vi.stubEnv('TZ', 'Asia/Shanghai')
	// 15:00 UTC on 31 October is 23:00 in Shanghai, still October. Job "c", one hour later, falls
	// on midnight and counts for November.
	const october = Date.UTC(2026, 9, 31, 15)
	const store = await storeWith(
		job('a', { costUsd: 0.1, providerId: 'p', modelId: 'm', createdAt: october, startedAt: 10, finishedAt: 20 }),
		job('b', { costUsd: 0.2, createdAt: october, startedAt: 10, finishedAt: 31 }),
		job('c', { costUsd: 1, providerId: 'p', createdAt: Date.UTC(2026, 9, 31, 16) }),
		job('d', { status: 'failed', costUsd: 5 }),
		job('free', { costUsd: 0, modelId: 'm' }),
		job('unpriced', { modelId: 'new' }),
		job('joined', { type: 'video_op' }),
		job('e', { status: 'queued' }),
		job('f', { status: 'active' }),
	)
	// Only "a" and "b" have a duration: (10 + 21) / 2 = 15.5, rounded to 16. The 5 dollars of the
	// failed job count nowhere. "joined" has no cost either, but names no model, so only one job
	// is unpriced.
	expect(await store.stats()).toEqual({
		total: 9,
		active: 2,
		completed: 6,
		failed: 1,
		successRate: 6 / 7,
		avgDurationMs: 16,
		totalCostUsd: 1.3,
		unpriced: 1,
		costByProvider: { p: 1.1 },
		costByModel: { m: 0.1 },
		costByMonth: [
			{ month: '2026-11', costUsd: 1 },
			{ month: '2026-10', costUsd: 0.3 },
		],
	})
	// Without jobs, the rate and the average are 0 / 0, which is `NaN` and must become 0.
	const empty = { active: 0, successRate: 0, avgDurationMs: 0, totalCostUsd: 0, costByMonth: [] }
	expect(await new JobStore(':memory:').stats()).toMatchObject(empty)
	await store.clearAll()
	// Both jobs have the same `createdAt`, so their order isn't fixed and the ids are sorted.
	expect((await store.unfinished()).map(({ id }) => id).sort()).toEqual(['e', 'f'])
	expect(await store.list()).toMatchObject({ total: 2 })
})

test('a damaged database is moved aside, wherever the damage lies', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	const path = join(newFolder(), 'sub/jobs.db')
	const first = new JobStore(path)
	for (let n = 0; n < 50; n++) await first.create(job(`old-${n}`, { input: { prompt: 'x'.repeat(2000) } }))

	// The last changes are in a second file until they are moved by this command.
	new Database(path).pragma('wal_checkpoint(TRUNCATE)')
	const bytes = readFileSync(path)
	// The beginning stays intact and the length is unchanged, so the file still looks like a
	// database until its later pages are read.
	const damagedDeepInside = Buffer.concat([bytes.subarray(0, 8192), Buffer.alloc(bytes.length - 8192, 7)])
	for (const content of [
		damagedDeepInside,
		Buffer.from('not a database, but long enough'.repeat(9)),
		bytes.subarray(0, 9000),
	]) {
		// A folder for each kind of damage, so that a file moved aside in one round can't satisfy
		// the check of the next.
		const folder = newFolder()
		const damaged = join(folder, 'jobs.db')
		writeFileSync(damaged, content)
		const store = new JobStore(damaged)
		await store.create(job('new'))
		expect(await store.list()).toMatchObject({ total: 1, rows: [{ id: 'new' }] })
		expect(readdirSync(folder).filter((name) => name.startsWith('jobs.db.corrupt-'))).not.toEqual([])
	}
})

test('a copy of the folder whose log is newer than its database has all that was recorded before', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	// Only `setTimeout` is faked, so promises settle as usual while `work` moves the timers on by
	// a second after each round.
	vi.useFakeTimers({ toFake: ['setTimeout'] })
	const [path, copy] = [newFolder(), newFolder()].map((folder) => join(folder, 'jobs.db')) as [string, string]
	const store = new JobStore(path)
	const prompt = 'x'.repeat(60_000)
	const work = async (round: number) => {
		for (let n = 0; n < 20; n++) await store.create(job(`${round}-${n}`, { input: { prompt } }))
		vi.advanceTimersByTime(1000)
	}
	await work(0)
	// The database is copied after round 0, but its log only after round 5, so the two don't
	// belong to the same moment.
	copyFileSync(path, copy)
	for (const round of [1, 2, 3, 4, 5]) await work(round)
	copyFileSync(`${path}-wal`, `${copy}-wal`)
	vi.useRealTimers()
	// There are 120 jobs, and the default limit of 50 could cut off those of round 0.
	const { rows } = await new JobStore(copy).list({ limit: 500 })
	expect(rows.filter(({ id }) => id.startsWith('0-'))).toHaveLength(20)
	expect(readdirSync(dirname(copy)).filter((name) => name.startsWith('jobs.db.corrupt-'))).toEqual([])
	store.close()
	// Closing must leave no log behind, so the database file alone holds everything.
	expect(readdirSync(dirname(path))).toEqual(['jobs.db'])
})

test.each([
	[
		'with a damaged page',
		(bytes: Buffer) => {
			// Finds a job in the second half of the file and overwrites the whole page around it.
			// For example, 210000 % 4096 is 1104, so the bytes from 208896 up to 212992 are
			// filled.
			const at = bytes.indexOf('"prompt"', bytes.length / 2)
			return bytes.fill(7, at - (at % 4096), at - (at % 4096) + 4096)
		},
		[90, 99],
	],
	['that was cut off', (bytes: Buffer) => bytes.subarray(0, bytes.length / 2), [40, 60]],
] as const)('of a database %s all jobs are taken over that can be read', async (_, damage, [least, most]) => {
	vi.spyOn(console, 'error').mockReturnValue()
	const path = join(newFolder(), 'jobs.db')
	const store = new JobStore(path)
	for (let n = 0; n < 100; n++) await store.create(job(`${n}`, { input: { prompt: 'x'.repeat(2000) } }))
	// Closing brings all changes into the database file. Otherwise the damage could miss jobs that
	// are still in the log.
	store.close()
	writeFileSync(path, damage(readFileSync(path)))
	const again = new JobStore(path)
	// A query that reads all jobs finds the damage.
	await again.list({ search: 'y' })
	const { total } = await again.list()
	expect(total).toBeGreaterThanOrEqual(least)
	// The upper limit is below 100, so the test fails if the damage hit no job at all.
	expect(total).toBeLessThanOrEqual(most)
})

// The last value is the number of jobs taken over, or `undefined` if the file must be left alone.
// An empty list counts as taken over, but a list whose entries are all unusable doesn't.
test.each([
	['a list', [{ id: 'a', type: 'image_gen', createdAt: 5, error: null }, { id: 'b' }, 7], 1],
	['an empty list', [], 0],
	['no list', {}, undefined],
	['a list without jobs', [1, 2], undefined],
])('the job list of earlier releases is taken over once: %s', async (_, content, migrated) => {
	const folder = newFolder()
	const paths = { jsonPath: join(folder, 'jobs.json'), migratedPath: join(folder, 'jobs.migrated.json') }
	writeFileSync(paths.jsonPath, JSON.stringify(content))
	const store = new JobStore(':memory:')
	const isTaken = migrated !== undefined
	expect(await migrateLegacyJobsJson(store, paths)).toEqual({ skipped: !isTaken, migrated: migrated ?? 0 })
	expect([existsSync(paths.jsonPath), existsSync(paths.migratedPath)]).toEqual([!isTaken, isTaken])
	expect(await migrateLegacyJobsJson(store, paths)).toEqual({ skipped: true, migrated: 0 })
	// The old record has no status, progress, input or attempts, so the defaults of `jobToRow` are
	// expected. Its `error: null` comes back as a missing field.
	const rows = [{ id: 'a', type: 'image_gen', status: 'queued', progress: 0, input: {}, attempts: 0, createdAt: 5 }]
	expect((await store.list()).rows).toEqual(migrated ? rows : [])
})
