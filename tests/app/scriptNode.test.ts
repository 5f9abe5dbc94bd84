/*
 * Works with the script node on the canvas, once from a wired text and once from a stored script.
 * `boardOf` gives both tests the same two nodes with an edge between them and lets them choose the
 * data of the script node. The first test goes through the service and reads the result on the
 * screen. The second needs no service: it edits rows, quits, and reads the storyboard from the
 * disk.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { readScene } from './vendors/sceneReader'
import { startVendor } from './vendors/startVendor'

const screenplay = `内景 灯塔 - 夜
林晚推开门，风灌了进来。
她点亮了灯。

外景 码头 - 日
陈默在等船。`

const layer = { id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }
const place = { layerId: 'main', width: 280, height: 180 }
/**
 * Size fields that follow `...place` win, so the script node is 760 × 560 and the text keeps 280 ×
 * 180.
 */
const boardOf = (data: object) => ({
	nodes: [
		{ ...place, id: 'text', type: 'prompt', label: '剧本', x: 40, y: 140, data: { text: screenplay, mode: 'display' } },
		{ ...place, id: 'script', type: 'script', label: '分镜板', x: 400, y: 60, width: 760, height: 560, data },
	],
	edges: [{ id: 'edge', sourceId: 'text', targetId: 'script' }],
	layers: [layer],
})

test('a wired screenplay becomes scenes and shots with one press; what went wrong is said where it was asked for', async () => {
	const vendor = await startVendor(chatCompletions({ apiKey: 'key-1', reply: readScene }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, boardOf({}))
	const { page } = await openCanvas(userData)
	const provider = { id: 'p', type: 'custom', apiHost: `${vendor.url}/v1`, models: [{ modelId: 'm', caps: ['Text'] }] }
	// The wrong key comes first, so that the error has to appear after the press. The route names
	// the provider by id and needs no change when the key is corrected.
	await call(page, 'providers.upsert', { ...provider, apiKey: 'wrong' })
	await call(page, 'routes.set', { task: 'text', providerId: 'p', modelId: 'm' })

	await press(page, '智能解析')
	await sees(page, 'Incorrect API key provided.')
	await call(page, 'providers.upsert', { ...provider, apiKey: 'key-1' })
	await press(page, '智能解析')
	await sees(page, '2 场 / 2 镜')
	const picture = await page.waitForSelector('[data-node-id="script"] section textarea[aria-label="画面"]')
	// Typed or set text of a textarea is in its `value`, not in the markup, so the field is read
	// in the page.
	expect(await picture!.evaluate((field) => (field as HTMLTextAreaElement).value)).toBe('林晚推开门，风灌了进来。')
})

test('what is typed into a shot is kept, whatever is pressed next; each shot keeps its number', async () => {
	const userData = newUserData()
	const shots = ['Rain', 'Snow', 'Wind'].map((desc, index) => ({
		...{ desc, number: index + 1, durationSec: 4, shotType: 'ws', movement: 'pan', lens: null },
		...{ characters: [], dialogue: [], narration: [], props: [] },
	}))
	const scene = {
		index: 0,
		heading: 'EXT. SEA',
		summary: '',
		location: 'Sea',
		characters: [],
		timeOfDay: 'DAY',
		beats: [],
	}
	const script = {
		id: 's',
		createdAt: 1,
		updatedAt: 1,
		rawText: 'EXT. SEA',
		result: { title: '', scenes: [{ ...scene, shots }] },
	}
	settleUser(userData, boardOf({ stage: 'breakdown', activeScene: 'S01' }))
	// Both files must be on the disk before the canvas opens, as the app is expected to find the
	// script there.
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const { app, page } = await openCanvas(userData)
	const pictures = '[data-node-id="script"] textarea[aria-label="画面"]'
	// The rows are looked up anew for each call, because moving, deleting and inserting change
	// what an index means. `End` puts the cursor behind the present text, so `Rain` becomes `Rain
	// falls`.
	const write = async (index: number, text: string) => {
		await page.waitForSelector(pictures)
		await (await page.$$(pictures))[index]!.click()
		await page.keyboard.press('End')
		await page.keyboard.type(text)
	}
	const stored = () =>
		(
			JSON.parse(readFileSync(join(userData, 'storyboards/default-project.json'), 'utf8')).shots.S01 as typeof shots
		).map(({ number, desc }) => `${number} ${desc}`)

	await write(0, ' falls')
	// Moving the first row down gives Snow, Rain falls, Wind. Deleting row 2 removes Wind, and
	// inserting below row 0 puts an empty row between the other two.
	await (await page.$$('[data-node-id="script"] [aria-label="下移"]'))[0]!.click()
	await (await page.$$('[data-node-id="script"] [aria-label="删除"]'))[2]!.click()
	await (await page.$$('[data-node-id="script"] [aria-label="在下方插入"]'))[0]!.click()
	// Two rows are left after the deletion, so the third is the new one. Typing before it exists
	// would go into the wrong shot.
	await page.waitForFunction((rows) => document.querySelectorAll(rows).length === 3, {}, pictures)
	await write(1, 'Fog')
	// Nothing waits between typing and quitting, so the app has to write the last words while it
	// ends.
	await app.quit()
	// The new shot gets 4 although 3 is free again: the number of a deleted shot is not given to
	// another one, and moving changes none.
	expect(stored()).toEqual(['2 Snow', '4 Fog', '1 Rain falls'])
})
