import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type JobSummary, newUuid } from '#shared'
import { answerDialogs } from './answerDialogs'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { storeJob } from './storeJob'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const picture = (id: string, x: number) => ({
	id,
	type: 'image',
	label: id,
	x,
	y: 0,
	width: 240,
	height: 240,
	data: {},
})

async function generate(page: Page, nodeId: string): Promise<void> {
	await page.locator(`[data-node-id="${nodeId}"]`).click()
	await page.locator('.prompt-bar textarea').click()
	await page.keyboard.type(nodeId)
	await page.keyboard.press('Enter')
	await page.waitForSelector('.prompt-bar textarea', { hidden: true })
}

test('pictures that ended while another canvas was open survive "clear all", one of them after a second try', async () => {
	const apiKey = 'key-1'
	const draw = seedream({ apiKey })
	const vendor = await startVendor((request) => {
		const answer = draw(request)
		return answer && { ...answer, afterMs: request.body?.prompt === 'slow' ? 4000 : 0 }
	})
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, { nodes: [picture('slow', 0), picture('refused', 400)], edges: [] })
	const { app, page: canvas } = await openCanvas(userData)
	const apiHost = `${vendor.url}/api/v3`
	await call(canvas, 'providers.upsert', { id: 'o', type: 'doubao', apiKey, apiHost, isDefault: true })

	vendor.answerNext({ status: 400, body: { error: { message: 'Too colourful' } } })
	await generate(canvas, 'refused')
	await sees(canvas, 'Too colourful')
	await generate(canvas, 'slow')
	await call(canvas, 'canvas.canvas.create', { projectId: 'default-project', name: 'Second' })
	await canvas.waitForSelector('[data-node-id="slow"]', { hidden: true })

	await press(canvas, '任务记录')
	const records = await app.page('records')
	await press(records, '重试')
	const jobs = async () => (await call<{ rows: JobSummary[] }>(records, 'jobs.summarize', {})).rows
	const statuses = async () => (await jobs()).map(({ status }) => status)
	await vi.waitFor(async () => expect(await statuses()).toEqual(['completed', 'completed']), { timeout: 20_000 })
	await press(records, '全部清除')
	await records.locator('[data-slot=confirm] ::-p-text(全部清除)').click()
	await sees(records, '保留了 2 条记录')

	await press(records, '定位')
	for (const id of ['slow', 'refused']) {
		await canvas.waitForFunction(
			(id) => document.querySelector<HTMLImageElement>(`[data-node-id="${id}"] img`)?.naturalWidth,
			{ timeout: 20_000 },
			id,
		)
	}
	await canvas.waitForSelector('[data-node-id] ::-p-text(重试)', { hidden: true })
	// Waits until the board file is written, because the results could be lost before.
	const board = () => JSON.parse(readFileSync(join(userData, 'canvas-default-canvas.json'), 'utf8'))
	const taken = { data: { status: 'completed' } }
	await vi.waitFor(() => expect(board().nodes).toMatchObject([taken, taken]), { timeout: 15_000 })
	await press(records, '全部清除')
	await records.locator('[data-slot=confirm] ::-p-text(全部清除)').click()
	await sees(records, '没有记录')
}, 120_000)

test('what a node had made that is gone since is saved from its record, and gets a node again', async () => {
	const userData = newUserData()
	settleUser(userData, { nodes: [], edges: [] })
	const fileId = newUuid()
	const assetUrl = `vellora-asset://asset/${fileId}.png`
	mkdirSync(join(userData, 'assets'))
	writeFileSync(join(userData, 'assets', `${fileId}.png`), PICTURE.png)
	await storeJob(userData, {
		...{ id: 'j', type: 'image_gen', status: 'completed', nodeId: 'gone', input: { prompt: 'A fox' } },
		result: { assetUrl, fileId, mimeType: 'image/png' },
	})
	const dialogs = answerDialogs()
	const { app, page: canvas } = await openCanvas(userData, { PATH: dialogs.path })
	await press(canvas, '任务记录')
	const records = await app.page('records')
	await records.locator('li [aria-expanded]').click()

	const saved = join(userData, 'saved.png')
	dialogs.choose(saved)
	await press(records, '另存为…')
	await sees(records, `已保存到 ${saved}`)
	expect(dialogs.asked()).toContain('/A fox.png')
	expect(readFileSync(saved).equals(PICTURE.png)).toBe(true)

	await press(records, '插入到画布')
	await canvas.waitForSelector(`[data-node-id] img[src^="${assetUrl}"]`)
}, 60_000)
