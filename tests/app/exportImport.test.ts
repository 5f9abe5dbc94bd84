/*
 * Exports boards to files, shares one and imports files again, all through the export window. The
 * canvas page holds the board, and inExport opens the second window, acts in it and waits for it
 * to close. The downloads folder lies within the test's own user data, so what is written can be
 * listed and parsed. Imports that fail or lack an asset leave the window open for the next try.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import { type Board, DEFAULT_LAYERS } from '#shared'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'

const SIGNED = 'https://films.tos-cn-beijing.volces.com/cat.png?X-Tos-Expires=604800&X-Tos-Signature=ab'
/**
 * Places twenty nodes in a row: index 21 lies at x 220 and y 120. With 20,000 characters in each
 * node, a board of 300 makes a file of more than six million.
 */
const boardOf = (name: string, count: number): Board => ({
	nodes: Array.from({ length: count }, (_, index) => ({
		...{ id: `${name}${index}`, type: 'note', label: `${name} ${index}`, description: 'x'.repeat(20_000) },
		...{ x: (index % 20) * 220, y: Math.floor(index / 20) * 120, width: 200, height: 100, layerId: 'layer-main' },
		data: { imageUrl: SIGNED },
	})),
	edges: [],
	layers: [...DEFAULT_LAYERS],
})

test('boards leave the app as whole files, come back from them, and are shared without what is private', async () => {
	const userData = newUserData()
	settleUser(userData, boardOf('first', 300))
	const home = join(userData, 'home')
	const downloads = join(home, '下载')
	// Only home is made here. The downloads folder is left for the app to create.
	mkdirSync(home)
	writeFileSync(join(home, 'user-dirs.dirs'), `XDG_DOWNLOAD_DIR="${downloads}"`)
	const { app, page: canvas } = await openCanvas(userData, { XDG_CONFIG_HOME: home })
	const option = (page: Page, title: string) => page.locator(`::-p-text(${title})`).click()
	const inExport = async (act: (page: Page) => Promise<void>) => {
		await press(canvas, '导出与导入')
		const page = await app.page('export')
		await act(page)
		await vi.waitFor(() => expect(page.isClosed()).toBe(true), { timeout: 15_000 })
	}
	const pick = async (page: Page, path: string) => {
		// The wait for the file chooser must begin before the click, or the chooser could open
		// unnoticed.
		const [chooser] = await Promise.all([page.waitForFileChooser(), option(page, '导入 JSON 画布文件')])
		await chooser.accept([path])
	}

	const first = join(downloads, 'infinite-canvas-export.json')
	await inExport((page) => option(page, '导出画布 JSON'))
	await sees(canvas, first)
	// Changes the board between two exports. The second file must not replace the first, so both
	// sizes are expected.
	await call(canvas, 'canvas.save', boardOf('second', 200))
	await inExport((page) => option(page, '导出画布 JSON'))
	const files = readdirSync(downloads).map((name) => join(downloads, name))
	const sizes = files.map((path) => JSON.parse(readFileSync(path, 'utf8')).nodes.length)
	expect(sizes.toSorted()).toEqual([200, 300])

	await inExport(async (page) => {
		await option(page, '分享到画廊')
		await sees(page, 'pin: ')
		const names = readdirSync(downloads).filter((name) => name.startsWith('gallery-share-'))
		const [picture, workflow] = names.toSorted().map((name) => readFileSync(join(downloads, name)))
		expect(names).toHaveLength(2)
		expect(picture!.subarray(1, 4).toString()).toBe('PNG')
		expect(workflow!.toString()).not.toContain('Signature')
		// The pin on the page starts with the first 12 hex digits of the hash of the workflow file
		// as it lies on the disk.
		await sees(page, createHash('sha256').update(workflow!).digest('hex').slice(0, 12))

		const broken = join(home, 'broken.json')
		writeFileSync(broken, JSON.stringify({ ...boardOf('broken', 1), nodes: 'none' }))
		await pick(page, broken)
		await sees(page, 'JSON 导入失败')
		const elsewhere = join(home, 'elsewhere.json')
		const [node] = boardOf('elsewhere', 1).nodes
		writeFileSync(
			elsewhere,
			JSON.stringify({ nodes: [{ ...node, data: { videoUrl: 'vellora-asset://asset/cat.mp4' } }], edges: [] }),
		)
		await pick(page, elsewhere)
		await sees(page, '本机缺少 1 个')
		// This import succeeds and closes the window, which inExport is waiting for.
		await pick(page, first)
	})
	await canvas.waitForSelector('[data-node-id^="first"]')
	expect(await call<Board>(canvas, 'canvas.load', {})).toMatchObject({
		nodes: { length: 300 },
		layers: DEFAULT_LAYERS,
	})
}, 120_000)
