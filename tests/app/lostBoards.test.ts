/*
 * Checks that boards survive clearing, damaged files and a sudden end of all processes. Each test
 * prepares a user data folder before the app opens it, then looks at the page, the disk or both.
 * Saving takes the app a moment, so checks made while it runs are repeated until they fit.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { type Board, DEFAULT_LAYERS } from '#shared'
import { press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'

/**
 * Twenty nodes to a row: index 23 lands at x 900, y 200. Only `n0` says “Once”; `text` fills the
 * others, so it sets the size of a big board.
 */
const boardOf = (count: number, text: string): Board => ({
	nodes: Array.from({ length: count }, (_, index) => ({
		...{ id: `n${index}`, type: 'note', label: 'Text', data: { text: index === 0 ? 'Once' : text } },
		...{ x: (index % 20) * 300, y: Math.floor(index / 20) * 200, width: 280, height: 180, layerId: 'layer-main' },
	})),
	edges: [],
	layers: [...DEFAULT_LAYERS],
})

const stored = (userData: string): Board =>
	JSON.parse(readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8'))

test('a board that was cleared comes back with one undo, and is on the disk again', async () => {
	const userData = newUserData()
	settleUser(userData, boardOf(10, 'Then'))
	const { page } = await openCanvas(userData)
	const nodesOnDisk = (count: number) => vi.waitFor(() => expect(stored(userData).nodes).toHaveLength(count))
	await press(page, '清空画布')
	await press(page, '清空画布')
	await sees(page, '画布已清空')
	// Waits for the empty board on the disk, so that the ten nodes found later were written by the
	// undo and aren't left from the start.
	await nodesOnDisk(0)
	await page.keyboard.down('Control')
	await page.keyboard.press('z')
	await page.keyboard.up('Control')
	await page.waitForSelector('[data-node-id="n0"]')
	await nodesOnDisk(10)
})

test('a canvas whose file is damaged says where a copy of it is, until that is closed', async () => {
	const userData = newUserData()
	settleUser(userData)
	writeFileSync(join(userData, 'canvas-default-canvas.json'), '{"nodes":[')
	const { page } = await openCanvas(userData)
	const note = await page.waitForSelector('[data-toast]')
	// The toast names the copy within its text; the path is taken from the folder up to the last Z
	// before a space.
	const keptAs = await note!.evaluate((element, folder) => {
		const [path] = new RegExp(`${folder}\\S+Z`).exec(element.textContent ?? '') ?? ['']
		return path
	}, userData)
	expect(readFileSync(keptAs, 'utf8')).toBe('{"nodes":[')
	await press(page, '关闭')
	await page.waitForSelector('[data-toast]', { hidden: true })
	expect(existsSync(keptAs)).toBe(true)
})

test('the app starts with half of each file, and names the copies of all', async () => {
	const userData = newUserData()
	mkdirSync(join(userData, 'storyboards'))
	const film = 'storyboards/default-project'
	const json = ['projects-and-canvases', 'providers', film, `${film}.scripts`]
	const files = [...json.map((name) => `${name}.json`), 'jobs.db'].map((file) => join(userData, file)).sort()
	for (const file of files) writeFileSync(file, '[{"id":"half of what there wa')
	const [text] = boardOf(1, '').nodes
	settleUser(userData, { ...boardOf(0, ''), nodes: ['image', 'script'].map((type) => ({ ...text, id: type, type })) })
	const { page } = await openCanvas(userData)
	// Cutting at `.corrupt-` gives back the path of the damaged file, so the sorted list can be
	// compared with `files`.
	const named = () =>
		page.$$eval('[data-toast] li', (copies) => copies.map((copy) => copy.textContent!.split('.corrupt-')[0]).sort())
	await vi.waitFor(async () => expect(await named()).toEqual(files), 15_000)
})

/** Ends all processes at the same time, as a logout does. */
function endAllProcesses(ofPid: number): void {
	const rows = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n')
	const processes = rows.map((row) => row.trim().split(/\s+/).map(Number) as [number, number])
	const ending = [ofPid]
	// The list grows while it is walked, so children of children are found too: if 10 started 11
	// and 11 started 12, 10 adds 11 and 11 adds 12. It is complete before the first signal,
	// because children of an ended process get another parent.
	for (const parent of ending) ending.push(...processes.flatMap(([pid, of]) => (of === parent ? [pid] : [])))
	for (const pid of ending) {
		try {
			process.kill(pid, 'SIGTERM')
		} catch {
			// The process has already ended together with its parent.
		}
	}
}

async function write(page: Page, text: string): Promise<void> {
	await page.locator('[data-node-id="n0"] .node-box').click({ count: 2 })
	await page.waitForSelector('[data-text-node-id="n0"]:focus')
	await page.keyboard.press('End')
	await page.keyboard.type(text)
}

test('a word written into a board of 10 MB just before a logout is there after the next start', async () => {
	const userData = newUserData()
	settleUser(userData, boardOf(1000, 'x'.repeat(10_000)))
	// Nothing waits between typing and the signals. The second round builds on the first, “Once” +
	// “ upon” + “ a time”, so a word lost in either is missing at the end.
	for (const word of [' upon', ' a time']) {
		const { app, page } = await openCanvas(userData)
		await write(page, word)
		endAllProcesses(app.process.pid!)
		await app.exit
	}
	const { page } = await openCanvas(userData)
	await sees(page, 'Once upon a time')
	expect(stored(userData).nodes).toHaveLength(1000)
}, 120_000)
