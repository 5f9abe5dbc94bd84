import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedance } from './vendors/seedance'
import { startVendor } from './vendors/startVendor'

const NEWER = 'doubao-seedance-2-5-260628'
const OLDER = 'doubao-seedance-2-0-260128'
const film = { genModelKey: `db::${NEWER}`, aspectRatio: '16:9', resolution: '1080P', durationSec: 29 }
const board = { nodes: [{ id: 'film', type: 'video', x: 0, y: 0, width: 320, height: 180, data: film }], edges: [] }

test('what the bar says is what the vendor is asked for, also when another model takes less', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedance({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, board)
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', {
		...{ id: 'db', type: 'doubao', name: 'Ark', apiKey, apiHost: `${vendor.url}/api/v3` },
		models: [NEWER, OLDER].map((modelId) => ({ modelId, caps: ['Video'] })),
	})

	await page.locator('[data-node-id="film"]').click()
	await press(page, '16:9 · 1080P · 29s')
	await press(page, '21:9')
	await press(page, '生成声音')
	await page.locator('[role="slider"]').click()
	await page.keyboard.press('ArrowRight')
	await sees(page, '21:9 · 1080P · 30s · 有声')
	await page.keyboard.press('Escape')
	await press(page, 'Seedance 2.5')
	await page.locator('[role^="menuitem"] ::-p-text(Seedance 2.0)').click()
	await sees(page, '21:9 · 1080P · 15s · 有声')

	await page.locator('.prompt-bar textarea').fill('Rain on glass')
	await page.keyboard.press('Enter')
	await vi.waitFor(() => expect(vendor.requests).not.toHaveLength(0), 15_000)
	expect(vendor.requests[0]!.body).toMatchObject({
		...{ model: OLDER, ratio: '21:9', resolution: '1080p', duration: 15 },
		generate_audio: true,
	})
	await page.waitForSelector('[data-node-id="film"] video', { timeout: 30_000 })
})
