/*
 * Checks that the app can be closed while something is still pending: pictures in the making in
 * the first test, a locked keyring in the second. The first test closes the window with one job at
 * the vendor and two waiting, opens it again through a second start, quits for good and lets a new
 * run finish the work. The room object is shared with the vendor: the test reads from it what was
 * accepted and changes how much fits in.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, orderFor } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, spawnApp, startApp } from './startApp'
import { crowded, type Room } from './vendors/crowded'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

test('who closes the app while a picture is made gets it, and those behind it, and pays for each once', async () => {
	const apiKey = 'key-1'
	// With a single place the vendor accepts one job and turns the others away, so the list of
	// taken jobs shows what has to be paid for.
	const room: Room = { places: 1, taken: [], working: 0 }
	const vendor = await startVendor(crowded(seedream({ apiKey }), room, { workMs: 15_000, isSlow: true }))
	onTestFinished(vendor.close)
	const ids = ['cat', 'dog', 'owl']
	const userData = newUserData()
	// Two rows keep the clicks apart. A second click at the same place would count as a double click on the first node.
	const places = ids.map((id, index) => ({ id, x: index * 260, y: (index % 2) * 300 }))
	const nodes = places.map((place) => ({ ...place, type: 'image', width: 240, height: 240, data: {} }))
	settleUser(userData, { nodes, edges: [] })
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'ark', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })
	for (const id of ids) await orderFor(page, id, id)
	await vi.waitFor(() => expect(vendor.requests.length).toBeGreaterThan(2), 5000)
	await page.close()

	// If the app is started again while it is still closing, its window opens at once.
	expect(await spawnApp({ userData, env: SETTLED_ENV }).exit).toBe(0)
	const again = await app.page()
	await again.waitForSelector(OPEN_CANVAS)
	expect(room.working).toBe(1)
	await again.keyboard.down('Control')
	// The app may be gone before the key press is confirmed, so a rejected promise is ignored
	// here. The exit code below is what counts.
	again.keyboard.press('q').catch(() => {})
	expect(await app.exit).toBe(0)
	expect(room.taken.map(({ prompt }) => prompt)).toEqual(['cat'])

	room.places = 2
	const later = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await later.waitForSelector('[data-node-id="cat"] img', { timeout: 10_000 })
	for (const id of ids) await later.waitForSelector(`[data-node-id="${id}"] img`, { timeout: 30_000 })
	// The ids are already in alphabetical order, so the sorted prompts can be compared directly. A
	// picture that was ordered twice would appear as a fourth entry.
	expect(room.taken.map(({ prompt }) => prompt).sort()).toEqual(ids)
}, 120_000)

/** Replaces the system's keyring by one that waits for a password. Like the real one, it waits in a thread. */
const LOCKED_KEYRING = `
const modules = require('node:module')
const load = modules._load
const waiting = () => require('node:fs').promises.readFile(__dirname + '/password')
modules._load = (name, ...rest) =>
	name === '@napi-rs/keyring' ? { AsyncEntry: function () { this.getPassword = waiting } } : load(name, ...rest)
`

test('while the system waits for the password of its keyring, people see their board and can close the app', async () => {
	const userData = newUserData()
	settleUser(userData)
	const signIn = join(userData, 'auth.json')
	writeFileSync(signIn, JSON.stringify({ ...JSON.parse(readFileSync(signIn, 'utf8')), encrypted: true }))
	// Opening a named pipe for reading blocks until someone opens it for writing. Nobody does, so
	// the password never arrives.
	execFileSync('mkfifo', [join(userData, 'password')])
	const keyring = join(userData, 'keyring.cjs')
	writeFileSync(keyring, LOCKED_KEYRING)
	// The option makes Node load the replacement before the app's own code, so a later request for
	// the keyring module gets it.
	const env = { VELLORA_FORCE_UNPROTECTED_SECRETS: '', NODE_OPTIONS: `--require=${keyring}` }
	const { app, page } = await openCanvas(userData, env)
	await page.close()
	// There is no check after this line: if the app hangs on the keyring, the test runs into its
	// time limit.
	await app.exit
})
