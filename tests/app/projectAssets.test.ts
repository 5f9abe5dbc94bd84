/*
 * Opens a board whose script is at its assets stage and has covers made for what the script
 * mentions. A text model first writes a description, and an image model then draws the cover. One
 * test kills the app halfway and counts the pictures drawn afterwards, and the other leaves the
 * models unreachable. Board and script are written to the user data before the app starts.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { openAiImages } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

const shot = {
	...{ number: 1, desc: 'Rain', durationSec: 4, shotType: 'ws', movement: 'pan', lens: null },
	...{ characters: ['林晚', '陈默'], dialogue: [], narration: [], props: ['灯'] },
}
const scene = (index: number, heading: string) => ({
	...{
		index,
		heading,
		summary: '',
		location: heading,
		characters: ['林晚'],
		timeOfDay: 'DAY',
		beats: [],
		shots: [shot],
	},
})
/**
 * Both scenes use the same shot, and names that repeat count once: two characters, one prop and
 * the two headings as places give the 5 assets that the tests expect.
 */
const script = {
	...{ id: 's', createdAt: 1, updatedAt: 1, rawText: '灯塔' },
	result: { title: '', scenes: [scene(0, '灯塔'), scene(1, '码头')] },
}
const board = {
	nodes: [
		{
			...{ id: 'script', type: 'script', label: '分镜板', layerId: 'main' },
			...{ x: 40, y: 60, width: 760, height: 560, data: { stage: 'assets' } },
		},
	],
	edges: [],
	layers: [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }],
}

interface StoredEntity {
	name: string
	cover: string | null
	description: string | null
}

test('one press gives all characters, places and props a cover; a killed app only has to make the missing ones', {
	timeout: 120_000,
}, async () => {
	const apiKey = 'key-1'
	const images = openAiImages({ apiKey })
	let drawn = 0
	let most = 2
	const vendor = await startVendor(chatCompletions({ apiKey, reply: () => 'A lighthouse keeper' }), (request) => {
		const answer = images(request)
		// Counts only image requests. With most at 2 the first two pictures come at once and the
		// third waits 60 seconds, so progress stays at 2/5 until the kill.
		return answer && { ...answer, afterMs: ++drawn > most ? 60_000 : 0 }
	})
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', {
		...{ id: 'openai', type: 'openai', apiHost: vendor.url, apiKey },
		models: [
			{ modelId: 'gpt-4o', caps: ['Text'] },
			{ modelId: 'gpt-image-2.6-flare', caps: ['Image'] },
		],
	})

	await sees(page, '5 个资产还没有封面')
	await press(page, '一键生成封面')
	await sees(page, '2/5')
	// Leaving the tab and coming back must not lose the progress or stop the work.
	await press(page, '② 分镜', 'tab')
	await sees(page, '2 场 / 2 镜')
	await press(page, '③ 资产', 'tab')
	await sees(page, '2/5')
	app.process.kill('SIGKILL')
	await app.exit

	most = Number.POSITIVE_INFINITY
	// Pictures that were requested but never delivered before the kill are already in drawn, so
	// the count has to start again from here.
	const drawnBefore = drawn
	const restarted = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await press(restarted, '③ 资产', 'tab')
	await sees(restarted, '3 个资产还没有封面')
	await press(restarted, '一键生成封面')
	await sees(restarted, '所有资产都有封面')
	// Two of the five covers were stored before the kill. More than 3 new requests would mean that
	// finished ones were drawn again.
	expect(drawn - drawnBefore).toBe(3)
	const assets = await call<Record<string, StoredEntity>>(restarted, 'project.getAssets', { projectId: 'default' })
	expect(
		Object.values(assets)
			.map(({ name }) => name)
			.sort(),
	).toEqual(['林晚', '灯', '灯塔', '码头', '陈默'].sort())
	// The text model's reply is stored as the description, and the cover is an asset of the app
	// and not the vendor's address.
	for (const { cover, description } of Object.values(assets)) {
		expect([description, cover]).toEqual(['A lighthouse keeper', expect.stringMatching(/^vellora-asset:/)])
	}
})

test('while the text model is off, people read why their covers wait, and can cancel them', async () => {
	const userData = newUserData()
	settleUser(userData, board)
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
	const { page } = await openCanvas(userData)
	const models = (modelId: string, cap: string) => [{ modelId, caps: [cap] }]
	const [writer, painter] = [models('qwen3:8b', 'Text'), models('gpt-image-2.6-flare', 'Image')]
	// Nothing listens at this port.
	const apiHost = 'http://127.0.0.1:65535'
	await call(page, 'providers.upsert', { id: 'ollama', type: 'ollama', apiHost, models: writer })
	await call(page, 'providers.upsert', { id: 'openai', type: 'openai', apiHost, apiKey: 'key-1', models: painter })
	await press(page, '一键生成封面')
	// The message names the address that refused, and the covers go on waiting instead of failing,
	// which is why there is still something to cancel.
	await sees(page, '127.0.0.1:65535 拒绝连接')
	await press(page, '取消')
	// After canceling, all five count as missing again, so the button can be pressed anew.
	await sees(page, '5 个资产还没有封面')
})
