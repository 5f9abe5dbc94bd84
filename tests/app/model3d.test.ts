/*
 * Covers the 3-D node: importing a model, moving it in the viewer, listing its clips and ordering
 * one from a picture. What the viewer draws can't be read from the page, so the first test
 * compares screenshots of its canvas byte by byte. That works only when the model stands still and
 * the pointer rests in the same place. The last test uses a local vendor in place of a graphics
 * service.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { falQueue } from './vendors/falQueue'
import { PICTURE } from './vendors/pictures'
import { startVendor } from './vendors/startVendor'

const MODEL = { id: 'model', type: 'model3d', label: 'Toy', x: 0, y: 0, width: 320, height: 320, data: {} }
const NODE = '[data-node-id="model"]'
/** Without a graphics card, drawing a model takes long. */
const DRAWN_BY_PROCESSOR_MS = 120_000

async function openBoard(userData: string): Promise<Page> {
	const { page } = await openCanvas(userData)
	return page
}

/** The height in metres of the model in a GLB file. It has one mesh in a scaled group. */
function heightOf(glb: Buffer): number {
	// A GLB file starts with a 12-byte header, then the length of the JSON chunk at byte 12 and
	// its type at byte 16. The JSON itself thus starts at byte 20.
	const { accessors, meshes, nodes, scenes } = JSON.parse(glb.toString('utf8', 20, 20 + glb.readUInt32LE(12)))
	const { min, max } = accessors[meshes[0].primitives[0].attributes.POSITION]
	// The bounds are those before scaling. For example, from -50 to 50 with a scale of 0.01 gives
	// a height of 1 metre.
	return (max[1] - min[1]) * nodes[scenes[0].nodes[0]].scale[1]
}

test(
	'an own model shows its colours and moves; it is turned and scaled, not the canvas, and undo takes that back',
	async () => {
		const userData = newUserData()
		settleUser(userData, { nodes: [MODEL], edges: [] })
		const page = await openBoard(userData)
		await page.locator(NODE).click()
		// Waiting for the chooser has to begin before the press, or its opening could be missed.
		const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '导入模型')])
		await chooser.accept([join(import.meta.dirname, 'models/box.fbx')])
		await page.locator('::-p-text(GLB 已就绪，点击预览)').click()
		const [stored = ''] = readdirSync(join(userData, 'assets')).filter((name) => name.endsWith('.glb'))
		// The import has turned the FBX file into a GLB file, whose model must come out one metre
		// high, to two decimal places.
		expect(heightOf(readFileSync(join(userData, 'assets', stored)))).toBeCloseTo(1)

		const surface = (await page.waitForSelector(`${NODE} canvas`))!
		const look = async () => Buffer.from(await surface.screenshot())
		const changes = (before: Buffer) => vi.waitFor(async () => expect(before.equals(await look())).toBe(false), 10_000)
		const becomes = (before: Buffer) => vi.waitFor(async () => expect(before.equals(await look())).toBe(true), 10_000)
		// Nobody touches the model here, so a picture that differs from the first comes from its
		// own movement or from drawing that was still going on.
		await changes(await look())
		const { channels } = await sharp(await look()).stats()
		// Compares the mean red and blue of the whole picture, on a scale to 255. A model drawn in
		// plain grey would give nearly equal means.
		const [red = 0, , blue = 0] = channels.map(({ mean }) => mean)
		expect(red - blue).toBeGreaterThan(30)

		// Without the still pose, the running clip would change every screenshot and no two could
		// be equal.
		await press(page, '动画', 'combobox')
		await press(page, '静止姿势', 'option')
		const { x, y, width, height } = (await surface.boundingBox())!
		const pull = async (wayX: number, wayY: number) => {
			await page.mouse.move(x + width / 2, y + height / 2)
			await page.mouse.down()
			await page.mouse.move(x + width / 2 + wayX, y + height / 2 + wayY, { steps: 5 })
			await page.mouse.up()
			// Parks the pointer above the surface, where it also was for the picture at rest, so
			// that hovering makes no difference between screenshots.
			await page.mouse.move(x + width / 2, y - 5)
		}
		await press(page, '缩放模型')
		await page.mouse.move(x + width / 2, y - 5)
		// Two equal looks 300 ms apart count as rest. If they differ, the whole check starts
		// again.
		const atRest = await vi.waitFor(async () => {
			const seen = await look()
			await wait(300)
			expect(seen.equals(await look())).toBe(true)
			return seen
		}, 10_000)
		await pull(40, -40)
		await changes(atRest)
		await page.keyboard.down('Control')
		await page.keyboard.press('z')
		await page.keyboard.up('Control')
		// Undo must bring back the very same pixels, not just a similar size.
		await becomes(atRest)

		await press(page, '缩放模型')
		await pull(100, 0)
		// The picture at rest can serve again as the one before, since the undo has restored it.
		await changes(atRest)
		// The wheel acts where the pointer is, and the last pull left it outside the surface.
		await page.mouse.move(x + width / 2, y + height / 2)
		await page.mouse.wheel({ deltaY: 300 })
		// An unchanged box proves that neither the pulls nor the wheel have moved or zoomed the
		// canvas around the node.
		expect(await surface.boundingBox()).toEqual({ x, y, width, height })
	},
	DRAWN_BY_PROCESSOR_MS,
)

test(
	'clips without a name are numbered, also while the model is open',
	async () => {
		const userData = newUserData()
		settleUser(userData, { nodes: [{ ...MODEL, data: { modelUrl: 'vellora-asset://asset/card.gltf' } }], edges: [] })
		const card = readFileSync(join(import.meta.dirname, 'models/card.gltf'), 'utf8')
		mkdirSync(join(userData, 'assets'))
		// Takes the name from the clip, so the app has to make one up. The file must be in place
		// before the board that refers to it opens.
		writeFileSync(join(userData, 'assets/card.gltf'), card.replace('"name": "Turn",', ''))
		const page = await openBoard(userData)
		await page.locator('::-p-text(GLB 已就绪，点击预览)').click()
		// Once the invitation to click is gone the viewer is open, and the list has to name its
		// clips there too.
		await page.waitForSelector('::-p-text(GLB 已就绪，点击预览)', { hidden: true })
		await press(page, '动画', 'combobox')
		expect(await page.$$eval('[role=option]', (clips) => clips.map((clip) => clip.textContent))).toEqual([
			'静止姿势',
			'动画 1',
		])
	},
	DRAWN_BY_PROCESSOR_MS,
)

test('a wired picture becomes a model, which fills its node and stands beside it', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(falQueue({ apiKey }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	const data = { imageUrl: 'vellora-asset://asset/toy.png' }
	const picture = { id: 'picture', type: 'image', label: 'Toy', x: -400, y: 0, width: 320, height: 240, data }
	settleUser(userData, { nodes: [picture, MODEL], edges: [{ id: 'e', sourceId: 'picture', targetId: 'model' }] })
	mkdirSync(join(userData, 'assets'))
	writeFileSync(join(userData, 'assets/toy.png'), PICTURE.png)
	const page = await openBoard(userData)

	await page.locator(NODE).click()
	await page.waitForSelector('.prompt-bar textarea:focus')
	await page.keyboard.type('A toy')
	await page.keyboard.press('Enter')
	// Without a provider, Enter just explains what is missing. The prompt stays in the field, so a
	// second Enter can order it later.
	await sees(page, '尚未配置 3D 厂商')
	await call(page, 'providers.upsert', { id: 'fal', type: 'fal', apiKey, apiHost: vendor.url, isDefault: true })
	await page.keyboard.press('Enter')
	// Two nodes must mention GLB: the one that was asked and a second one beside it.
	await page.waitForFunction(
		() =>
			[...document.querySelectorAll('[data-node-id]')].filter((node) => node.textContent?.includes('GLB')).length === 2,
		{ timeout: 30_000 },
	)
	const sent = vendor.requests.filter(({ method }) => method === 'POST')
	const input_image_url = `data:image/png;base64,${Buffer.from(PICTURE.png).toString('base64')}`
	// Matching against a list also checks its length, so the Enter that failed has sent no order
	// and the other exactly one.
	expect(sent).toMatchObject([{ path: '/fal-ai/hunyuan-3d/v3.1/pro/image-to-3d', body: { input_image_url } }])
})
