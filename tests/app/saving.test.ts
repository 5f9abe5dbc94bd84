/*
 * Saves a film from the assets folder, a picture from a bucket and a newly made song through the
 * same menu entry, and compares the written bytes with the source. The three saves go to one path,
 * so that each replaces the one before. `holds` waits for the content after a press, and it also
 * shows that the film survives a save that fails for want of space.
 */
import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { makeClip } from '../clips'
import { answerDialogs } from './answerDialogs'
import { startBucket } from './buckets/startBucket'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { fillDisk, newUserData, openCanvas } from './startApp'
import { minimaxAudio } from './vendors/minimaxAudio'
import { PICTURE } from './vendors/pictures'
import { SOUND } from './vendors/sound'
import { startVendor } from './vendors/startVendor'

const SAVE = '另存为…'

test('a film, a picture in a bucket and a new song leave the app as files, and a full disk costs no former one', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxAudio({ apiKey }))
	onTestFinished(vendor.close)
	const bucket = await startBucket('oss')
	onTestFinished(bucket.close)
	bucket.objects.set('cat.png', { bytes: PICTURE.png, type: 'image/png' })
	const userData = newUserData()
	// The board keeps the picture under an address with the signature `old`. The save has to
	// deliver the bytes of the object all the same.
	const imageUrl = `${bucket.config.endpoint}/cat.png?x-oss-signature=old`
	const videoUrl = 'vellora-asset://asset/rain.mp4'
	const box = { y: 0, width: 320, height: 180 }
	const nodes = [
		{ ...box, id: 'film', type: 'video', label: 'Film', name: 'Rain: 1', x: 0, data: { videoUrl } },
		{ ...box, id: 'cat', type: 'image', label: 'Cat', x: 400, data: { imageUrl } },
	]
	settleUser(userData, { nodes, edges: [] })
	mkdirSync(join(userData, 'assets'))
	const film = readFileSync(makeClip(join(userData, 'assets/rain.mp4'), { size: '64x36', fps: 5, seconds: 1 }))
	// The dialogs have to exist before the app starts, as their folder reaches it through `PATH`.
	const dialogs = answerDialogs()
	const { app, page } = await openCanvas(userData, { PATH: dialogs.path })
	const provider = { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', provider)
	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })

	const folder = join(newUserData(), 'saved')
	mkdirSync(folder)
	const saved = join(folder, 'mine')
	// Reading throws while the file doesn't exist yet; `waitFor` treats that like a wrong content
	// and tries again.
	const holds = (bytes: Uint8Array) =>
		vi.waitFor(() => expect(readFileSync(saved).equals(bytes)).toBe(true), { timeout: 10_000 })
	const select = (id: string) => page.locator(`[data-node-id="${id}"]`).click({ offset: { x: 9, y: 9 } })

	await select('film')
	await press(page, SAVE)
	// The colon of `Rain: 1` becomes an underscore in the proposed name, and the ending comes from
	// `rain.mp4`. A path is chosen only after this, so the first press just shows the proposal.
	await vi.waitFor(() => expect(dialogs.asked()).toContain('/Rain_ 1.mp4'))
	dialogs.choose(saved)
	await press(page, SAVE)
	await holds(film)
	await select('cat')
	// `saved` still holds the film at this point. A save that emptied the file before writing
	// would lose it on the full disk.
	const free = fillDisk(app)
	await press(page, SAVE)
	await sees(page, '未能保存：')
	await holds(film)
	free()
	await press(page, SAVE)
	await holds(PICTURE.png)

	await page.keyboard.press('Escape')
	await page.keyboard.press('n')
	await press(page, '音乐', 'menuitem')
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('Rain on glass')
	await sees(page, '纯音乐')
	await press(page, '生成音乐')
	await press(page, SAVE)
	await holds(SOUND)
	expect(vendor.requests.map(({ body }) => body.prompt)).toEqual(['Rain on glass'])
	// Neither the failed save nor the successful ones may leave a temporary file beside the
	// target.
	expect(readdirSync(folder)).toEqual(['mine'])
})
