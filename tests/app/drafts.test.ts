import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ScriptRecord } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { minimaxVideo } from './vendors/minimaxVideo'
import { readScene } from './vendors/sceneReader'
import { startVendor } from './vendors/startVendor'

const sceneOf = (index: number): string => {
	const lines = Array.from({ length: 6 }, (_, line) =>
		index % 2 ? `第${line}个人走过门口${index}。` : `Person ${line} looks at the street, ${index}.`,
	)
	const heading = index % 2 ? `第${index + 1}场 门口${index} 夜 内` : `${index + 1} INT. HOUSE ${index} - DAY`
	return [heading, ...lines].join('\n')
}
const scenes = Array.from({ length: 12 }, (_, index) => sceneOf(index))
const screenplay = (parts: string[]) => `THE LIGHTHOUSE\nby Mei\n\n${parts.join('\n\n')}`

const node = { layerId: 'main', x: 80, y: 60, width: 900, height: 640, data: { rawText: screenplay(scenes) } }
const board = {
	nodes: [{ ...node, id: 'script', type: 'script', label: 'Board' }],
	edges: [],
	layers: [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }],
}

async function write(page: Page, text: string): Promise<void> {
	await press(page, '① 解析', 'tab')
	const field = await page.waitForSelector('textarea[aria-label="剧本"]')
	await field!.click()
	await page.keyboard.down('Control')
	await page.keyboard.press('a')
	await page.keyboard.up('Control')
	await page.keyboard.sendCharacter(text)
}

const readFrames = (page: Page) =>
	call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })

/** The films of the scenes as they stand now, by what each scene's first line says. */
async function filmsInOrder(page: Page): Promise<string[]> {
	const [{ result }, frames] = await Promise.all([
		call<ScriptRecord>(page, 'scripts.latestForProject', { projectId: 'default' }),
		readFrames(page),
	])
	return result.scenes.map(({ index, shots }) => {
		const films = shots.map(({ number }) => frames[filmKey(index, number!)] ?? 'none')
		return films.join(' ')
	})
}

const filmKey = (index: number, shot: number) =>
	`EP01-S${String(index + 1).padStart(2, '0')}-${String(shot).padStart(3, '0')}:-1`

test('the next draft reads two scenes of twelve; all others keep their films, also one that is still being made', {
	timeout: 120_000,
}, async () => {
	const reader = await startVendor(chatCompletions({ apiKey: 'key', reply: readScene }))
	const films = await startVendor(minimaxVideo({ apiKey: 'key' }))
	onTestFinished(reader.close)
	onTestFinished(films.close)
	const userData = newUserData()
	settleUser(userData, board)
	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await page.waitForSelector(OPEN_CANVAS)
	const provider = (id: string, type: string, url: string, models: object[]) =>
		call(page, 'providers.upsert', { id, type, name: id, apiKey: 'key', apiHost: `${url}/v1`, models })
	await provider('reader', 'custom', reader.url, [{ modelId: 'm', caps: ['Text'] }])
	await provider('films', 'minimax', films.url, [])
	await call(page, 'routes.set', { task: 'text', providerId: 'reader', modelId: 'm' })
	await press(page, '智能解析')
	await sees(page, '12 场 / 24 镜')
	expect(reader.requests).toHaveLength(12)

	// All are filmed but the last shot, whose film comes late.
	const keys = scenes.flatMap((_, index) => [filmKey(index, 1), filmKey(index, 2)])
	const late = keys.at(-1)!
	const entries = keys.slice(0, -1).map((key) => ({ key, value: `film of ${key}` }))
	await call(page, 'project.setStoryboardFrames', { projectId: 'default', entries })
	const order = { type: 'video_gen', providerId: 'films', model: 'MiniMax-Hailuo-02', shotId: late.slice(0, -3) }
	await call(page, 'jobs.enqueue', { ...order, prompt: 'A street' })
	const before = await filmsInOrder(page)

	const [a, b, c, d, e, f, g, cut, i, j, ...others] = scenes as [string, ...string[]]
	const added = '内景：塔顶 - 夜\n灯亮了。'
	await write(page, screenplay([a, b!, added, d!, c!, e!, f!, g!, i!, j!.replace('第5个人', '第五个人'), ...others]))
	await press(page, '更新 2 场，移除 1 场')
	await sees(page, '12 场 / 23 镜')
	expect(reader.requests).toHaveLength(14)

	await press(page, '④ 镜头', 'tab')
	await vi.waitFor(async () => expect(await readFrames(page)).toHaveProperty([late]), {
		timeout: 60_000,
		interval: 500,
	})
	const film = (await readFrames(page))[late]!
	const stay = [0, 1, 3, 2, 4, 5, 6, 8, 9, 10, 11].map((at) => before[at]!.replace('none', film))
	const now = await filmsInOrder(page)
	expect(now).toEqual(stay.toSpliced(2, 0, 'none'))
	await press(page, '全部场景')
	await press(page, '批量生成')
	await sees(page, '确认生成')
	expect(await page.$eval('[role="dialog"] b', (count) => count.textContent)).toBe('1')
	await press(page, '取消')

	await write(page, screenplay([a, cut!]))
	await press(page, '更新 1 场，移除 11 场')
	await sees(page, '2 场 / 4 镜')
	expect(await filmsInOrder(page)).toEqual([before[0], before[7]])
	await press(page, '撤销')
	await sees(page, '12 场 / 23 镜')
	expect(await filmsInOrder(page)).toEqual(now)
	expect(reader.requests).toHaveLength(14)
})

test('a parse that was killed in the middle goes on where it was', { timeout: 60_000 }, async () => {
	const readSoon = chatCompletions({ apiKey: 'key', reply: readScene })
	const reader = await startVendor((request) => ({ ...readSoon(request), afterMs: 300 }))
	onTestFinished(reader.close)
	const userData = newUserData()
	settleUser(userData, board)
	const start = async () => {
		const app = await startApp({ userData, env: SETTLED_ENV })
		const page = await app.page()
		await page.waitForSelector(OPEN_CANVAS)
		return { app, page }
	}
	const { app, page } = await start()
	const provider = { id: 'p', type: 'custom', apiKey: 'key', apiHost: `${reader.url}/v1` }
	await call(page, 'providers.upsert', { ...provider, models: [{ modelId: 'm', caps: ['Text'] }] })
	await call(page, 'routes.set', { task: 'text', providerId: 'p', modelId: 'm' })
	await press(page, '智能解析')
	await vi.waitFor(() => expect(reader.requests.length).toBeGreaterThan(6), { timeout: 10_000 })
	app.process.kill('SIGKILL')
	await app.exit

	const asked = reader.requests.length
	const later = (await start()).page
	await press(later, '智能解析')
	await sees(later, '12 场 / 24 镜')
	expect(reader.requests.length - asked).toBe(12 - 6)
})
