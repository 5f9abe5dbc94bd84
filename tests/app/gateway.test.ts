/*
 * Draws pictures through an OpenAI-like server that is stricter than usual and whose models change
 * while the app runs. Each picture shows how the app gets over one obstacle: a field that the
 * server rejects, then a model that no longer exists. The last order meets a used-up budget, where
 * the server's own words must reach people. The steps run in order on one provider.
 */
import { expect, onTestFinished, test } from 'vitest'
import { call, orderFor, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { gateway } from './vendors/gateway'
import { modelList } from './vendors/modelList'
import { startVendor } from './vendors/startVendor'

const node = (id: string, x: number) => ({ id, type: 'image', label: id, x, y: 0, width: 240, height: 240, data: {} })

test('a company’s gateway draws in the chosen ratio, and goes on after it has renamed a model; people read when its budget is used up', async () => {
	const apiKey = 'key-1'
	const models = ['house-painter', 'house-sketcher']
	const vendor = await startVendor(
		modelList('openai', apiKey, models),
		gateway({ apiKey, models, unknown: ['response_format'], objection: 'detail as a list' }),
	)
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData, { nodes: [node('a', 0), node('b', 300), node('c', 600)], edges: [] })
	const { page } = await openCanvas(userData)
	// Built before the renaming, so the app goes on with the old name.
	const listed = models.map((modelId) => ({ modelId, caps: ['Image'], enabled: true }))
	const house = { id: 'house', type: 'openai', name: 'House', apiKey, apiHost: `${vendor.url}/v1`, models: listed }
	await call(page, 'providers.upsert', house)
	const draw = async (nodeId: string) => {
		// Empties the list in place, so that each picture is judged by its own requests.
		vendor.requests.length = 0
		await orderFor(page, nodeId, 'Rain')
		await page.waitForSelector(`[data-node-id="${nodeId}"] img`)
		// One line per attempt, such as "house-painter 864x1536 b64_json". A field that was left
		// out reads "undefined".
		return vendor.requests.map(({ body }) => `${body.model} ${body.size} ${body.response_format}`)
	}
	// Takes the names now, so `painter` stays the old name after the renaming below.
	const [painter, sketcher] = models.map((model) => `${model} 864x1536`)
	// The first attempt has the field that the server doesn't know, the second goes without it.
	expect(await draw('a')).toEqual([`${painter} b64_json`, `${painter} undefined`])

	models[0] = 'house-painter-2'
	// The old name fails, the other model is tried with the field, and then without it.
	expect(await draw('b')).toEqual([`${painter} b64_json`, `${sketcher} b64_json`, `${sketcher} undefined`])
	await sees(page, 'House 已不再提供「house-painter」，今后改用「house-sketcher」')

	const message = 'Your team has spent all of its $50.'
	vendor.answerNext({ status: 429, body: { error: { message, type: 'budget_exceeded' } } })
	await orderFor(page, 'c', 'Rain')
	await sees(page, message)
})
