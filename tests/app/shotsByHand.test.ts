/*
 * Checks what a storyboard keeps over a restart and over undo. The first run leaves behind a
 * refused picture, the aspect ratio 16:9 and a film for the first shot; the second run reads all
 * of them back from the same user data. Then two shots are deleted and restored, and the film has
 * to return with its shot.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { startVendor } from './vendors/startVendor'

const withKey = async (page: Page, key: string) => {
	await page.keyboard.down('Control')
	await page.keyboard.press(key as 'z')
	await page.keyboard.up('Control')
}

test('a refusal and the shape of the film outlast the app; a deleted shot comes back with its film, by a key', {
	timeout: 60_000,
}, async () => {
	const pictures = await startVendor(minimaxImages({ apiKey: 'right' }))
	onTestFinished(pictures.close)
	const userData = newUserData()
	settleStoryboard(userData, [{ desc: 'Rain' }, { desc: 'Snow' }, { desc: '' }])
	const first = await openCanvas(userData)
	const provider = { id: 'pictures', type: 'minimax', name: 'pictures', apiKey: 'wrong', apiHost: `${pictures.url}/v1` }
	await call(first.page, 'providers.upsert', provider)
	await press(first.page, '批量生成')
	await press(first.page, '长宽比', 'combobox')
	await press(first.page, '16:9', 'option')
	// Of the three shots, the one with an empty description isn't counted.
	expect(await first.page.$eval('[role="dialog"] b', (count) => count.textContent)).toBe('2')
	await press(first.page, '确认生成')
	await sees(first.page, '首帧未能生成：')
	// The value needn't be a real file, because the test looks for the play button and doesn't
	// play anything.
	const film = { key: 'EP01-S01-001:-1', value: 'film of Rain' }
	await call(first.page, 'project.setStoryboardFrames', { projectId: 'default', entries: [film] })
	await first.app.quit()

	const { page } = await openCanvas(userData)
	await sees(page, '首帧未能生成：')
	const shape = await page.$eval('article [data-tooltip^="成片"]', (tile) => tile.clientWidth / tile.clientHeight)
	// One digit allows a deviation of 0.05, which absorbs the rounding of the tile to whole
	// pixels.
	expect(shape).toBeCloseTo(16 / 9, 1)

	await press(page, '② 分镜', 'tab')
	await page.locator('section button[aria-expanded="false"]').click()
	const wordsOf = () =>
		page.$$eval('textarea[aria-label="画面"]', (fields) => fields.map((field) => (field as HTMLTextAreaElement).value))
	await expect.poll(wordsOf).toEqual(['Rain', 'Snow', ''])
	// This takes the first button in the section, so the calls delete Rain and then Snow. The list
	// has to settle in between, or the second call could hit the row that is about to go.
	const remove = async () => (await page.$('section [aria-label="删除"]'))!.click()
	await remove()
	await expect.poll(wordsOf).toEqual(['Snow', ''])
	await remove()
	await expect.poll(wordsOf).toEqual([''])
	// Undo runs backwards: the first key brings back Snow, the second one Rain.
	await withKey(page, 'z')
	await withKey(page, 'z')
	await expect.poll(wordsOf).toEqual(['Rain', 'Snow', ''])
	await press(page, '④ 镜头', 'tab')
	await page.waitForSelector('article [aria-label="播放视频"]')
})
