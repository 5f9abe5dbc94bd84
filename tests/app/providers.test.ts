import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { JobStore } from '../../main/features/jobs/jobStore'
import { reasonText } from '../../packages/shared'
import { call, orderFor, press, sees } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'
import { minimaxVideo } from './vendors/minimaxVideo'
import { modelList } from './vendors/modelList'
import { startVendor } from './vendors/startVendor'

async function openSettings(userData: string) {
	const app = await startApp({ userData, env: SETTLED_ENV })
	await press(await app.page(), '设置')
	const settings = await app.page('settings')
	await press(settings, 'AI 服务商', 'tab')
	return { ...app, settings }
}

test('a key typed in the settings is tried, brings models and a task, and outlives a killed app', async () => {
	const apiKey = 'sk-the-true-key'
	const vendor = await startVendor(modelList('openai', apiKey, ['gpt-image-2.6-flare', 'painter-image-flux']))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const stored = (name: string) => JSON.parse(readFileSync(join(userData, name), 'utf8'))
	const { settings, process, exit } = await openSettings(userData)

	await settings.locator('main input').fill('openai.com')
	await press(settings, '展开')
	const address = settings.locator('input[type=url]')
	await address.fill(vendor.url)
	const key = settings.locator('input[type=password]')
	await key.fill('sk-a-false-key')
	// The last field still has the focus. The test must use its current value.
	await press(settings, '测试连接')
	await sees(settings, 'Incorrect API key provided: …')
	await key.fill(apiKey)
	await settings.keyboard.press('Tab')
	await settings.waitForSelector('::-p-text(Incorrect API key)', { hidden: true })
	await press(settings, '测试连接')
	await sees(settings, '2 个模型')
	await press(settings, '拉取模型')
	await sees(settings, '新增 1 个')

	await press(settings, '路由配置', 'tab')
	await press(settings, '文生图', 'combobox')
	await settings.keyboard.type('flux')
	await settings.keyboard.press('Enter')
	await vi.waitFor(
		() =>
			expect(stored('ai-routes.json')).toEqual([
				{ task: 'text-to-image', providerId: 'openai', modelId: 'painter-image-flux' },
			]),
		15_000,
	)
	await press(settings, 'AI 服务商', 'tab')
	await settings.locator('main input').fill('anthropic')
	await sees(settings, '匹配 1 个')
	await press(settings, '展开')
	await settings.locator('input[type=password]').fill('sk-typed-last')
	const closed = new Promise((resolve) => settings.once('close', resolve))
	await press(settings, '关闭设置')
	await closed
	await vi.waitFor(() => expect(stored('providers.json')).toHaveLength(2), 15_000)
	process.kill('SIGKILL')
	await exit

	const [openai, anthropic] = stored('providers.json')
	expect(openai).toMatchObject({ id: 'openai', enabled: true, apiHost: vendor.url })
	expect(Buffer.from(anthropic.apiKeyEnc, 'base64').toString()).toBe('sk-typed-last')
	const later = await openSettings(userData)
	await sees(later.settings, '已配置 ·')
})

test('who deletes a provider hears what is lost; once it is there again, the node fetches that without another order', async () => {
	const apiKey = 'key-1'
	let isDone = false
	const films = minimaxVideo({ apiKey })
	const vendor = await startVendor((request) =>
		request.method === 'POST' || isDone ? films(request) : { status: 503 },
	)
	onTestFinished(vendor.close)
	const userData = newUserData()
	const data = { genModelKey: 'mine::MiniMax-H3' }
	const film = { id: 'film', type: 'video', label: 'film', layerId: 'l', x: 80, y: 80, width: 320, height: 200, data }
	const layers = [{ id: 'l', name: 'L', color: '#10b981', visible: true, locked: false }]
	settleUser(userData, { nodes: [film], edges: [], layers })
	const mine = { id: 'mine', type: 'minimax', name: 'Mine', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	const { page, settings, quit } = await openSettings(userData)
	await call(settings, 'providers.upsert', { ...mine, id: 'other', name: 'Other' })
	await call(settings, 'providers.upsert', mine)
	await orderFor(await page(), 'film', 'Rain')
	const orders = () => vendor.requests.filter(({ method }) => method === 'POST').length
	await vi.waitFor(() => expect(orders()).toBe(1), 10_000)
	await settings.locator('main input').fill('mine')
	await press(settings, '展开')
	await press(settings, '删除')
	await sees(settings, '正在生成 1 个作品')
	await settings.locator('[role="alertdialog"] ::-p-aria([name="删除"][role="button"])').click()
	const mineIsStored = () => readFileSync(join(userData, 'providers.json'), 'utf8').includes('"mine"')
	await vi.waitFor(() => expect(mineIsStored()).toBe(false))
	await quit()

	// The same happens when the app has waited two minutes for a plugin that may know the provider.
	const store = new JobStore(join(userData, 'jobs.db'))
	const [job] = await store.unfinished()
	await store.update(job!.id, {
		status: 'failed',
		error: reasonText('providerGone', { provider: 'mine' }),
		finishedAt: 1,
	})
	store.close()
	const { page: later } = await openCanvas(userData)
	await sees(later, '改用 MiniMax H3')
	isDone = true
	await call(later, 'providers.upsert', mine)
	await press(later, '重试')
	await later.waitForSelector('[data-node-id="film"] video', { timeout: 20_000 })
	expect(orders()).toBe(1)
})
