/*
 * Turns one sentence into nodes by way of the generator window, with a chat server that answers
 * with a fixed plan. Two rounds run in the same app: the first begins with a wrong key and has to
 * recover in the same window, the second checks that a further plan is added to the first. The
 * main canvas stays open throughout, and serves both to open the window and to look at the result.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board } from '#shared'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { startVendor } from './vendors/startVendor'

/**
 * The plan comes back as a string, as the text of a chat answer. It has two shots, and the second
 * refers to the first by its id.
 */
const PLAN = JSON.stringify({
	title: 'Night ride',
	shots: [
		{ id: 's1', kind: 'image', heading: 'The bridge', action: 'A bicycle leaves the bridge', refs: [] },
		{ id: 's2', kind: 'video', heading: 'Sunrise', action: 'The city wakes up', refs: ['s1'] },
	],
})

test('one sentence becomes a plan on the canvas, as often as people like; a refusal leaves the sentence', async () => {
	const vendor = await startVendor(chatCompletions({ apiKey: 'right', reply: () => PLAN }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const { app, page: canvas } = await openCanvas(userData)
	const setKey = (apiKey: string) =>
		call(canvas, 'providers.upsert', { id: 'o', type: 'openai', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true })

	await setKey('wrong')
	// The number of nodes expected after each round: two shots make 2, then 4, since the second
	// plan must not replace the first.
	for (const count of [2, 4]) {
		await call(canvas, 'windows.open', 'aigenerator')
		const page = await app.page('aigenerator')
		await page.locator('textarea').fill('A night ride')
		await press(page, '生成流程')
		// Just the first round starts with the wrong key. The refusal must keep the window open
		// and the sentence in it, so that the second press needs no typing.
		if (count === 2) {
			await sees(page, 'Incorrect API key provided.')
			expect(await page.$eval('textarea', (field) => field.value)).toBe('A night ride')
			await setKey('right')
			await press(page, '生成流程')
		}
		// The window closes by itself when the plan is done, and that is the sign to count the
		// nodes.
		await vi.waitFor(() => expect(page.isClosed()).toBe(true), { timeout: 15_000 })
		expect((await call<Board>(canvas, 'canvas.load', {})).nodes).toHaveLength(count)
	}
	// The count above comes from a call. This one makes sure that the open canvas shows the nodes
	// too, without a reload.
	await canvas.waitForFunction(() => document.querySelectorAll('[data-node-id]').length === 4)
}, 120_000)
