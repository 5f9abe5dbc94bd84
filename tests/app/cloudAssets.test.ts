/*
 * Follows pictures between a bucket, the canvas and a vendor, and checks that they still show
 * after their signed addresses have expired. A picture that lies in the bucket is found through
 * the library panel, inserted and used as a reference; another is uploaded from disk into the same
 * bucket. Then the app quits, the addresses in the board file are made invalid, and a second run
 * has to show both pictures again.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startBucket } from './buckets/startBucket'
import { call, press, sees, viewRests } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const PROMPT = '.prompt-bar textarea'

/** Waits until a node shows its picture, and returns the picture's address. */
const shownPicture = (page: Page, node: string) =>
	page
		.waitForFunction(
			(node) => {
				// A picture that is not loaded, or failed to load, has a natural width of zero.
				// The function then returns undefined, which keeps the wait going.
				const picture = document.querySelector<HTMLImageElement>(`${node} img`)
				return picture?.naturalWidth ? picture.src : undefined
			},
			{ timeout: 20_000 },
			node,
		)
		.then((handle) => handle.jsonValue())

test('a file is found in the bucket, put on the canvas and lent to a vendor; uploads go there, and both outlive their addresses', async () => {
	const apiKey = 'key-1'
	const bucket = await startBucket('oss')
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(bucket.close)
	onTestFinished(vendor.close)
	// The numbers run from 0 to 69, so "cat 69" is the last one stored. The search for it in
	// capitals also shows that upper and lower case are treated alike.
	for (let number = 0; number < 70; number++) {
		bucket.objects.set(`pictures/cat ${number}.png`, { bytes: PICTURE.png, type: 'image/png' })
	}
	const userData = newUserData()
	const upload = { id: 'u', type: 'uploadAsset', label: 'u', x: 600, y: 0, width: 240, height: 240, data: {} }
	settleUser(userData, { nodes: [upload], edges: [] })
	const { app, page } = await openCanvas(userData)
	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost, isDefault: true })

	await press(page, '资料库 / 风格广场')
	await press(page, '云端资产', 'tab')
	await press(page, 'pictures')
	await sees(page, 'cat 12.png')
	await page.locator('[data-panel] input').fill('CAT 69')
	await press(page, '插入到画布 cat 69.png')
	await page.keyboard.press('Escape')
	await page.waitForSelector('[data-panel]', { hidden: true })
	// The app chooses the id of the inserted node, so it is found as the one that is not "u".
	const inserted = '[data-node-id]:not([data-node-id="u"])'
	await shownPicture(page, inserted)
	const lender = await page.$eval(inserted, (node) => node.getAttribute('data-node-id'))
	await page.locator(PROMPT).fill('the cat at night')
	await page.keyboard.press('Enter')
	await vi.waitFor(() => expect(vendor.requests).toHaveLength(1), 20_000)
	const lent = await fetch(vendor.requests[0]!.body.image)
	expect(new Uint8Array(await lent.arrayBuffer())).toEqual(PICTURE.png)

	const file = join(userData, 'cat 1.png')
	writeFileSync(file, PICTURE.png)
	// Waits until a node other than the lender is selected, so that this change can't come after
	// the upload node has been brought into focus.
	await page.waitForSelector(`[data-node-id][data-selected]:not([data-node-id="${lender}"])`)
	await call(page, 'canvas.focusNode', { nodeId: 'u' })
	// The button is clicked at its position on the screen, so the view has to stop moving first.
	await viewRests(page)
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传')])
	await chooser.accept([file])
	// The path proves that the upload went to the bucket, with the space in the file name encoded
	// as %20.
	expect(await shownPicture(page, '[data-node-id="u"]')).toMatch(/\/uploads\/[\w-]+\/cat%201\.png\?/)
	await app.quit()

	const boardFile = join(userData, 'canvas-default-canvas.json')
	const board = readFileSync(boardFile, 'utf8')
	const expired = board.replace(/(x-oss-signature=)\w+/gi, '$1old').replace(/("urlExpiresAt":\s*)\d+/g, '$1 1')
	// If the pattern above matched nothing, the addresses would still be valid and the last two
	// waits would prove nothing.
	expect(expired).toContain('signature=old')
	writeFileSync(boardFile, expired)
	const { page: later } = await openCanvas(userData)
	await shownPicture(later, inserted)
	await shownPicture(later, '[data-node-id="u"]')
}, 180_000)
