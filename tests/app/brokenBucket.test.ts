/*
 * Runs uploads against a local bucket that refuses, stays silent or stalls halfway.
 * `startWithNodes` gives each test an app with upload nodes, each joined to a picture node, and
 * `misbehave` changes the bucket's answers while the app runs.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startBucket } from './buckets/startBucket'
import { call, orderFor, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const nodeOf = (id: string) => `[data-node-id="${id}"]`

async function startWithNodes(...ids: string[]) {
	const bucket = await startBucket('cos')
	onTestFinished(bucket.close)
	const userData = newUserData()
	const place = { label: '', width: 240, height: 240, data: {} }
	// Columns are 400 apart, with the picture node 400 below its upload node. The edge makes the
	// uploaded file an input of the picture.
	const nodes = ids.flatMap((id, index) => [
		{ ...place, id, type: 'uploadAsset', x: index * 400, y: 0 },
		{ ...place, id: `of-${id}`, type: 'image', x: index * 400, y: 400 },
	])
	settleUser(userData, { nodes, edges: ids.map((id) => ({ id: `e-${id}`, sourceId: id, targetId: `of-${id}` })) })
	const { app, page } = await openCanvas(userData)
	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })
	return { app, bucket, page, userData }
}

async function put(page: Page, id: string, file: string) {
	const [chooser] = await Promise.all([page.waitForFileChooser(), page.locator(`${nodeOf(id)} button`).click()])
	await chooser.accept([file])
}

test('while a bucket refuses or is silent, files come into their nodes, and pictures are made of them', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(vendor.close)
	const { bucket, page, userData } = await startWithNodes('refused', 'unheard')
	const apiHost = `${vendor.url}/api/v3`
	await call(page, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost, isDefault: true })
	const cat = join(userData, 'cat.png')
	writeFileSync(cat, PICTURE.png)
	// The keys are the ids of the nodes. Ten minutes is longer than the test may last, so that
	// answer doesn't come in time.
	const manners = { refused: () => bucket.refuse(403, 'AccessDenied'), unheard: () => ({ afterMs: 600_000 }) }
	// `count` starts at 0, so the order of this round is `requests[count]`.
	for (const [count, [id, misbehave]] of Object.entries(manners).entries()) {
		bucket.misbehave = misbehave
		await press(page, '适应视图 (Shift+1)')
		await put(page, id, cat)
		await page.waitForSelector(`${nodeOf(id)} img`, { timeout: 20_000 })
		await sees(page, '「cat.png」已保存在本机')
		if (id === 'refused') await page.waitForSelector('::-p-aria([name="打开设置"][role="button"])')
		await orderFor(page, `of-${id}`, 'the cat at night')
		await vi.waitFor(() => expect(vendor.requests).toHaveLength(count + 1), 30_000)
		// The bucket doesn't have the file, so the picture itself travels in the order.
		expect(vendor.requests[count]!.body.image).toMatch(/^data:image\/png;base64,/)
		await page.waitForSelector(`${nodeOf(`of-${id}`)} img`, { timeout: 20_000 })
	}
}, 120_000)

test('a file on its way shows how far it is, keeps the window open until people say so, and can be stopped', async () => {
	const { app, bucket, page, userData } = await startWithNodes('a')
	const film = join(userData, 'film.mp4')
	writeFileSync(film, Buffer.alloc(41 * 1024 * 1024))
	// Parts 4 to 6 hang, so the progress rises above zero and then stands still, with the upload
	// unfinished.
	const isLate = (path: string) => /partNumber=[456]/.test(path)
	bucket.misbehave = ({ path }) => (isLate(path) ? { afterMs: 600_000 } : undefined)
	const send = async () => {
		await put(page, 'a', film)
		// Runs in the page, where `nodeOf` doesn't exist, so the selector comes in as an argument.
		// A progress of 0% doesn't match.
		const isMoving = (node: string) => /上传中 [1-9]\d*%/.test(document.querySelector(node)?.textContent ?? '')
		await page.waitForFunction(isMoving, { timeout: 20_000 }, nodeOf('a'))
	}
	await send()
	// With this option the page may ask before it closes, and the call doesn't wait until it is
	// gone.
	const close = () => page.close({ runBeforeUnload: true })
	await close()
	await press(page, '继续上传')
	await press(page, '取消')
	await page.waitForFunction((node) => document.querySelector(node)?.textContent === '上传', {}, nodeOf('a'))
	// Stopping also clears the bucket: neither a finished object nor a begun upload is left.
	await vi.waitFor(() => expect([bucket.objects.size, bucket.uploads.size]).toEqual([0, 0]))

	await send()
	// With a second window open, quitting has to end the whole app and not just one window.
	await call(page, 'windows.open', 'shortcuts')
	await app.page('shortcuts')
	await page.keyboard.down('Control')
	await page.keyboard.press('q')
	await press(page, '仍要关闭')
	expect(await app.exit).toBe(0)
}, 120_000)
