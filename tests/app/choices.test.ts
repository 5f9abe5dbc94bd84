/*
 * Checks that the choices shown in the prompt bar and the request a vendor receives agree. Each of
 * the first three tests starts a local vendor, opens a prepared board, enters the provider through
 * the app's own calls, works the bar like a user and then reads the body of the recorded request.
 * The last test orders nothing and measures the layout instead. The vendor's request list is the
 * shared evidence, so a test waits for it to grow before it looks inside.
 */
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DEFAULT_LAYERS as layers, reasonText } from '../../packages/shared'
import { call, orderFor, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { agnesImages } from './vendors/agnes'
import { minimaxVideo } from './vendors/minimaxVideo'
import { seedance } from './vendors/seedance'
import { startVendor } from './vendors/startVendor'

const NEWER = 'doubao-seedance-2-5-260628'
const OLDER = 'doubao-seedance-2-0-260128'
/**
 * The length is one second below the 30 that the first test reaches with a single press of the
 * right arrow key.
 */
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
	// The click gives the slider the focus, without which the arrow key would not change the
	// length.
	await page.locator('[role="slider"]').click()
	await page.keyboard.press('ArrowRight')
	await sees(page, '21:9 · 1080P · 30s · 有声')
	await page.keyboard.press('Escape')
	await press(page, 'Seedance 2.5')
	// The older model takes at most 15 seconds here, so the bar has to go from 30s to 15s, while
	// the ratio, the resolution and the sound stay as chosen.
	await page.locator('[role^="menuitem"] ::-p-text(Seedance 2.0)').click()
	await sees(page, '21:9 · 1080P · 15s · 有声')

	await page.locator('.prompt-bar textarea').fill('Rain on glass')
	await page.keyboard.press('Enter')
	await vi.waitFor(() => expect(vendor.requests).not.toHaveLength(0), 15_000)
	// The request has to carry the shortened length and not the 30 seconds chosen before the
	// change of model.
	expect(vendor.requests[0]!.body).toMatchObject({
		...{ model: OLDER, ratio: '21:9', resolution: '1080p', duration: 15 },
		generate_audio: true,
	})
	await page.waitForSelector('[data-node-id="film"] video', { timeout: 30_000 })
})

/** Writes a picture with the aspect ratio 3:2. */
const draw = (path: string, background: string) =>
	sharp({ create: { width: 300, height: 200, channels: 3, background } }).toFile(path)

test('what is written at an uploaded photo is about it, in its shape, until people take it away', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(agnesImages({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const photo = join(userData, 'photo.png')
	// The node starts out upright at 9:16 and the photo is 3:2, so the size in the request shows
	// which of the two shapes was used.
	settleUser(userData, {
		nodes: [{ id: 'a', type: 'image', x: 0, y: 0, width: 180, height: 320, data: { aspectRatio: '9:16' } }],
		edges: [],
	})
	await draw(photo, 'red')
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'ag', type: 'agnes', apiKey, apiHost: `${vendor.url}/v1` })

	await page.locator('[data-node-id="a"]').click()
	// The wait for the file chooser starts together with the click, because a chooser that opens
	// before anyone waits for it would be missed.
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传图片')])
	await chooser.accept([photo])
	await page.waitForSelector('[data-node-id="a"] img')
	await orderFor(page, 'a', 'Redraw this as a watercolour')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), 15_000)
	const { size, extra_body } = vendor.requests[0]!.body as { size: string; extra_body: { image?: string } }
	// The size is text such as "1200x800", which gives 1200 / 800 = 1.5. One digit of precision
	// allows a difference below 0.05, so sizes rounded by a few pixels pass, while 9:16, about
	// 0.56, does not.
	const [width, height] = size.split('x').map(Number)
	expect(width! / height!).toBeCloseTo(3 / 2, 1)
	expect(extra_body.image).toMatch(/^data:image/)

	await page.waitForFunction(() => document.querySelector('[data-node-id="a"]')?.textContent?.includes('2'))
	await page.locator('[data-node-id="a"]').click()
	await page.locator('.prompt-bar [aria-label="Image1"]').hover()
	await press(page, '移除参考图')
	await orderFor(page, 'a', ' of the sea')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(2), 15_000)
	// Once the reference is taken away, the key itself must be absent; an empty value would fail
	// too.
	expect(vendor.requests[1]!.body.extra_body).not.toHaveProperty('image')
})

test('the bar names the model that will serve, also where the chosen one takes too few pictures', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(minimaxVideo({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const place = { y: 0, width: 180, height: 120, layerId: layers[0]!.id }
	const data = { genModelKey: 'mm::MiniMax-Hailuo-02' }
	const film = { id: 'film', type: 'video', label: 'Film', ...place, x: 0, data }
	settleUser(userData, { nodes: [film], edges: [], layers })
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'mm', type: 'minimax', apiKey, apiHost: `${vendor.url}/v1` })
	await page.locator('[data-node-id="film"]').click()
	// Opening the menu by this name proves that the bar names the chosen model while no pictures
	// are wired to the film. Escape closes it with the choice unchanged.
	await press(page, 'MiniMax Hailuo 02')
	await page.keyboard.press('Escape')

	const pictures = await Promise.all(
		['red', 'green', 'blue'].map(async (id, index) => {
			// Each colour serves as file name, background and node id. The file is taken in by the
			// app first, because the node needs the asset address that this returns.
			const filePath = join(userData, `${id}.png`)
			await draw(filePath, id)
			const stored = { filePath, mimeType: 'image/png' }
			const { assetUrl: imageUrl } = await call<{ assetUrl: string }>(page, 'assets.ingestPath', stored)
			return { id, type: 'image', label: id, ...place, x: 200 * (index + 1), data: { imageUrl } }
		}),
	)
	const edges = pictures.map(({ id }) => ({ id: `${id}-film`, sourceId: id, targetId: 'film' }))
	// The saved board holds the film again beside the three pictures, with one wire from each
	// picture to it. The film's data still names the old model, so only the wires can make the bar
	// change.
	await call(page, 'canvas.save', { nodes: [film, ...pictures], edges, layers })
	// The order waits until the bar has changed, so that the text and the request are checked
	// against the same state of the board.
	await page.locator('.prompt-bar ::-p-text(MiniMax H3)').wait()
	expect(await orderFor(page, 'film', 'Three colours')).toContain('MiniMax H3')
	await vi.waitFor(() => expect(vendor.requests).not.toHaveLength(0), 15_000)
	expect(vendor.requests[0]!.body).toMatchObject({ model: 'MiniMax-H3' })
})

test('the client who pays is named beside the model, and neither name cuts the other or a button', async () => {
	const userData = newUserData()
	settleUser(userData)
	const { page } = await openCanvas(userData)
	// No job is sent in this test, so the address needs no vendor behind it.
	const provider = { type: 'minimax', apiKey: 'key-1', apiHost: 'http://127.0.0.1:9/v1' }
	const models = [{ modelId: 'speech-2.8-hd', caps: ['Audio'] }]
	// Both providers offer the same model, so the model's name alone can't tell who pays.
	for (const id of ['Bergmann', 'Lindqvist']) await call(page, 'providers.upsert', { ...provider, id, models })
	const data = { prompt: 'Rain', status: 'failed', error: reasonText('refusedKey', { provider: 'Bergmann' }) }
	const place = { x: 400, y: 200, width: 280, height: 130, layerId: layers[0]!.id }
	const line = { id: 'line', type: 'audio', label: 'Line', ...place, data }
	await call(page, 'canvas.save', { nodes: [line], edges: [], layers })

	// The language is stored first and the page loaded again, so that the English texts looked for
	// below appear.
	await page.evaluate(() => localStorage.setItem('vellora:locale', 'en-US'))
	await page.reload()

	await page.locator('[data-node-id="line"]').click()
	const model = await page.waitForSelector('.prompt-bar ::-p-text(MiniMax Speech 2.8 HD)')
	await page.waitForSelector('.prompt-bar ::-p-text(· Bergmann)')
	await page.waitForSelector('.prompt-bar ::-p-text(no price table)')
	// A range around the text gives the width the text itself needs, which can exceed that of its
	// element. Text of 140 pixels in a box of 120 would give 20; a name that fits gives zero or
	// less, and the small limit allows for rounding.
	const cut = await model!.evaluate((name) => {
		const text = document.createRange()
		text.selectNodeContents(name)
		return text.getBoundingClientRect().width - name.getBoundingClientRect().width
	})
	expect(cut).toBeLessThan(0.01)
	const rightOf = async (selector: string) => {
		const { x, width } = (await (await page.$(selector))!.boundingBox())!
		return x + width
	}
	const retry = '[data-node-id="line"] ::-p-aria([name="Retry"][role="button"])'
	// The right edge of the button has to lie more than 8 pixels inside that of the node. If the
	// node ended at 680 and the button at 670, the margin would be 10.
	const margin = (await rightOf('[data-node-id="line"]')) - (await rightOf(retry))
	expect(margin).toBeGreaterThan(8)
})
