import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const PAGES = ['小屋', '脚印', '市集']
const shot = {
	...{ durationSec: 4, shotType: 'ws', movement: 'static', lens: null, number: 1 },
	...{ characters: ['小满'], dialogue: [], narration: [], props: [] },
}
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

test("the pages of a book are drawn after its hero's own picture, without a film", async () => {
	const vendor = await startVendor(seedream({ apiKey: 'key' }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const { page } = await openCanvas(userData)
	const model = { modelId: 'doubao-seedream-5-5-261028', caps: ['Image'], maxRefImages: 2 }
	const provider = { id: 'doubao', type: 'doubao', apiHost: `${vendor.url}/api/v3`, apiKey: 'key' }
	await call(page, 'providers.upsert', { ...provider, models: [model] })

	await press(page, '小满')
	await press(page, '设定图')
	const drawing = join(userData, 'drawing.png')
	writeFileSync(drawing, PICTURE.png)
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传图片')])
	await chooser.accept([drawing])
	await page.waitForSelector('[aria-label="当前为默认封面"]')

	await press(page, '④ 镜头', 'tab')
	await press(page, '全部场景')
	await press(page, '批量生成')
	await page.locator('::-p-text(只要图片)').click()
	await sees(page, '批量生成图片')
	await press(page, '确认生成')
	await page.waitForSelector('[role="dialog"]', { hidden: true })
	await expect
		.poll(() => vendor.requests.map(({ body }) => [body.prompt, typeof body.image]).toSorted())
		.toEqual(PAGES.map((name) => [`小满看见${name}, WS`, 'string']).toSorted())
})
