/*
 * Calls the procedures of the marketplace router against a local code host and checks both the
 * answers and how many requests reached the host. Each test gets a new host and newly loaded
 * modules, because kept answers, the catalog and the silent hosts live in module variables. Tests
 * about lifetimes move a faked date forward instead of waiting.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { PluginManifest, RegistryEntry } from '#shared'
import { endless, startCodeHost } from '../../../tests/app/vendors/codeHost'
import type { InvokeProcedure } from '../../ipc/procedures'

const manifest = { id: 'midnight', name: 'Midnight', version: '1.0.0', theme: { files: ['midnight.json'] } }
const repo = 'mei/midnight'

let host: Awaited<ReturnType<typeof startCodeHost>>
let ask: <Answer>(name: string, input?: string) => Promise<Answer>

beforeEach(async () => {
	host = await startCodeHost()
	onTestFinished(host.close)
	for (const [name, value] of Object.entries(host.env)) vi.stubEnv(name, value)
	vi.spyOn(console, 'warn').mockReturnValue()
	// The router has to be imported after this, or it would still hold the answers of the test
	// before.
	vi.resetModules()
	const { marketplaceRouter } = await import('./marketplaceRouter')
	const procedures = marketplaceRouter as unknown as Record<string, InvokeProcedure<unknown[], never>>
	ask = async (name, input) => await procedures[name]!.handle([input], { senderId: 1 })
})
afterEach(() => {
	vi.useRealTimers()
	vi.unstubAllEnvs()
})

/**
 * Counts by the end of the path, so requests for different repositories are added up.
 */
const asked = (end: string) => host.requests.filter(({ path }) => path.endsWith(end)).length

test('what is known of a plugin is asked for once in five minutes, however many ask', async () => {
	// Only the date is faked. Real timers keep running, so requests to the host can still finish.
	vi.useFakeTimers({ toFake: ['Date'] })
	host.publish({ repo, manifest, downloads: 12 })
	host.readmes.set(repo, '# Midnight')
	const askAll = () =>
		Promise.all([
			ask('list'),
			ask('releaseManifest', repo),
			ask('readme', repo),
			ask('downloadCount', repo),
			ask('readme', 'mei/none'),
		])
	const answers = [[{ id: 'midnight', name: 'Midnight', author: 'Mei', repo }], manifest, '# Midnight', 24, null]
	// The second round starts while the first is under way and shares its requests. The third
	// round, below, is served from the kept answers.
	expect(await Promise.all([askAll(), askAll()])).toMatchObject([answers, answers])
	expect(await askAll()).toMatchObject(answers)
	const ends = ['/registry.json', '/v1.0.0/manifest.json', '/HEAD/README.md', '/releases/latest']
	// The README count is 2 because two repositories are asked for. The missing README is kept as
	// `null`, so it isn't requested again either.
	expect(ends.map(asked)).toEqual([1, 1, 2, 1])
	// An answer is used only while it is younger than five minutes, so at exactly five minutes
	// each one is fetched anew.
	vi.setSystemTime(Date.now() + 5 * 60_000)
	await askAll()
	expect(ends.map(asked)).toEqual([2, 2, 4, 2])
})

test('the manifest of a reviewed release is that of its tag, also when there is a later one', async () => {
	host.publish({ repo, manifest, isPinned: true })
	host.release({ repo, manifest: { ...manifest, version: '2.0.0', trust: 'trusted' } })
	// `list` wasn't called before, so finding the tag must not depend on a catalog that is already
	// loaded.
	expect(await ask('releaseManifest', repo)).toMatchObject({ version: '1.0.0' })
})

test.each<[what: string, change: Partial<RegistryEntry>]>([
	['half a review', { tag: 'v1.0.0' }],
	['an id that leads out', { id: '..' }],
	['a repository that leads elsewhere', { repo: '../midnight' }],
])('%s makes the catalog invalid; it is asked for again', async (_, change) => {
	host.publish({ repo, manifest })
	const [entry] = host.catalog.splice(0)
	host.catalog.push({ ...entry!, ...change })
	// One invalid entry fails the whole catalog. The empty list that stands in for it isn't kept,
	// so the next call reaches the host without any change of the date.
	expect(await ask('list')).toEqual([])
	host.catalog.splice(0, 1, entry!)
	expect(await ask('list')).toHaveLength(1)
})

test('whatever the market does, there is an answer', async () => {
	host.publish({ repo, manifest })
	const names = ['list', 'releaseManifest', 'downloadCount']
	for (const answer of [
		() => ({ status: 500 }),
		() => ({ body: Buffer.from('<!doctype html>') }),
		() => ({ hangUp: true }),
		() => ({ body: endless() }),
	]) {
		host.misbehave(/./, answer)
		// Had the empty catalog of one round been kept, the next kind of misbehaviour would never
		// be tried on `list`.
		expect(await Promise.all(names.map((name) => ask(name, repo)))).toEqual([[], null, 0])
		host.behave()
	}
})

test('a release that talks without end is cut short', async () => {
	const endlessly = 'a'.repeat(100_000)
	host.release({ repo, manifest: { ...manifest, description: endlessly, permissions: [endlessly] } })
	const { description, permissions } = await ask<PluginManifest>('releaseManifest', repo)
	expect([description?.length, permissions?.[0]?.length]).toEqual([500, 500])
})

test('after a refusal the code host is left alone until the time it names', async () => {
	vi.useFakeTimers({ toFake: ['Date'] })
	host.allowQuestions(1)
	const repos = Array.from({ length: 9 }, (_, at) => `mei/${at}`)
	for (const repo of repos) host.release({ repo, manifest, downloads: 1 })
	const countAll = async () =>
		(await Promise.all(repos.map((repo) => ask<number>('downloadCount', repo)))).filter(Boolean)
	// Failed counts come back as 0 and are filtered out, which leaves the one repository whose
	// question was allowed.
	expect(await countAll()).toEqual([2])
	const before = asked('/releases/latest')
	// Some requests may already be on their way when the first refusal arrives, so the exact
	// number isn't fixed.
	expect(before).toBeLessThan(5)
	await countAll()
	expect(asked('/releases/latest')).toBe(before)
	host.allowQuestions(60)
	vi.setSystemTime(Date.now() + 3_601_000)
	expect(await countAll()).toHaveLength(9)
})

test('a host that never answers is not waited for again and again, but asked anew after a while, for the catalog at once', async () => {
	vi.useFakeTimers({ toFake: ['Date'] })
	const { timeout } = AbortSignal
	// Calls the original function, taken out above, because `AbortSignal.timeout` itself would now
	// call this mock again. With 300 ms, the answers that come after 2000 ms are too late.
	vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout.call(AbortSignal, 300))
	const repos = Array.from({ length: 40 }, (_, at) => `mei/${at}`)
	for (const repo of repos) host.release({ repo, manifest })
	const readAll = async () => (await Promise.all(repos.map((repo) => ask('releaseManifest', repo)))).filter(Boolean)
	host.publish({ repo, manifest })
	host.misbehave(/./, () => ({ afterMs: 2000 }))
	expect(await readAll()).toEqual([])
	// Once a request has timed out, the host counts as silent for 30 seconds, and later requests
	// fail without being sent.
	expect(asked('latest/download/manifest.json')).toBeLessThan(10)
	host.behave()
	vi.mocked(AbortSignal.timeout).mockRestore()
	// The user opens the market again.
	expect(await ask('list')).toHaveLength(1)
	// The pause ends at exactly 30 seconds, since a host is skipped only before the noted time.
	vi.setSystemTime(Date.now() + 30_000)
	expect(await readAll()).toHaveLength(40)
})
