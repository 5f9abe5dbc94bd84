/*
 * Checks the update flow from the signed feed to the cleanup of old versions, against an HTTP
 * server on this machine that answers from the `files` map. One archive is packed before the
 * tests, and `manifest` signs a release with its size and hash. `packagedApp` points the service
 * at that server and collects what it sends in `events`, while finishing work, installing and
 * quitting are mocks. `files` and `gate` are reset before each test, so a test may replace them.
 * The tests of `installArchive` and `keepVersions` work on real folders instead.
 */
import { execFileSync } from 'node:child_process'
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { userDataDir, versionsDir } from '../../core/paths'
import { installArchive } from './installArchive'
import { keepVersions } from './keepVersions'
import { createUpdateChannels } from './updateChannels'
import { createUpdateService } from './updateService'
import { isNewerVersion } from './versions'

const makers = generateKeyPairSync('ed25519')
/**
 * The app under test only gets the public key of `makers`, so a release signed with this pair has
 * a valid signature that still must be refused.
 */
const strangers = generateKeyPairSync('ed25519')
const publicKey = makers.publicKey.export({ type: 'spki', format: 'pem' }) as string

let server: Server
let files: Record<string, string | Buffer>
let archive: Buffer
/** The archive is sent when this resolves. */
let gate: Promise<void>

beforeAll(async () => {
	const dir = mkdtempSync(join(userDataDir, 'release-'))
	writeFileSync(join(dir, 'app.txt'), 'new version')
	// Packs the content of the folder without the folder itself, so that `app.txt` is found
	// directly in `1.1.0/` after unpacking.
	execFileSync('tar', ['-czf', join(userDataDir, 'new.tar.gz'), '-C', dir, '.'])
	archive = readFileSync(join(userDataDir, 'new.tar.gz'))
	server = createServer(async (request, response) => {
		const file = files[request.url ?? '']
		if (request.url?.endsWith('.gz')) {
			// The first half is sent at once and the rest waits for `gate`, so a test can stop a
			// download midway. An archive of 301 bytes is split into 150 and 151. This half comes
			// from the real archive even if a test has replaced the file.
			response.write(archive.subarray(0, archive.length >> 1))
			await gate
			response.end(file?.slice(archive.length >> 1))
		} else response.writeHead(file ? 200 : 404).end(file)
	})
	// Port 0 lets the system pick a free port, which `packagedApp` reads back for the address of
	// the feed.
	await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
})
afterAll(() => server.close())
beforeEach(() => {
	gate = Promise.resolve()
	// Filled here and not at the declaration, because `manifest` reads `archive`, which exists
	// only after `beforeAll`.
	files = {
		'/feed/new.tar.gz': archive,
		'/feed/latest.json': manifest('1.1.0'),
		'/feed/beta.json': manifest('1.2.0-beta.1'),
	}
})

function manifest(version: string, key = makers.privateKey): string {
	const sha512 = createHash('sha512').update(archive).digest('base64')
	// The relative address is resolved against that of the feed, so `/feed/latest.json` leads to
	// `/feed/new.tar.gz`.
	const release = JSON.stringify({ version, url: 'new.tar.gz', size: archive.length, sha512 })
	// The signed text travels as a string inside the outer JSON, because serializing it anew could
	// change its bytes and break the signature. Ed25519 takes no separate digest, hence the
	// `null`.
	return JSON.stringify({ release, signature: sign(null, Buffer.from(release), key).toString('base64') })
}

function packagedApp() {
	const events: unknown[][] = []
	const install = vi.fn(async () => {})
	const finishWork = vi.fn(async (_stays: AbortSignal) => {})
	const quit = vi.fn()
	const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/feed`
	const service = createUpdateService({
		package: { feed: { url, publicKey } },
		version: '1.0.0',
		broadcast: (...event) => void events.push(['all', ...event]),
		// The payload is dropped here, unlike for broadcasts, so tests can compare messages
		// without knowing the exact percentage.
		pushTo: (page, ...[event]) => void events.push([page, event]),
		finishWork,
		install,
		quit,
	})
	return { ask: createUpdateChannels(service), events, finishWork, install, quit }
}

test('a folder of source code is never updated', async () => {
	const message = 'The update feature is only available after the package.'
	const ask = createUpdateChannels(createUpdateService())
	expect(await ask['check-update']()).toEqual({ message, error: { message } })
})

test('each channel has its own feed, and only "true" chooses beta', async () => {
	const { ask, events } = packagedApp()
	await ask['check-update']()
	expect(await ask['update-channel:set'](1, true)).toEqual({ success: true, channel: 'beta' })
	await ask['check-update']()
	// A truthy value isn't enough: 'yes' is stored as `beta: false`, which leads back to stable.
	expect(await ask['update-channel:set'](1, 'yes')).toEqual({ success: true, channel: 'stable' })
	expect(events.map(([, , status]) => status)).toEqual([
		{ update: true, version: '1.0.0', newVersion: '1.1.0' },
		{ update: true, version: '1.0.0', newVersion: '1.2.0-beta.1' },
	])
	expect(ask['update-status:get'](1)).toEqual(events[1]?.[2])
})

// The feeds are functions because this table is built while the file loads, before `archive` is
// there to be hashed.
test.each([
	['a feed that somebody else signed', () => manifest('9.0.0', strangers.privateKey)],
	['the page of a Wi-Fi that asks for a sign-in', () => '<html>Welcome</html>'],
])('%s offers nothing', async (_what, feed) => {
	files['/feed/latest.json'] = feed()
	const { ask, events } = packagedApp()
	expect(await ask['check-update']()).toMatchObject({
		message: 'Network error',
		error: { message: expect.stringContaining('not signed') },
	})
	// `check` fails before it sets the offer or broadcasts a status, so there is nothing to
	// download either.
	expect(events).toEqual([])
	expect(() => ask['start-download'](1)).toThrow('no update')
})

test('settings closed during a download and opened again show its progress and can install it', async () => {
	const { ask, events, install, quit } = packagedApp()
	let open = () => {}
	gate = new Promise((resolve) => {
		open = resolve
	})
	await ask['check-update']()
	expect(ask['start-download'](1)).toEqual({ started: true })
	// Proves that the first half has arrived, so the requests below really meet an unfinished
	// download.
	await vi.waitFor(() => expect(events).toContainEqual([1, 'download-progress']))
	await expect(ask['quit-and-install']()).rejects.toThrow('no update')
	// Asking for the status makes page 2 the one that is told about the download, and it hears the
	// current progress at once.
	ask['update-status:get'](2)
	expect(events.at(-1)).toEqual([2, 'download-progress'])
	expect(ask['start-download'](2)).toEqual({ already: true })
	open()
	await vi.waitFor(() => expect(events).toContainEqual([2, 'update-downloaded']))
	ask['update-status:get'](3)
	expect(events.at(-1)).toEqual([3, 'update-downloaded'])
	await ask['quit-and-install']()
	expect(install).toHaveBeenCalledOnce()
	expect(quit).toHaveBeenCalledOnce()
})

test('an update that can’t be unpacked is forgotten, its page is told why, and it can be downloaded again', async () => {
	const { ask, events, finishWork, install, quit } = packagedApp()
	const download = async () => {
		await ask['check-update']()
		ask['start-download'](1)
		await vi.waitFor(() => expect(events.at(-1)).toEqual([1, 'update-downloaded']))
	}
	await download()
	install.mockRejectedValueOnce(new Error('No room'))
	let finish = () => {}
	// Holds the installation before `install`, so that both presses fall into the same run and
	// share its promise.
	finishWork.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
	const presses = [ask['quit-and-install'](), ask['quit-and-install']()]
	expect(install).not.toHaveBeenCalled()
	finish()
	// Both presses resolve although the installation fails, because the error goes to the page as
	// `update-error` and isn't thrown.
	await Promise.all(presses)
	expect(install).toHaveBeenCalledOnce()
	// The signal that `finishWork` received is aborted on failure, which tells it that the app
	// stays open after all.
	expect(finishWork.mock.calls[0]?.[0].aborted).toBe(true)
	expect(quit).not.toHaveBeenCalled()
	expect(events.at(-1)).toEqual([1, 'update-error'])
	expect(existsSync(join(userDataDir, 'updates/vellora-1.1.0.tar.gz'))).toBe(false)

	// Works only if the failed download was forgotten; otherwise page 1 would get `already` and no
	// new download would start.
	await download()
	await ask['quit-and-install']()
	expect(quit).toHaveBeenCalledOnce()
})

test('a damaged archive is thrown away, and the page may try again', async () => {
	const { ask, events, install } = packagedApp()
	// Zeros of the same length: the second half of the answer is wrong while its size still
	// matches the release.
	files['/feed/new.tar.gz'] = Buffer.alloc(archive.length)
	await ask['check-update']()
	ask['start-download'](1)
	await vi.waitFor(() => expect(events.at(-1)).toEqual([1, 'update-error']))
	await expect(ask['quit-and-install']()).rejects.toThrow()
	expect(install).not.toHaveBeenCalled()
	files['/feed/new.tar.gz'] = archive
	// No new check is needed, because a failed download is dropped but the offered release stays.
	expect(ask['start-download'](1)).toEqual({ started: true })
	await vi.waitFor(() => expect(events.at(-1)).toEqual([1, 'update-downloaded']))
})

test('a new version lies among the person’s data once it is whole, and starts as the last act of the old one', async () => {
	const others = process.listeners('exit')
	// Parsed twice, because the release is itself a JSON text within the manifest.
	const release = JSON.parse(JSON.parse(manifest('1.1.0')).release)
	const packed = join(userDataDir, 'new.tar.gz')
	await expect(installArchive({ ...release, sha512: 'other' }, packed)).rejects.toThrow('damaged')
	const notPacked = join(userDataDir, 'not-packed')
	writeFileSync(notPacked, 'text')
	// The hash fits the text, so the check for damage passes and the failure comes from unpacking.
	const sha512 = createHash('sha512').update('text').digest('base64')
	await expect(installArchive({ ...release, sha512 }, notPacked)).rejects.toThrow(
		/^The update could not be unpacked: \w/,
	)
	// Neither failure may leave a folder behind or a listener that would act when the process
	// ends.
	expect(readdirSync(versionsDir)).toEqual([])
	expect(process.listeners('exit')).toEqual(others)
	await installArchive(release, packed)
	expect(readFileSync(join(versionsDir, '1.1.0/app.txt'), 'utf8')).toBe('new version')
	const added = process.listeners('exit').filter((listener) => !others.includes(listener))
	expect(added).toHaveLength(1)
	// Removed again, or it would run when the test process itself exits.
	process.off('exit', added[0]!)
})

test('of the older versions only the last that worked is kept, and nothing that has failed or isn’t whole', async () => {
	rmSync(versionsDir, { recursive: true, force: true })
	const older = ['0.9.0', 'worked-0.9.0', '1.0.0-beta.1', 'worked-1.0.0-beta.1', '1.0.0-beta.2', 'worked-0.1.0']
	// The marks are folders here, which is enough because only their existence is checked.
	for (const name of [...older, '1.0.0', '1.1.0', '1.2.0', '.half.part'])
		mkdirSync(join(versionsDir, name), { recursive: true })
	// Of the older versions, 0.9.0 and 1.0.0-beta.1 have both a folder and a mark, and the beta is
	// the newer one, so it stays. 1.0.0-beta.2 is newer still but has no mark. 1.1.0 stays because
	// it is newer than the current version, while 1.2.0 goes as the failed one. The call itself
	// adds `worked-1.0.0`.
	await keepVersions('1.0.0', '1.2.0')
	expect(readdirSync(versionsDir).sort()).toEqual([
		'1.0.0',
		'1.0.0-beta.1',
		'1.1.0',
		'worked-1.0.0',
		'worked-1.0.0-beta.1',
	])
})

test('whoever opens the settings after an update that ended at its start hears of it, after the answer', async () => {
	const events: unknown[] = []
	const service = createUpdateService({ failed: '1.1.0', pushTo: (...event) => void events.push(event) })
	service.getStatus(1)
	// Still empty, because the message waits for `setImmediate` and so comes after the returned
	// status.
	expect(events).toEqual([])
	await vi.waitFor(() => expect(events).toEqual([[1, 'update-error', expect.anything()]]))
})

// Numbers are compared as numbers, so 1.10.0 beats 1.9.9 and beta.10 beats beta.2, though sorting
// as text would say otherwise. A full release beats its own betas, and an equal version isn't
// newer.
test.each([
	['1.10.0', '1.9.9', true],
	['1.0.0', '1.0.0', false],
	['1.0.0', '1.0.0-beta.2', true],
	['1.0.0-beta.10', '1.0.0-beta.2', true],
	['1.0.0-beta.1', '1.0.0', false],
	['0.9.0', '1.0.0', false],
])('%s is newer than %s: %s', (candidate, current, expected) => {
	expect(isNewerVersion(candidate, current)).toBe(expected)
})
