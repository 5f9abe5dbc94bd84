/*
 * Orders a picture twice for the same node and watches the page frame by frame while it arrives.
 * The vendor hands out a different picture for each of the two orders, and the address seen in the
 * first round tells the second round which picture is the old one.
 */
import { readFileSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { call, orderFor } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { openAiImages } from './vendors/openai'
import { startVendor } from './vendors/startVendor'

const cover = (style: string) => readFileSync(`renderer/public/style-thumbs/${style}.jpg`)

test('a picture is seen once it has loaded, in its own shape; one made anew replaces the one before', async () => {
	const userData = newUserData()
	settleUser(userData, {
		nodes: [{ id: 'a', type: 'image', label: 'A', x: 0, y: 0, width: 180, height: 320, data: {} }],
		edges: [],
	})
	const { page } = await openCanvas(userData)
	const pictures = [cover('anime'), cover('noir')]
	const vendor = await startVendor((request) => {
		// Other requests must not use up a picture, so the list shrinks with POST requests alone.
		const picture = request.method === 'POST' ? pictures.shift() : undefined
		return openAiImages({ apiKey: 'key-1', picture })(request)
	})
	onTestFinished(vendor.close)
	const provider = { id: 'p', type: 'openai', apiKey: 'key-1', apiHost: `${vendor.url}/v1`, isDefault: true }
	await call(page, 'providers.upsert', provider)

	let shown: string | undefined
	for (const _order of ['first', 'anew']) {
		await orderFor(page, 'a', 'Rain')
		const arrival = await page.evaluate(async (before) => {
			const find = (selector: string) => document.querySelector<HTMLImageElement>(`[data-node-id="a"] > ${selector}`)
			const emptyFrames: boolean[] = []
			for (;;) {
				await new Promise(requestAnimationFrame)
				const picture = find('.node-box img')
				const isCovered = find('.node-past') !== null
				// In the second round the old picture may still be there, and its frames don't
				// count.
				if (!picture || picture.src === before) continue
				// A frame is empty if the new picture is still loading and `.node-past` no longer
				// covers it.
				if (!isCovered && !picture.complete) emptyFrames.push(true)
				const { width, height } = picture.getBoundingClientRect()
				// The node starts at 180 by 320, a ratio of 0.56, so 4:3 is reached only after it
				// has changed its shape.
				const isInShape = Math.abs(width / height - 4 / 3) < 0.02
				if (!isCovered && isInShape) return { emptyFrames, src: picture.src }
			}
		}, shown)
		expect(arrival.emptyFrames).toEqual([])
		shown = arrival.src
	}
})
