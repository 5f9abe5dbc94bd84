/*
 * Orders speech on the canvas, kills the app while the vendor still owes the answer, and retries
 * after a restart. Voice and speed are chosen once, before the kill, so the retry has to take them
 * from what was stored. A later change of the voice must show in the prompt bar but leave the
 * finished node and the vendor's request list alone.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxAudio } from './vendors/minimaxAudio'
import { startVendor } from './vendors/startVendor'

test('a sentence is spoken in the chosen voice and speed, also when the app was killed meanwhile', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxAudio({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const { app, page } = await openCanvas(userData)
	const provider = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', provider)

	await page.keyboard.press('n')
	await press(page, '音频', 'menuitem')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('Rain on glass')
	await press(page, '云希男声 · 1.0x')
	await press(page, '晓晓女声')
	await press(page, '1.25x')
	await page.keyboard.press('Escape')
	await page.waitForSelector('.prompt-bar textarea:focus')
	// The answer is held back for a minute, so the kill below surely comes while the request is
	// open.
	vendor.answerNext({ afterMs: 60_000 })
	await page.keyboard.press('Enter')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), { timeout: 10_000, interval: 10 })
	app.process.kill('SIGKILL')
	await app.exit

	const later = (await openCanvas(userData)).page
	await sees(later, '生成过程中应用被关闭')
	await press(later, '重试')
	await sees(later, '晓晓女声 · 1.25x')
	// Changing the voice doesn't order new speech yet.
	await later.locator('[data-node-id] ::-p-text(晓晓女声 · 1.25x)').click()
	await press(later, '晓晓女声 · 1.25x')
	await press(later, '旁白大叔')
	await later.keyboard.press('Escape')
	// The prompt bar has the new voice, while the node still names the voice that it was spoken
	// in.
	await later.waitForSelector('.prompt-bar ::-p-text(旁白大叔 · 1.25x)')
	await later.waitForSelector('[data-node-id] ::-p-text(晓晓女声 · 1.25x)')
	const spoken = { text: 'Rain on glass', voice_setting: { voice_id: 'female-shaonv', speed: 1.25 } }
	// Matching an array also checks its length: one order before the kill, one from the retry, and
	// none for the changed voice.
	expect(vendor.requests.map(({ body }) => body)).toMatchObject([spoken, spoken])
})
