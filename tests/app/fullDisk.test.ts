/*
 * Checks that typed text survives when the app can't write its files. The tests compare three
 * things: what the page shows, what the canvas files on the disk hold, and what the app asks or
 * reports. `fillDisk` takes the room away from a running app and returns the function that gives
 * it back. Where the app asks by a system dialog, a script takes the dialog's place and waits
 * until the test answers. The last test starts with no room at all, before the browser is there.
 */
import { existsSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { attach, BUILT_APP, fillDisk, newUserData, openCanvas, processesOf, spawnApp } from './startApp'

const SAVE_FAILED = '保存失败，改动可能丢失'

/** Starts the app with two canvases that each have a text. */
async function startWithTexts(env: Record<string, string> = {}) {
	const userData = newUserData()
	const layer = { id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }
	const place = { x: 300, y: 200, width: 280, height: 180, layerId: 'main' }
	const textOf = (id: string) => ({ ...place, id, type: 'note', label: 'Text', data: { text: 'Once' } })
	// The files below are written after this and before the app starts, so that it opens with
	// these two canvases.
	settleUser(userData)
	const canvases = ['Dawn', 'Dusk'].map((name) => ({ id: name, name, createdAt: 1 }))
	const projects = [{ id: 'p', name: 'Film', createdAt: 1, canvases }]
	const write = (name: string, value: unknown) => writeFileSync(join(userData, name), JSON.stringify(value))
	write('projects-and-canvases.json', { projects, activeProjectId: 'p', activeCanvasId: 'Dawn', updatedAt: 1 })
	// The text node has the id of its canvas, so finding the node Dawn proves that the canvas Dawn
	// is showing.
	for (const { id } of canvases) write(`canvas-${id}.json`, { nodes: [textOf(id)], edges: [], layers: [layer] })

	const { app, page } = await openCanvas(userData, { ...env })
	// Reads the file itself, not the state in the app. It throws if the file isn't whole JSON, so
	// a half-written file fails the test.
	const storedText = (canvas: string): string =>
		JSON.parse(readFileSync(join(userData, `canvas-${canvas}.json`), 'utf8')).nodes[0].data.text
	return { app, page, storedText }
}

async function openText(page: Page, canvas = 'Dawn'): Promise<void> {
	// The double click opens the text for editing. End then puts the caret behind "Once", so that
	// typing adds to it.
	await page.locator(`[data-node-id="${canvas}"] .node-box`).click({ count: 2 })
	await page.waitForSelector(`[data-text-node-id="${canvas}"]:focus`)
	await page.keyboard.press('End')
}

async function showCanvas(page: Page, name: string): Promise<void> {
	await page.click('[data-canvas-name]')
	await press(page, name)
	await page.keyboard.press('Escape')
	// The name in the menu isn't enough. The wait for the node makes sure that the canvas has
	// really changed before anything is typed.
	await page.waitForSelector(`${OPEN_CANVAS} [data-node-id="${name}"]`)
}

test('who types without a pause loses no more than the last seconds', async () => {
	const { page, storedText } = await startWithTexts()
	await openText(page)
	await page.keyboard.type(' upon a time there was a film', { delay: 150 })
	// 29 letters at 150 ms take more than four seconds, and the file is read right after the last
	// one. A save that waits for a pause in the typing would still have left "Once" there.
	expect(storedText('Dawn')).toMatch(/^Once upon/)
})

test('what is edited while the disk is full is saved by itself, also on a canvas that was left', async () => {
	const { app, page, storedText } = await startWithTexts()
	const free = fillDisk(app)
	await openText(page)
	await page.keyboard.type(' at dawn')
	await sees(page, SAVE_FAILED)
	await showCanvas(page, 'Dusk')
	await openText(page, 'Dusk')
	await page.keyboard.type(' at dusk')
	await showCanvas(page, 'Dawn')
	await sees(page, 'Once at dawn')
	// Failed saves must leave the old files whole, and the page must have kept both edits in the
	// meantime.
	expect([storedText('Dawn'), storedText('Dusk')]).toEqual(['Once', 'Once'])
	await sees(page, SAVE_FAILED)
	free()
	// Nobody types or clicks after the room is back, so the app has to try again by itself, for
	// Dusk as well, which isn't showing.
	await vi.waitFor(
		() => expect([storedText('Dawn'), storedText('Dusk')]).toEqual(['Once at dawn', 'Once at dusk']),
		10_000,
	)
	// The warning has to go once everything is saved.
	await page.waitForFunction((text) => !document.body.textContent?.includes(text), {}, SAVE_FAILED)
})

/** Replaces the dialogs of the system. Each question makes a folder. Deleting the folder answers "Try again". */
const DIALOG = `#!/bin/sh
mkdir "$0.question"
while [ -e "$0.question" ]; do sleep 0.05; done
exit 1`

function questions() {
	const helpers = newUserData()
	// The script needs the permission to run, and its folder stands first in PATH.
	writeFileSync(join(helpers, 'zenity'), DIALOG, { mode: 0o700 })
	const question = join(helpers, 'zenity.question')
	return {
		env: { PATH: `${helpers}:${process.env.PATH}` },
		/** Tries again in vain, then once more after `free` has made room. */
		async tryAgain(free: () => void) {
			// In the first round the folder goes while the disk is still full, so the app fails
			// and must ask again. In the second the room comes first, because removing the folder
			// lets the app go on at once.
			for (const isFull of [true, false]) {
				await vi.waitFor(() => expect(existsSync(question)).toBe(true), 20_000)
				if (!isFull) free()
				rmdirSync(question)
			}
		},
	}
}

test('quitting while the disk is full asks first, and saves once there is room', async () => {
	const { env, tryAgain } = questions()
	const { app, page, storedText } = await startWithTexts(env)
	const free = fillDisk(app)
	await openText(page)
	await page.keyboard.type(' and again')
	// Not awaited here: the app can't end before the questions are answered, so waiting now would
	// block the test.
	const ended = app.quit()
	await tryAgain(free)
	expect(await ended).toBe(0)
	expect(storedText('Dawn')).toBe('Once and again')
})

test('on a full disk the browser starts only once there is room, because it would delete what the pages have stored', async () => {
	const userData = newUserData()
	settleUser(userData)
	const { env, tryAgain } = questions()
	// A limit of zero bytes per file holds from the very start. The colon without a second number
	// sets just the soft limit, so it can be raised again later.
	const program = ['prlimit', '--fsize=0:', ...BUILT_APP]
	const app = spawnApp({ userData, env: { ...SETTLED_ENV, ...env }, args: ['--remote-debugging-port=0'], program })
	await tryAgain(() => {
		// At the second question no process may be using this user data yet. The function that
		// `fillDisk` returns is called at once, as the app has been without room since its start
		// and only needs it back.
		expect(processesOf(userData)).toEqual([])
		fillDisk(app)()
	})
	// The app was started without a connection to its pages, so the test finds it by its user
	// data.
	const page = await (await attach(userData)).page()
	await page.waitForSelector(OPEN_CANVAS)
})
