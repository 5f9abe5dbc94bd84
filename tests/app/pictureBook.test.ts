/*
 * Makes a picture book of three scenes with one shot each, and checks which reference picture goes
 * along with each order. The hero first gets a red picture and all pages are drawn, then a blue
 * one and all pages are ordered again. A local server records the orders, and their count and
 * sequence carry the checks, so the first three have to be complete before the blue picture is
 * brought in.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const PAGES = ['小屋', '脚印', '市集']
const shot = {
	...{ durationSec: 4, shotType: 'ws', movement: 'static', lens: null, number: 1 },
	...{ characters: ['小满'], dialogue: [], narration: [], props: [] },
}
/**
 * Each page has a different description, so that its order can be told by the prompt: the first
 * one becomes "小满看见小屋, WS".
 */
const scenes = PAGES.map((heading, index) => ({
	...{ index, heading, summary: '', location: heading, characters: ['小满'], timeOfDay: 'DAY', beats: [] },
	shots: [{ ...shot, desc: `小满看见${heading}` }],
}))
const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: '', result: { title: '', scenes } }
const node = { id: 'script', type: 'script', label: 'Board', layerId: 'main', x: 80, y: 60, width: 900, height: 640 }
const board = {
	nodes: [{ ...node, name: '会唱歌的树', data: { stage: 'assets' } }],
	edges: [],
	layers: [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }],
}

/** The photo of a child. */
const faceOf = (background: string) =>
	sharp({ create: { width: 64, height: 48, channels: 3, background } })
		.png()
		.toBuffer()

test("the pages of a book are drawn after its hero's own picture, without a film, and all anew for the next child", async () => {
	const vendor = await startVendor(seedream({ apiKey: 'key' }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const { page } = await openCanvas(userData)
	const model = { modelId: 'doubao-seedream-5-5-261028', caps: ['Image'], maxRefImages: 2 }
	const provider = { id: 'doubao', type: 'doubao', apiHost: `${vendor.url}/api/v3`, apiKey: 'key' }
	await call(page, 'providers.upsert', { ...provider, models: [model] })

	const bring = async (face: string) => {
		const drawing = join(userData, `${face}.png`)
		writeFileSync(drawing, await faceOf(face))
		// The wait for the file chooser has to begin before the click that opens it, or the
		// chooser could be missed. Promise.all starts both in this order.
		const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传图片')])
		await chooser.accept([drawing])
	}
	// Counts over the whole test: entries 0 to 2 belong to the red picture, 3 to 5 to the blue
	// one.
	const orders = () => vendor.requests.filter(({ method }) => method === 'POST')

	await press(page, '小满')
	await press(page, '设定图')
	await bring('red')
	await page.waitForSelector('[aria-label="当前为默认封面"]')
	await press(page, '④ 镜头', 'tab')
	await press(page, '全部场景')
	await press(page, '批量生成')
	await page.locator('::-p-text(只要图片)').click()
	await sees(page, '批量生成图片')
	await press(page, '确认生成')
	await page.waitForSelector('[role="dialog"]', { hidden: true })
	// Both sides are sorted, because the pages may be ordered in any sequence. The type string
	// shows that one reference goes along, not a list.
	await expect
		.poll(() =>
			orders()
				.map(({ body }) => [body.prompt, typeof body.image])
				.toSorted(),
		)
		.toEqual(PAGES.map((name) => [`小满看见${name}, WS`, 'string']).toSorted())
	// Six images are expected for three pages, two in the article of each shot.
	await vi.waitFor(async () => expect(await page.$$('article img')).toHaveLength(2 * PAGES.length), 20_000)

	await press(page, '③ 资产', 'tab')
	await press(page, '小满')
	await press(page, '生成 / 管理“设定图”')
	await bring('blue')
	await page.keyboard.press('Escape')
	await press(page, '设为默认封面')
	await press(page, '④ 镜头', 'tab')
	await press(page, '批量生成')
	const ticked = () => page.$eval('[role="dialog"] b', (count) => count.textContent)
	// Shots that already have a picture are not ticked by themselves, so drawing them anew takes a
	// choice by the user.
	expect(await ticked()).toBe('0')
	await press(page, '全选')
	expect(await ticked()).toBe('3')
	// Refuses one of the three new orders. It still counts as an order below, but brings no new
	// picture.
	vendor.answerNext({
		status: 400,
		body: { error: { code: 'OutputImageSensitiveContentDetected', message: 'A knife' } },
	})
	await press(page, '确认生成')
	await page.waitForSelector('[role="dialog"]', { hidden: true })
	// Three red and three blue orders make six. A refused order that was sent again would make
	// seven.
	await expect.poll(() => orders().length).toBe(2 * PAGES.length)
	const colours = orders().map(async ({ body }) => {
		// The reference is a data URL, so the base64 text begins after its comma. The dominant
		// colour of a plain image is its background: more red than blue means the first child.
		const { dominant } = await sharp(Buffer.from(body.image.split(',')[1], 'base64')).stats()
		return dominant.r > dominant.b ? 'red' : 'blue'
	})
	expect(await Promise.all(colours)).toEqual(['red', 'red', 'red', 'blue', 'blue', 'blue'])
	// The page keeps the picture of the other child.
	await sees(page, '首帧未能生成')
})
