/*
 * Starts the app with two providers stored as plain text services and checks that their keys also
 * order pictures and films. A proxy leads the providers' public host names to one local server
 * that plays both vendors, so the stored addresses stay as they are. The four nodes are ordered
 * one after the other: the first two go to dashscope, and the last two to zhipu once that is the
 * default.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, orderFor } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { dashscope } from './vendors/dashscope'
import { startProxy } from './vendors/startProxy'
import { startVendor } from './vendors/startVendor'
import { zhipu } from './vendors/zhipu'

const apiKey = 'key-1'
/**
 * Both vendors get the same wishes but word them differently. 9:16 at 1080P stays a ratio and a
 * resolution for dashscope and becomes "1080x1920" for zhipu.
 */
const ASKED = {
	video: { aspectRatio: '9:16', resolution: '1080P', durationSec: 10 },
	image: { aspectRatio: '16:9' },
}
/**
 * The ids join type and index: video0, image1, video2 and image3. That gives each vendor one film
 * and one picture.
 */
const board = {
	nodes: (['video', 'image', 'video', 'image'] as const).map((type, index) => ({
		...{ id: `${type}${index}`, type, x: 300 * index, y: 0, width: 240, height: 240, data: ASKED[type] },
	})),
	edges: [],
}

/** Providers in the form that an earlier release has stored: as services with OpenAI's API that only write texts. */
const stored = [
	['dashscope', 'http://dashscope.aliyuncs.com/compatible-mode/v1'],
	['zhipu', 'http://open.bigmodel.cn/api/paas/v4'],
].map(([id, apiHost]) => ({
	...{ id, type: 'openai', apiHost, apiKeyEnc: btoa(apiKey), encrypted: false, enabled: true },
}))

test('a key that an earlier release has stored for texts now makes pictures and films too', async () => {
	const makers = [dashscope, zhipu].map((api) => api({ apiKey }))
	const vendor = await startVendor(...makers)
	onTestFinished(vendor.close)
	const sites = ['dashscope.aliyuncs.com', 'open.bigmodel.cn'].map((host) => [host, vendor.url])
	const proxy = await startProxy({ sites: Object.fromEntries(sites) })
	onTestFinished(proxy.close)
	const userData = newUserData()
	settleUser(userData, board)
	// The file has to be in place before the app starts and reads its providers.
	writeFileSync(join(userData, 'providers.json'), JSON.stringify(stored))
	const { page } = await openCanvas(userData, { http_proxy: `http://${proxy.host}` })

	const orders = () => vendor.requests.filter(({ method }) => method === 'POST').map(({ body }) => body)
	const order = async (nodeId: string) => {
		// The count is taken anew for each order, so requests in between, such as the text
		// question, don't shift it. Once it has grown by one, the last entry is the order of this
		// node.
		const before = orders().length
		await orderFor(page, nodeId, 'Rain')
		await vi.waitFor(() => expect(orders()).toHaveLength(before + 1), 15_000)
		return orders().at(-1)
	}
	// This passes neither host nor key. The orders that follow still need both, so the update must
	// leave the stored ones in place.
	const prefer = (id: string) => call(page, 'providers.upsert', { id, type: 'openai', isDefault: true })

	// No default is set yet, and the order goes to the first stored provider.
	expect(await order('video0')).toMatchObject({
		model: 'happyhorse-1.1-t2v',
		parameters: { ratio: '9:16', resolution: '1080P', duration: 10 },
	})
	// 1344 by 768 is 1.75 and zhipu's 1728 by 960 is 1.8, both close to the 1.78 of 16:9.
	expect(await order('image1')).toMatchObject({ model: 'qwen-image-3.0', parameters: { size: '1344*768' } })
	// The use that the key was stored for has to go on working.
	const question = { providerId: 'dashscope', model: 'qwen-plus', prompt: 'Hello' }
	expect(await call(page, 'ai.generateText', question)).toMatchObject({ text: 'You said: Hello' })
	await prefer('zhipu')
	expect(await order('video2')).toMatchObject({ model: 'cogvideox-3', size: '1080x1920', duration: 10 })
	expect(await order('image3')).toMatchObject({ model: 'glm-image', size: '1728x960' })

	await vi.waitFor(async () => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})
		// The list isn't filtered by type, so it also shows that there are exactly four jobs, one
		// for each node.
		expect(rows.map(({ status }) => status)).toEqual(Array(4).fill('completed'))
	}, 30_000)
})
