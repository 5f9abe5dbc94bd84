import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Board } from '#shared'
import { call } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const CAST = { Otto: 'red', Rex: 'green', Ida: 'blue' }
const FIELD = '.prompt-bar textarea'

const node = (id: string, x: number, y: number, data: object) => {
	return { id, type: 'image', label: id, x, y, width: 160, height: 160, data: { aspectRatio: '1:1', ...data } }
}

test('whoever is mentioned goes into the order, though the cast has changed while somebody wrote', async () => {
	const vendor = await startVendor(seedream({ apiKey: 'key-1' }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	mkdirSync(join(userData, 'assets'), { recursive: true })
	const pictures: Record<string, string> = {}
	for (const [name, background] of Object.entries(CAST)) {
		const file = await sharp({ create: { width: 32, height: 32, channels: 3, background } })
			.png()
			.toBuffer()
		// Files and data URLs come from the same bytes, so the pictures in the order can be
		// compared exactly.
		writeFileSync(join(userData, `assets/${name}.png`), file)
		pictures[name] = `data:image/png;base64,${file.toString('base64')}`
	}
	const names = Object.keys(CAST)
	const cast = names.map((name, index) => node(name, index * 200, 0, { imageUrl: `vellora-asset://asset/${name}.png` }))
	const panels = ['Panel', 'Next'].map((id, index) => node(id, index * 400, 260, { prompt: 'By @Image2: @Image3' }))
	const wires = ['Panel', 'Next'].flatMap((targetId) =>
		names.map((sourceId) => ({ id: `${sourceId}-${targetId}`, sourceId, targetId })),
	)
	settleUser(userData, { nodes: [...cast, ...panels], edges: wires })
	const { app, page } = await openCanvas(userData)
	await call(page, 'providers.upsert', {
		...{ id: 'o', type: 'doubao', apiKey: 'key-1', apiHost: `${vendor.url}/api/v3`, isDefault: true },
	})
	const written = () => page.$eval(FIELD, (field) => (field as HTMLTextAreaElement).value)
	const reads = (text: string) => vi.waitFor(async () => expect(await written()).toBe(text), 10_000)
	const stored = () => call<Board>(page, 'canvas.load', {})
	/** Changes the board like another window. Tries again until the app has saved the board that it opened. */
	const change = (page: Page, changed: (board: Board) => Partial<Board>) =>
		vi.waitFor(async () => {
			// The time stamp goes back as basedOn, which tells the app which state the change
			// builds on. Each new try loads the board afresh, so it never repeats an outdated
			// stamp.
			const { updatedAt, ...board } = await call<Board>(page, 'canvas.load', {})
			const canvasId = 'default-canvas'
			const saved = call(page, 'canvas.save', { ...board, ...changed(board), canvasId, basedOn: updatedAt })
			expect(await saved).toMatchObject({ success: true })
		}, 10_000)
	const remove = async (name: string) => {
		// The wires of the removed picture go in the same save, so no edge is left pointing at a
		// missing node.
		await change(page, ({ nodes, edges }) => ({
			nodes: nodes.filter(({ id }) => id !== name),
			edges: edges.filter(({ sourceId }) => sourceId !== name),
		}))
		// The stored board changes before the page does. The steps that follow need the page to
		// have taken the change in.
		await page.waitForSelector(`[data-node-id="${name}"]`, { hidden: true })
	}

	await page.locator('[data-node-id="Panel"]').click()
	await page.waitForSelector(FIELD)
	await page.keyboard.press('Enter')
	await page.waitForSelector(`${FIELD}:focus`)
	await page.keyboard.down('Control')
	await page.keyboard.press('a')
	await page.keyboard.up('Control')
	await page.keyboard.type('@Image1, @Image2 and @Image3 shake hands')
	for (let letter = 0; letter < ' and @Image3 shake hands'.length; letter++) await page.keyboard.press('ArrowLeft')

	// While an input method composes words, here one right after the other, the text must not change.
	const input = await page.createCDPSession()
	const compose = (text: string) => input.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
	await compose('아')
	await remove('Otto')
	// Otto is gone already, but the old numbers stay for as long as the composition is open.
	expect(await written()).toBe('@Image1, @Image2아 and @Image3 shake hands')
	// Both messages go out without waiting in between, so the second composition starts right
	// after the first is committed, with no pause for renumbering.
	await Promise.all([input.send('Input.insertText', { text: '아' }), compose('나')])
	await input.send('Input.insertText', { text: '나' })
	// With both words committed, the missing Otto becomes his plain name, and the numbers of Rex
	// and Ida drop from 2 and 3 to 1 and 2.
	await reads('Otto, @Image1아나 and @Image2 shake hands')
	await page.keyboard.type('!')
	// The renumbering has changed the length of the text before the caret, which must still be
	// behind the composed letters.
	await reads('Otto, @Image1아나! and @Image2 shake hands')

	await page.keyboard.press('Enter')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), 15_000)
	expect(vendor.requests[0]!.body).toMatchObject({
		prompt: 'Otto, @Image1아나! and @Image2 shake hands',
		image: [pictures.Rex, pictures.Ida],
	})
	const next = (await stored()).nodes.find(({ id }) => id === 'Next')
	expect(next!.data).toMatchObject({ prompt: 'By @Image1: @Image2' })

	// Kept so that Ida's node and wires can be put back later just as they were.
	const before = await stored()
	await remove('Ida')
	// The new text has to be stored before the app quits, or the restart would not test it.
	await vi.waitFor(async () => expect(JSON.stringify(await stored())).toContain('By @Image1: Ida'), 10_000)
	await app.quit()
	const { page: later } = await openCanvas(userData)
	await change(later, ({ nodes, edges }) => ({
		nodes: [...nodes, ...before.nodes.filter(({ id }) => id === 'Ida')],
		edges: [...edges, ...before.edges.filter(({ sourceId }) => sourceId === 'Ida')],
	}))
	await later.waitForSelector('[data-node-id="Ida"]')
	await vi.waitFor(async () => {
		const { nodes } = await call<Board>(later, 'canvas.load', {})
		expect(nodes.find(({ id }) => id === 'Next')!.data).toMatchObject({ prompt: 'By @Image1: @Image2' })
	}, 10_000)
}, 90_000)
