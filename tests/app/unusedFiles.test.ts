/*
 * Checks that moving unused files to the bin spares pictures which only the open page still knows
 * of. Four pictures are written: one belongs to a node that is then deleted, one is named in
 * localStorage, one in IndexedDB and one nowhere. Just the last may leave the assets folder. A
 * small gio script, first on the PATH, does the moving, so the test can read the result from an
 * ordinary folder.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { PICTURE } from './vendors/pictures'

/** Sets the clock of the main process 40 days ahead, so that new files count as old. */
const AHEAD = `const { now } = Date; Date.now = () => now() + 40 * 86400000`

test('what only an open page can bring back stays when unused files go to the bin', async () => {
	const userData = newUserData()
	const tools = newUserData()
	const bin = newUserData()
	writeFileSync(join(tools, 'gio'), `#!/bin/sh\nmv "$2" "${bin}/"`, { mode: 0o700 })
	writeFileSync(join(tools, 'ahead.cjs'), AHEAD)
	mkdirSync(join(userData, 'assets'))
	const add = () => {
		const name = `${crypto.randomUUID()}.png`
		writeFileSync(join(userData, 'assets', name), PICTURE.png)
		return name
	}
	const [deleted, templated, inDatabase, unused] = [add(), add(), add(), add()]
	const data = { imageUrl: `vellora-asset://asset/${deleted}` }
	const node = { id: 'cat', type: 'image', x: 0, y: 0, width: 320, height: 180, data }
	settleUser(userData, { nodes: [node], edges: [] })
	const NODE_OPTIONS = `--require ${join(tools, 'ahead.cjs')}`
	const app = await startApp({
		userData,
		env: { ...SETTLED_ENV, NODE_OPTIONS, PATH: `${tools}:${process.env.PATH}` },
	})
	const page = await app.page()
	await page.waitForSelector(OPEN_CANVAS)
	await page.evaluate(
		(templated, inDatabase) => {
			// Encoded twice, so the file name sits inside a JSON string within JSON, between
			// escaped quotes.
			localStorage.setItem('of a plugin', JSON.stringify(JSON.stringify({ templated })))
			return new Promise((resolve) => {
				const opening = indexedDB.open('of a plugin')
				// The record is written during the upgrade, and success fires after that has
				// finished, so the name is stored once the promise resolves.
				opening.onupgradeneeded = () => opening.result.createObjectStore('notes').put({ inDatabase }, 1)
				opening.onsuccess = resolve
			})
		},
		templated,
		inDatabase,
	)
	// Once the node is deleted, its picture is no longer on the canvas, but an undo could still
	// bring it back.
	await page.locator('[data-node-id="cat"]').click({ offset: { x: 9, y: 9 } })
	await page.keyboard.press('Delete')
	await page.waitForSelector('[data-node-id="cat"]', { hidden: true })

	await press(page, '设置')
	const settings = await app.page('settings')
	await press(settings, '画布存储', 'tab')
	await sees(settings, '不再显示在任何地方的文件：1 个')
	await press(settings, '移到回收站')
	await settings.locator('[role=alertdialog] ::-p-aria([name="移到回收站"][role="button"])').click()
	await vi.waitFor(() => expect(readdirSync(bin)).toEqual([unused]))
	await sees(settings, '不再显示在任何地方的文件：0 个')
	// Both lists are sorted because the names are random and the folder has its own order.
	expect(readdirSync(join(userData, 'assets')).toSorted()).toEqual([deleted, templated, inDatabase].toSorted())
})
