/*
 * Checks how a chosen tool and a temperature are sent to different Claude models, and how a
 * missing model is reported. The function start keeps the server in vendor, where afterEach closes
 * it, and returns the adapter under test.
 */
import { afterEach, expect, test } from 'vitest'
import { textAdapterFor } from '#ai'
import { anthropicMessages } from '../app/vendors/anthropicMessages'
import { startVendor, type Vendor } from '../app/vendors/startVendor'

let vendor: Vendor
afterEach(() => vendor.close())

async function start(model: string) {
	vendor = await startVendor(anthropicMessages({ apiKey: 'right' }))
	return textAdapterFor({ providerId: 'a', type: 'anthropic', apiKey: 'right', baseURL: vendor.url }, model)
}
/**
 * A forced tool is named in tool_choice. Where the choice stays "auto", a sentence added to the
 * system prompt asks for the tool instead.
 */
const FORCED = [{ type: 'tool', name: 'weather' }, 'Be kind']
const ASKED = [{ type: 'auto' }, 'Be kind\n\nAnswer by calling the tool "weather".']

// The last value is the temperature: of the 0.5 asked for, only claude-haiku-4-5 receives
// anything.
test.each([
	['claude-sonnet-5-5', [...ASKED, undefined]],
	['claude-opus-5-6', [...ASKED, undefined]],
	['claude-opus-4-8', [...FORCED, undefined]],
	['claude-haiku-5-5', [...FORCED, undefined]],
	['claude-haiku-4-5', [...FORCED, 0.5]],
])('%s is sent only what it takes, and asked once', async (model, expected) => {
	const { generate } = await start(model)
	const tools = [{ name: 'weather', parameters: { type: 'object' } }]
	await generate({ prompt: 'Hi', system: 'Be kind', temperature: 0.5, tools, toolChoice: { name: 'weather' } })
	expect(vendor.requests.map(({ body }) => [body.tool_choice, body.system, body.temperature])).toEqual([expected])
})

test('a model that is gone is told from other refusals', async () => {
	const { generate } = await start('claude-sonnet-4-5')
	await expect(generate({ prompt: 'Hi' })).rejects.toMatchObject({ message: 'model: claude-sonnet-4-5', kind: 'gone' })
})
