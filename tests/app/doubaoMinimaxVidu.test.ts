/*
 * Orders pictures and films through the prompt bar and compares what reaches the vendors' servers
 * with the orders in VENDORS. That table supplies both the nodes of the canvas and the expected
 * request for each. Every vendor gets a server and a default provider before its nodes are used,
 * one after the other. The jobs are left running meanwhile and are checked together at the end.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'
import { viduFilms } from './vendors/vidu'

const apiKey = 'key-1'
/**
 * The orders spell the same settings differently: 1080P is expected as 1080p by doubao and vidu,
 * but as 768P by minimax.
 */
const film = { aspectRatio: '1:1', resolution: '1080P', durationSec: 8 }
/**
 * Doubao is expected to get the shape in pixels: 1728x2304 is 3:4, since 3 * 576 = 1728 and 4 *
 * 576 = 2304.
 */
const picture = { aspectRatio: '3:4', resolution: '2K' }
const text = [{ type: 'text', text: 'Rain' }]

/** By vendor: where its API lies on the host, and what it is asked for by each node. */
const VENDORS: [type: string, path: string, orders: [node: string, type: string, data: object, order: object][]][] = [
	[
		'doubao',
		'/api/v3',
		[
			['a', 'image', picture, { model: 'doubao-seedream-5-5-261028', size: '1728x2304' }],
			['b', 'video', film, { content: text, ratio: '1:1', resolution: '1080p', duration: 8 }],
		],
	],
	[
		'minimax',
		'/v1',
		[
			['c', 'image', picture, { model: 'image-01', aspect_ratio: '3:4' }],
			['d', 'video', film, { model: 'MiniMax-H3', ratio: '1:1', resolution: '768P', duration: 8 }],
		],
	],
	['vidu', '', [['e', 'video', film, { model: 'viduq3-pro', aspect_ratio: '1:1', resolution: '1080p', duration: 8 }]]],
]

test('with a key and nothing chosen, one press brings a picture or a film in its shape, size and length', async () => {
	// A step of 260 for a width of 240 leaves a gap of 20, so no node covers another one that has
	// to be clicked.
	const nodes = VENDORS.flatMap(([, , orders]) => orders).map(([id, type, data], index) => ({
		...{ id, type, data, x: index * 260, y: 0, width: 240, height: 240 },
	}))
	const userData = newUserData()
	settleUser(userData, { nodes, edges: [] })
	const page = await (await startApp({ userData, env: SETTLED_ENV })).page()
	await page.waitForSelector(OPEN_CANVAS)

	for (const [type, path, orders] of VENDORS) {
		const apis = [seedream, seedance, minimaxImages, minimaxVideo, viduFilms].map((api) => api({ apiKey }))
		// A new server for each vendor starts with an empty list of requests, so index + 1 counts
		// this vendor's orders alone.
		const vendor = await startVendor(...apis)
		onTestFinished(vendor.close)
		const provider = { id: type, type, apiKey, apiHost: vendor.url + path, isDefault: true }
		await call(page, 'providers.upsert', provider)
		for (const [index, [nodeId, , , order]] of orders.entries()) {
			await page.locator(`[data-node-id="${nodeId}"]`).click()
			await page.waitForSelector('.prompt-bar textarea')
			// The first Enter moves the focus into the prompt field, and the one after typing
			// sends the order. Typing has to wait for the focus.
			await page.keyboard.press('Enter')
			await page.waitForSelector('.prompt-bar textarea:focus')
			await page.keyboard.type('Rain')
			await page.keyboard.press('Enter')
			const sent = () => vendor.requests.filter(({ method }) => method === 'POST')
			await vi.waitFor(() => expect(sent()).toHaveLength(index + 1))
			expect(sent()[index]!.body).toMatchObject(order)
		}
	}
	await vi.waitFor(async () => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})
		// Comparing whole lists also fails if a node has brought more than one job.
		expect(rows.map(({ status }) => status)).toEqual(nodes.map(() => 'completed'))
	}, 30_000)
})
