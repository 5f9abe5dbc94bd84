/*
 * Sets up a bucket through the settings window and checks that it and the local asset folder can
 * stand in for each other. A generated picture has to appear in both places. First the bucket is
 * emptied, and a job that needs the picture has to bring it back from the local file; then the
 * local file is deleted, and the page has to get the picture from the bucket. This order matters,
 * because the second half relies on the copy that the first half restored.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { startBucket } from './buckets/startBucket'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

test('a bucket is set up in the settings, keeps what is generated, and lends it to vendors', async () => {
	const apiKey = 'key-1'
	const bucket = await startBucket('tos')
	const vendor = await startVendor(seedream({ apiKey }))
	onTestFinished(bucket.close)
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const { app, page } = await openCanvas(userData)

	await press(page, '设置')
	const settings = await app.page('settings')
	await press(settings, '云存储', 'tab')
	await press(settings, '添加存储')
	await press(settings, '火山引擎 TOS', 'menuitem')
	const fill = (label: string, text: string) =>
		settings.locator(`::-p-xpath(//label[contains(., "${label}")]//input)`).fill(text)
	const { region, endpoint, accessKeyId, secretAccessKey } = bucket.config
	await fill('地域', region)
	await fill('存储桶', bucket.config.bucket)
	await fill('Endpoint', endpoint)
	await fill('AccessKeyId', accessKeyId)
	// A wrong secret comes first, so that the later success can't be mistaken for a test that
	// accepts anything.
	await fill('AccessKeySecret', 'a-false-secret')
	// The last field still has the focus. The test must use its current value.
	await press(settings, '测试连接')
	await sees(settings, '存储服务不接受该 AccessKey 或其密钥')
	await fill('AccessKeySecret', secretAccessKey)
	await press(settings, '测试连接')
	await sees(settings, '在线 · ')

	await call(page, 'providers.upsert', { id: 'd', type: 'doubao', apiKey, apiHost: `${vendor.url}/api/v3` })
	// Queues an image job, asks for its record until it is completed and returns the address of
	// the first picture. Status and error are compared together, so a failed job shows its reason
	// in the test's output.
	const paint = async (more: object) => {
		const job = { type: 'image_gen', prompt: 'a cat', providerId: 'd', ...more }
		const { jobId } = await call<{ jobId: string }>(page, 'jobs.enqueue', job)
		return await vi.waitFor(async () => {
			const { status, error, result } = await call<JobRecord>(page, 'jobs.get', jobId)
			expect({ status, error }).toMatchObject({ status: 'completed' })
			return (result as { assetUrls: string[] }).assetUrls[0]!
		}, 15_000)
	}
	const assetUrl = await paint({})
	// The bucket's objects are a map, so this takes the first entry as a pair of name and content.
	const [copy] = bucket.objects
	expect(copy).toMatchObject([expect.stringMatching(/^_gen-assets\/\w{64}\.png$/), { type: 'image/png' }])

	// The files are deleted from the bucket outside the app.
	bucket.objects.clear()
	// The vendor can only fetch the reference from the bucket, so the app has to upload the
	// picture again before it sends the job.
	await paint({ refAssetUrls: [assetUrl] })
	const reference = await fetch(vendor.requests.at(-1)!.body.image)
	expect(new Uint8Array(await reference.arrayBuffer())).toEqual(PICTURE.png)

	rmSync(join(userData, 'assets', new URL(assetUrl).pathname))
	const width = await page.evaluate(async (assetUrl) => {
		const picture = new Image()
		picture.src = assetUrl
		// Decoding rejects if the picture can't be loaded, so a missing file fails the test here.
		await picture.decode()
		return picture.naturalWidth
	}, assetUrl)
	expect(width).toBe(4)
})
