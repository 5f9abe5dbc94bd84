/*
 * Drives the app through one storyboard shot against an image vendor that runs inside the test. A
 * picture is ordered for the second slot, and the first slot is deleted while that order is still
 * open, so the picture has to arrive under the shifted index. The same picture is then moved
 * between two slots by keyboard and lent as reference to a second order. The steps build on each
 * other: the later ones need the picture that the first order left in slot 0.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

test("a picture lands in its slot though that has moved and nobody looks; picked, it is the next one's reference", {
	timeout: 120_000,
}, async () => {
	const images = seedream({ apiKey: 'key-1' })
	const vendor = await startVendor((request) => {
		const answer = images(request)
		// The slot has to be deleted before its picture arrives, also on a busy computer.
		return answer && { ...answer, afterMs: 4000 }
	})
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleStoryboard(userData, [{ desc: 'Rain', lens: '35mm' }], { activeScene: 'S01' })
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', {
		...{ id: 'doubao', type: 'doubao', apiHost: `${vendor.url}/api/v3`, apiKey: 'key-1' },
		models: [{ modelId: 'doubao-seedream-5-5-261028', caps: ['Image'], maxRefImages: 2 }],
	})
	await call(page, 'routes.set', { task: 'text-to-image', providerId: 'doubao', modelId: 'doubao-seedream-5-5-261028' })
	const frames = () => call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
	const openSlot = async (index: number) => {
		const tiles = await page.$$('[data-tooltip="单击选中，双击查看详情"]')
		await tiles[index]!.click()
		// Before this, the next click would still count as the second half of a double click on the tile.
		await page.waitForSelector('[style*="pointer-events: auto"] > [data-takes-escape]')
	}

	await press(page, '添加图槽')
	await openSlot(1)
	const prompt = '[aria-label="提示词"]'
	await page.locator(prompt).click()
	// The text is typed in two halves around the choice of 2K. The final "35mm in May" shows that
	// the prompt kept both the first half and the caret.
	await page.keyboard.type(' in')
	await press(page, '2K')
	// Without this wait, the next keys could go to the control that was just pressed.
	await page.waitForSelector(`${prompt}:focus`)
	await page.keyboard.type(' May')
	expect(await page.$eval(prompt, (field) => (field as HTMLTextAreaElement).value)).toMatch(/35mm in May$/)
	await press(page, '生成图片')
	await page.keyboard.press('Escape')
	await page.locator('[aria-label="删除该图槽"]').click()
	await expect.poll(frames).toMatchObject({ 'EP01-S01-001:0': expect.stringMatching(/^vellora-asset:/) })
	expect((await frames())['EP01-S01-001:1']).toBeFalsy()

	const made = (await frames())['EP01-S01-001:0']
	await press(page, '添加图槽')
	await page.focus('[data-tooltip="单击选中，双击查看详情"]')
	await page.keyboard.down('Shift')
	await page.keyboard.press('Enter')
	await page.keyboard.up('Shift')
	await (await page.waitForSelector('[role=dialog] [aria-keyshortcuts*=ArrowRight]'))!.focus()
	await page.keyboard.down('Alt')
	await page.keyboard.press('ArrowRight')
	await expect.poll(async () => (await frames())['EP01-S01-001:1']).toBe(made)
	// Alt is still held from the move to the right, so this takes the picture back to index 0,
	// where the last part needs it.
	await page.keyboard.press('ArrowLeft')
	await expect.poll(async () => (await frames())['EP01-S01-001:0']).toBe(made)
	await page.keyboard.up('Alt')
	await page.keyboard.press('Escape')
	await page.waitForSelector('[role=dialog]', { hidden: true })

	await openSlot(0)
	const broken = join(userData, 'broken.png')
	writeFileSync(broken, 'no picture')
	// The wait has to be set up before the press, or the chooser could open unnoticed.
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传图片')])
	await chooser.accept([broken])
	await sees(page, '「broken.png」无法使用')
	await press(page, '首 · 用作参考图')
	await press(page, '生成图片')
	// Polling for a prompt that ends in 35mm also skips the first order, whose prompt ended in
	// "35mm in May".
	await expect
		.poll(() => vendor.requests.at(-1)!.body)
		.toMatchObject({
			image: expect.stringMatching(/^data:image/),
			prompt: expect.stringMatching(/^Rain, .*35mm$/),
		})
	// Neither the moves nor the refused file placed an order.
	expect(vendor.requests).toHaveLength(2)
})
