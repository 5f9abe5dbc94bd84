/*
 * Sends one image order and one film order, where a vendor makes both, through a running app to
 * local vendor servers, and compares what arrives with what the nodes asked for. The table drives
 * everything: its orders decide which nodes lie on the canvas, which servers start and which body
 * each request must have. The vendors take their turns in one app, each saved as the default
 * provider just before its nodes are ordered. The jobs are awaited together at the end, so later
 * vendors are ordered while earlier films may still be in the making.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, orderFor } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { agnesFilms, agnesImages } from './vendors/agnes'
import { falImages } from './vendors/falImages'
import { geminiContent } from './vendors/geminiContent'
import { geminiFilms } from './vendors/geminiFilms'
import { minimaxImages } from './vendors/minimaxImages'
import { minimaxVideo } from './vendors/minimaxVideo'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorApi } from './vendors/startVendor'
import { viduFilms } from './vendors/vidu'

/**
 * The vendor servers and the provider record get the same key. Saving the provider with another
 * one would break every order.
 */
const options = { apiKey: 'key-1' }

/** The vendors, each with the path of its API, its stand-ins, and the orders that it has to get. */
const VENDORS: [type: string, path: string, apis: VendorApi[], orders: Partial<Record<'image' | 'video', object>>][] = [
	[
		'gemini',
		'',
		[geminiContent(options), geminiFilms({ ...options, sendsFilm: true })],
		{
			image: { generationConfig: { imageConfig: { aspectRatio: '16:9', imageSize: '2K' } } },
			video: { response_format: { aspect_ratio: '16:9', resolution: '1080p', duration: '8s' } },
		},
	],
	['fal', '', [falImages(options)], { image: { image_size: { width: 2048, height: 1152 } } }],
	[
		'doubao',
		'/api/v3',
		[seedream(options), seedance(options)],
		{
			image: { model: 'doubao-seedream-5-5-261028', size: '2560x1440' },
			video: { content: [{ type: 'text', text: 'Rain' }], ratio: '16:9', resolution: '1080p', duration: 8 },
		},
	],
	[
		'minimax',
		'/v1',
		[minimaxImages(options), minimaxVideo(options)],
		{
			image: { model: 'image-01', aspect_ratio: '16:9' },
			video: { model: 'MiniMax-H3', ratio: '16:9', resolution: '768P', duration: 8 },
		},
	],
	[
		'vidu',
		'',
		[viduFilms(options)],
		{ video: { model: 'viduq3-pro', aspect_ratio: '16:9', resolution: '1080p', duration: 8 } },
	],
	[
		'agnes',
		'/v1',
		[agnesFilms(options), agnesImages(options)],
		{
			image: { model: 'agnes-image-2.5-flash' },
			video: { model: 'agnes-video-2.5', aspect_ratio: '16:9', size: '1080P', seconds: '8' },
		},
	],
]
/**
 * What the data of each node asks for, in the app's own words. The table holds the same wish in
 * the vendors' words: 2K at 16:9 is 2048 by 1152 for fal and 2560x1440 for doubao, and 1080P is
 * 768P for minimax.
 */
const ASKED = {
	image: { aspectRatio: '16:9', resolution: '2K' },
	video: { aspectRatio: '16:9', resolution: '1080P', durationSec: 8 },
}

test('with nothing but a key, one press brings a picture and one a film, in the shape, size and length that the bar shows', async () => {
	// A node exists only for a kind that the vendor has an order for, so fal gets no film and vidu
	// no picture. That makes ten nodes, with ids such as gemini-image.
	const nodes = VENDORS.flatMap(
		([vendor, , , orders]) =>
			(Object.keys(orders) as (keyof typeof ASKED)[]).map((type) => ({
				id: `${vendor}-${type}`,
				type,
				data: ASKED[type],
			})),
		// Two rows keep the clicks apart. A second click at the same place would count as a double click on the first node.
	).map((node, index) => ({ ...node, x: index * 260, y: (index % 2) * 300, width: 240, height: 240 }))
	const userData = newUserData()
	settleUser(userData, { nodes, edges: [] })
	const { page } = await openCanvas(userData)

	for (const [type, path, apis, orders] of VENDORS) {
		// Each vendor has a server of its own, so its list of requests starts empty and the count
		// below can start at one.
		const vendor = await startVendor(...apis)
		onTestFinished(vendor.close)
		const provider = { id: type, type, apiKey: options.apiKey, apiHost: vendor.url + path, isDefault: true }
		await call(page, 'providers.upsert', provider)
		// Entries come in the order in which they are written, so the picture is ordered before
		// the film, and index + 1 is the number of orders sent so far.
		for (const [index, [makes, order]] of Object.entries(orders).entries()) {
			expect(await orderFor(page, `${type}-${makes}`, 'Rain')).toMatch(makes === 'video' ? /16:9.*8s/ : /16:9/)
			// Counts orders alone. Requests with another method, such as a GET that asks for the
			// state of a film, would upset the count.
			const sent = () => vendor.requests.filter(({ method }) => method === 'POST')
			await vi.waitFor(() => expect(sent()).toHaveLength(index + 1))
			// Compares just the fields named in the table. The body may have more.
			expect(sent()[index]!.body).toMatchObject(order)
		}
	}
	// The lists must also have the same length, so an order that left two jobs behind would fail
	// here as well.
	await vi.waitFor(async () => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', {})
		expect(rows.map(({ status }) => status)).toEqual(nodes.map(() => 'completed'))
	}, 40_000)
}, 120_000)
