import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { Board, CanvasNode } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { startPublishSites } from './vendors/publishSites'
import { signInAs } from './webAccount'

const board = {
	nodes: [
		{
			...{ id: 'film', type: 'video', label: 'Film', x: 0, y: 0, width: 320, height: 180 },
			data: { videoUrl: 'vellora-asset://asset/film.mp4' },
		},
		{ id: 'post', type: 'publish', label: 'Post', x: 420, y: 0, width: 460, height: 640, data: {} },
	],
	edges: [{ id: 'wire', sourceId: 'film', targetId: 'post' }],
}
const NAMES = ['mei', 'lin', 'wu']

/** Adds an account in the settings, and signs it in in the window that opens. */
async function addAccount(settings: Page, userData: string, name: string): Promise<void> {
	await settings.locator('[aria-label="账号名称"]').fill(name)
	await settings.locator('form button[type=submit]').click()
	await signInAs(name, userData)
	await sees(settings, `已登录 · ${name}`)
}

test('a film goes to each account once, though the app is killed on the way', async () => {
	const sites = await startPublishSites()
	const userData = newUserData()
	settleUser(userData, board)
	mkdirSync(join(userData, 'assets'))
	writeFileSync(join(userData, 'assets/film.mp4'), 'a film')
	const open = async () => {
		const { app, page: canvas } = await openCanvas(userData, { ...sites.env })
		return { ...app, canvas }
	}
	const postedBy = () => sites.posts.map(({ account }) => account)

	const first = await open()
	await press(first.canvas, '打开账号中心')
	const settings = await first.page('settings')
	await settings.locator('summary').click()
	for (const name of NAMES) await addAccount(settings, userData, name)

	for (const name of NAMES) await first.canvas.locator(`button[aria-pressed=false]::-p-text(${name})`).click()
	await first.canvas.locator('[aria-label="标题"]').fill('Rain')
	sites.silent.add('lin')
	await press(first.canvas, '发布')
	await vi.waitFor(() => expect(postedBy()).toEqual(['mei', 'lin']), 180_000)
	first.process.kill('SIGKILL')
	await first.exit

	const { canvas: page } = await open()
	await sees(page, '已发布')
	await sees(page, '内容可能已经提交')
	await press(page, '发布')
	await vi.waitFor(() => expect(postedBy()).toEqual(['mei', 'lin', 'wu']), 180_000)
	await page.waitForFunction(() => document.body.textContent.split('已发布').length === 3, { timeout: 180_000 })
	await press(page, '发布')
	await sees(page, '再次发布到 lin (抖音)？')
	await press(page, '取消')

	// A new node knows nothing of these posts, but the records do.
	const { nodes, ...others } = await call<Board>(page, 'canvas.load', {})
	const [film, post] = nodes as [CanvasNode, CanvasNode]
	const { publishAccounts } = post.data as { publishAccounts: string[] }
	const fresh = { ...post, id: 'new', data: { title: 'Rain', publishAccounts: publishAccounts.slice(2) } }
	await call(page, 'canvas.save', { ...others, nodes: [film, fresh], edges: [{ ...others.edges[0], targetId: 'new' }] })
	await page.waitForSelector('[data-node-id="new"]')
	await press(page, '发布')
	await sees(page, '再次发布到 wu (抖音)？')
	expect(postedBy()).toHaveLength(3)
}, 900_000)
