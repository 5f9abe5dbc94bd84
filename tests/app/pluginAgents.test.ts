/*
 * Lets the planner plugin plan a board with four types of providers, one after the other, against
 * local servers. In each round the model reads the scenes, sends a faulty plan and then a correct
 * one, and one undo has to empty the board for the next round. The same scripted tool calls serve
 * each vendor, so a difference can only come from the API in between.
 */
import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { call, press } from './pageSteps'
import { OPEN_CANVAS, SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { anthropicMessages } from './vendors/anthropicMessages'
import { chatCompletions } from './vendors/chatCompletions'
import { geminiContent } from './vendors/geminiContent'
import { startVendor } from './vendors/startVendor'
import type { ModelCall } from './vendors/textVendor'

/**
 * The tempId equals the label, so that an edge in the same plan can name a node that has no id of
 * its own yet.
 */
const picture = (label: string) => ({ op: 'add_node', tempId: label, node: { type: 'image', label } })
const plan = (...ops: object[]) => [{ name: 'apply_ops', args: { ops } }]

/** The tool calls of a model that reads the scenes, makes a mistake, and corrects it. */
function calls(said: string): ModelCall[] {
	// Tells the turns apart by the text: Begin marks the first, Dawn the second, and a text with
	// neither the correction.
	if (said.includes('Begin')) return [{ name: 'read_scenes', args: {} }]
	// No node is called nobody, so this plan fails although its first step is valid.
	if (said.includes('Dawn')) return plan(picture('Dawn'), { op: 'delete_node', id: 'nobody' })
	return plan(picture('Dawn'), picture('Dusk'), { op: 'add_edge', sourceId: 'Dawn', targetId: 'Dusk' })
}

test('the agent of a plugin plans a board with every family of vendors, and one undo takes the plan back', async () => {
	const userData = newUserData()
	settleUser(userData)
	cpSync(join(import.meta.dirname, 'plugins/planner'), join(userData, 'plugins/planner'), { recursive: true })
	writeFileSync(join(userData, 'enabled-plugins.json'), '["planner"]')
	const app = await startApp({ userData, env: SETTLED_ENV })
	const page = await app.page()
	await page.locator(OPEN_CANVAS).wait()
	const pictures = () => page.$$eval('[data-node-id]', (nodes) => nodes.length)

	const apiKey = 'right'
	const vendors = [
		{ type: 'openai', modelId: 'a-model', api: chatCompletions({ apiKey, calls }) },
		{ type: 'anthropic', modelId: 'claude-sonnet-5-5', api: anthropicMessages({ apiKey, calls }) },
		{ type: 'gemini', modelId: 'gemini-3.8-flash', api: geminiContent({ apiKey, calls }) },
		{ type: 'custom', modelId: 'a-model', api: chatCompletions({ apiKey, calls, thinksAloud: true }) },
	]
	for (const { type, modelId, api } of vendors) {
		const vendor = await startVendor(api)
		await call(page, 'providers.upsert', { id: `my-${type}`, type, apiKey, apiHost: vendor.url })
		await call(page, 'routes.set', { task: 'text', providerId: `my-${type}`, modelId })
		await press(page, 'Plan the board')
		// The faulty plan adds Dawn too. If its valid step had been kept, there would be three
		// nodes instead of two.
		await expect.poll(pictures, { message: type }).toBe(2)
		// One request reads the scenes, one brings the faulty plan and one the corrected plan.
		expect(vendor.requests).toHaveLength(3)
		// A single Ctrl+Z has to remove both pictures and the edge, so the whole plan is one step
		// in the history.
		await page.keyboard.down('Control')
		await page.keyboard.press('z')
		await page.keyboard.up('Control')
		await expect.poll(pictures).toBe(0)
		vendor.close()
	}
})
