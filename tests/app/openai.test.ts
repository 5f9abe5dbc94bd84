/*
 * Starts the app on a small board and leads its calls to api.openai.com through a proxy to a local
 * server. With one API key it orders a picture, a picture drawn after another, a text and an
 * agent's plan. Each step waits for its result on the page before the next begins, because the
 * last check compares the paths of the POST requests in their order.
 */
import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { openAiImages, openAiModels } from './vendors/openai'
import { openAiChat, openAiResponses } from './vendors/openaiTexts'
import { CERTIFICATE, startProxy } from './vendors/startProxy'
import { startVendor } from './vendors/startVendor'

const PROMPT = '.prompt-bar textarea'
const node = (id: string, type: string, x: number, data = {}) => ({
	...{ id, type, label: id, x, y: 0, width: 240, height: 240, data },
})
const board = {
	nodes: [node('a', 'image', 0, { aspectRatio: '9:16' }), node('b', 'image', 300), node('c', 'prompt', 600)],
	edges: [{ id: 'e', sourceId: 'a', targetId: 'b' }],
}
const plan = ['Dawn', 'Dusk'].map((label) => ({ op: 'add_node', tempId: label, node: { type: 'image', label } }))

test('one key of OpenAI brings pictures, redrawn pictures, texts and the plans of agents', async () => {
	const apiKey = 'sk-the-only-one'
	const options = {
		apiKey,
		// A request that contains Begin is told to read the scenes, a later one gets the plan.
		// These two turns are the two posts to /v1/responses at the end.
		calls: (said: string) => [
			said.includes('Begin') ? { name: 'read_scenes', args: {} } : { name: 'apply_ops', args: { ops: plan } },
		],
	}
	const apis = [openAiModels, openAiImages, openAiChat, openAiResponses].map((api) => api(options))
	const vendor = await startVendor(...apis)
	onTestFinished(vendor.close)
	const proxy = await startProxy({ sites: { 'api.openai.com': vendor.url } })
	onTestFinished(proxy.close)
	const userData = newUserData()
	settleUser(userData, board)
	cpSync(join(import.meta.dirname, 'plugins/planner'), join(userData, 'plugins/planner'), { recursive: true })
	writeFileSync(join(userData, 'enabled-plugins.json'), '["planner"]')
	const env = { HTTPS_PROXY: `http://${proxy.host}`, NODE_EXTRA_CA_CERTS: CERTIFICATE }
	const { page } = await openCanvas(userData, env)
	await call(page, 'providers.upsert', { id: 'openai', type: 'openai', apiKey })
	expect(await call(page, 'providers.testConnection', 'openai')).toMatchObject({ ok: true })

	const write = async (nodeId: string, prompt: string) => {
		await page.locator(`[data-node-id="${nodeId}"]`).click()
		await page.locator(PROMPT).click()
		await page.keyboard.type(prompt)
		await page.keyboard.press('Enter')
		// The bar has to be gone before the next node is clicked, or the next prompt could land in
		// the old field.
		await page.waitForSelector(PROMPT, { hidden: true })
	}
	// Keeps only POST requests, so that reads don't shift the positions that are checked below.
	const sent = () => vendor.requests.flatMap(({ method, path, body }) => (method === 'POST' ? [{ path, ...body }] : []))
	await write('a', 'A city of glass')
	await page.waitForSelector('[data-node-id="a"] img')
	// The ratio 9:16 of node a becomes 864x1536, since 864 / 1536 = 9 / 16 = 0.5625.
	expect(sent()).toMatchObject([{ path: '/v1/images/generations', model: 'gpt-image-2.6-flare', size: '864x1536' }])
	await write('b', 'The same by night')
	await page.waitForSelector('[data-node-id="b"] img')
	// The edge from a to b sends a's picture along as the one image, which makes this an edit
	// instead of a generation.
	expect(sent()[1]).toMatchObject({ path: '/v1/images/edits', images: { length: 1 } })
	await write('c', 'The weather')
	await sees(page, 'The weather')
	await press(page, 'Plan the board')
	// Three nodes of the board and two of the plan make five.
	await expect.poll(() => page.$$eval('[data-node-id]', (nodes) => nodes.length)).toBe(5)
	expect(sent().map(({ path }) => path)).toEqual([
		'/v1/images/generations',
		'/v1/images/edits',
		'/v1/chat/completions',
		'/v1/responses',
		'/v1/responses',
	])
})
