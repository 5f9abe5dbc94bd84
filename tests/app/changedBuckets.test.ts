/*
 * Uploads one picture through each kind of storage, changes the storage settings, ages the saved
 * addresses and checks that the pictures still show and can serve as references. The first run of
 * the app fills the board and has to quit before the board file is edited; a second run then reads
 * that file. The aged addresses from the file go into image jobs one at a time, and what the
 * vendor is given is fetched and compared with the uploaded bytes.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { STORAGE_KINDS } from '../../packages/shared'
import { startBucket } from './buckets/startBucket'
import { call } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

test('uploaded pictures stay on the board, and can be lent, when their buckets are set up anew and a week has passed', async () => {
	const apiKey = 'key-1'
	const vendor = await startVendor(seedream({ apiKey }))
	const buckets = await Promise.all(STORAGE_KINDS.map((kind) => startBucket(kind)))
	onTestFinished(() => [vendor, ...buckets].forEach(({ close }) => void close()))
	const userData = newUserData()
	const place = { type: 'uploadAsset', y: 0, width: 240, height: 240, data: {} }
	const nodes = STORAGE_KINDS.map((kind, index) => ({ ...place, id: kind, label: kind, x: index * 300 }))
	settleUser(userData, { nodes, edges: [] })
	const { app, page } = await openCanvas(userData)
	const file = join(userData, 'cat 1.png')
	writeFileSync(file, PICTURE.png)
	// The kinds take turns, because each bucket has to be the default while its own picture is
	// uploaded.
	for (const { config } of buckets) {
		const { id } = await call<{ id: string }>(page, 'storage.upsertConfig', { ...config, isDefault: true })
		const node = `[data-node-id="${config.kind}"]`
		const [chooser] = await Promise.all([
			page.waitForFileChooser(),
			page.locator(`${node} ::-p-aria([name="上传"][role="button"])`).click(),
		])
		await chooser.accept([file])
		await page.waitForSelector(`${node} img`)
		// The settings that were used for the upload go away and come back with another prefix,
		// while the picture stays where it was stored.
		await call(page, 'storage.removeConfig', id)
		await call(page, 'storage.upsertConfig', { ...config, rootPrefix: 'new' })
	}
	await app.quit()

	const boardFile = join(userData, 'canvas-default-canvas.json')
	const board = readFileSync(boardFile, 'utf8')
	// The space in '$1 1' keeps the digit apart from the group reference, and JSON permits it
	// there.
	const expired = board.replace(/(signature=)\w+/gi, '$1old').replace(/("urlExpiresAt":\s*)\d+/g, '$1 1')
	writeFileSync(boardFile, expired)
	const { page: later } = await openCanvas(userData)
	await later.waitForFunction(
		(count) =>
			[...document.querySelectorAll<HTMLImageElement>('[data-node-id] img')].filter((picture) => picture.naturalWidth)
				.length === count,
		{ timeout: 20_000 },
		buckets.length,
	)

	await call(later, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })
	const addresses = new Set(expired.match(/http:[^"]+signature=old[^"]*/gi))
	expect(addresses.size).toBe(buckets.length)
	for (const address of addresses) {
		const job = { type: 'image_gen', prompt: 'a cat', providerId: 'd', refAssetUrls: [address] }
		// The count before the job tells its request from earlier ones: after one request, the
		// wait ends at two.
		const asked = vendor.requests.length
		await call(later, 'jobs.enqueue', job)
		await vi.waitFor(() => expect(vendor.requests.length).toBeGreaterThan(asked), 15_000)
		const lent = await fetch(vendor.requests.at(-1)!.body.image)
		expect(new Uint8Array(await lent.arrayBuffer())).toEqual(PICTURE.png)
	}
}, 180_000)
