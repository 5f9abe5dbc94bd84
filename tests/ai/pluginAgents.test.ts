/*
 * Lets the plugin agent loop work with the text adapters against a local test vendor for each API
 * format. `hostFor` links the two: the loop asks the host for text, the host asks the adapter, and
 * scripted calls or replies come back from the vendor. The scripts choose their answer by what was
 * said to the model last, so a tool result or an error that doesn't reach the model changes the
 * course of a test. Each test calls `hostFor` first, because that sets the shared `vendor`.
 */
import { afterEach, expect, test } from 'vitest'
import { textAdapterFor } from '#ai'
import { checkCanvasOps, REASONS } from '#shared'
import { TextGeneration } from '../../main/features/ai/requests'
import type { PluginAgent } from '../../renderer/plugins/agents/pluginAgent'
import { type AgentLoopHost, runPluginAgentLoop } from '../../renderer/plugins/agents/runPluginAgentLoop'
import { anthropicMessages } from '../app/vendors/anthropicMessages'
import { chatCompletions } from '../app/vendors/chatCompletions'
import { geminiContent } from '../app/vendors/geminiContent'
import { startVendor, type Vendor } from '../app/vendors/startVendor'
import type { TextVendorOptions } from '../app/vendors/textVendor'

/**
 * Each entry joins a provider type and a model to the vendor that speaks its format; the tests
 * over `names` run once for each.
 */
const VENDORS = {
	OpenAI: { type: 'openai', model: 'a-model', api: chatCompletions },
	Anthropic: { type: 'anthropic', model: 'claude-sonnet-5-5', api: anthropicMessages },
	Gemini: { type: 'gemini', model: 'gemini-3.8-flash', api: geminiContent },
	DeepSeek: {
		type: 'custom',
		model: 'a-model',
		// Uses the format of OpenAI with one option more, so that answers with the model's
		// thinking in them go through the loop too.
		api: (options: TextVendorOptions) => chatCompletions({ ...options, thinksAloud: true }),
	},
}
type Name = keyof typeof VENDORS
const names = Object.keys(VENDORS) as Name[]

let vendor: Vendor
afterEach(() => vendor.close())

/** Sends requests as a page does. Values that JSON can't hold are lost on the way, as in the app. */
async function hostFor(name: Name, options: Omit<TextVendorOptions, 'apiKey'>): Promise<AgentLoopHost> {
	const { type, model, api } = VENDORS[name]
	vendor = await startVendor(api({ apiKey: 'right', ...options }))
	const adapter = textAdapterFor({ providerId: 'p', type, apiKey: 'right', baseURL: vendor.url }, model)
	return {
		generateText: async (request) => {
			// The empty prompt comes first, so one in the parsed request replaces it.
			const result = await adapter.generate({ prompt: '', ...TextGeneration.parse(request) })
			return { ...result, model }
		},
		// The board holds one node, `old`, and no edges. An edge to `old` therefore passes, while
		// deleting `nobody` doesn't.
		validateOps: async (ops) => checkCanvasOps(ops, { nodeIds: ['old'], edgeIds: [] }),
		// The scripts below look for this text, such as `Scene 1`, to see that a tool has run.
		executeTool: async (_name, args) => `Scene ${(args as { scene: number }).scene}`,
	}
}

/**
 * Has one tool with a handler and one without. The latter must not be offered to a model, which
 * the first test checks by its name.
 */
const director: PluginAgent = {
	id: 'director',
	name: 'Director',
	systemPrompt: 'Plan one picture for each scene.',
	tools: [
		{
			name: 'read_scene',
			parameters: { type: 'object', properties: { scene: { type: 'integer' } }, required: ['scene'] },
			handler: () => undefined,
		},
		{ name: 'undone' },
	],
}
/**
 * The label is also the `tempId`, so that an edge in the same plan can name the new node.
 */
const picture = (label: string) => ({ op: 'add_node', tempId: label, node: { type: 'image', label } })
const plan = (...ops: object[]) => [{ name: 'apply_ops', args: { ops, summary: 'Two pictures' } }]

test.each(names)('an agent plans a board with %s over three turns', async (name) => {
	const host = await hostFor(name, {
		// Three turns: first three scenes are read, one of them with the wrong type; then comes a
		// plan with an unknown layout; after its refusal comes one that passes. That makes 3 + 1 +
		// 1 = 5 tool calls.
		calls: (said) => {
			if (said.includes('Begin')) return [1, 'two', 2].map((scene) => ({ name: 'read_scene', args: { scene } }))
			if (said.includes('Scene 1')) return plan(picture('dawn'), { op: 'layout', kind: 'tree' })
			return plan(picture('dawn'), picture('dusk'), { op: 'add_edge', sourceId: 'dawn', targetId: 'old' })
		},
	})
	const result = await runPluginAgentLoop(director, 'Begin', host)
	expect(result).toMatchObject({ summary: 'Two pictures', iterations: 3, toolCalls: 5 })
	// Just the plan that passed counts. If the refused one left its node behind, there would be
	// three nodes.
	expect(result.ops.map(({ op }) => op)).toEqual(['add_node', 'add_node', 'add_edge'])
	const sent = vendor.requests.map(({ body }) => JSON.stringify(body))
	expect(sent[0]).toMatch(/Plan one picture .*grid, dag, timeline/)
	expect(sent[1]).toContain('scene: expected integer')
	// The path of the error: operation 1, counted from 0, is the layout, and its `kind` is wrong.
	// The model needs this to mend its plan.
	expect(sent[2]).toContain('1.kind')
	expect(sent.join()).not.toContain('undone')
})

test.each(names)(
	'calls that a model of %s writes into its answer are made, and its plan is taken from there',
	async (name) => {
		const calls = { tool_calls: [{ name: 'read_scene', args: { scene: 7 } }] }
		const host = await hostFor(name, {
			// The JSON stands after other words in a plain text answer, so the loop has to find it
			// there. The plan has no summary, hence the `agent ops` expected below.
			reply: (said) => `Sure: ${JSON.stringify(said.includes('Scene 7') ? { ops: [picture('dawn')] } : calls)}`,
		})
		const result = await runPluginAgentLoop(director, 'Begin', host)
		expect(result).toMatchObject({ ops: [{ op: 'add_node' }], summary: 'agent ops', iterations: 2, toolCalls: 1 })
	},
)

test('a plan that is written as a call ends the work too', async () => {
	const call = { tool_calls: [{ name: 'apply_ops', args: { ops: [picture('dawn')] } }] }
	const host = await hostFor('OpenAI', { reply: () => JSON.stringify(call) })
	const result = await runPluginAgentLoop(director, 'Begin', host)
	expect(result).toMatchObject({ ops: [{ op: 'add_node' }], iterations: 1 })
})

test('a plan that is cut off is paid for once; one that never passes ends', async () => {
	const host = await hostFor('Anthropic', { calls: () => plan({ op: 'delete_node', id: 'nobody' }) })
	// The input is empty because the answer ended at the token limit, so there is no plan to
	// check.
	const content = [{ type: 'tool_use', id: 'a', name: 'apply_ops', input: {} }]
	vendor.answerNext({ body: { content, stop_reason: 'max_tokens' } })
	await expect(runPluginAgentLoop(director, 'Begin', host)).rejects.toThrow(REASONS.agentCutOff)
	// The loop stops at once. Asking again would cost another answer that could be cut off at the
	// same limit.
	expect(vendor.requests).toHaveLength(1)
	// The queued answer is used up, so the vendor now sends the scripted plan, which is refused in
	// each turn until the limit is reached.
	const endless = runPluginAgentLoop(director, 'Begin', host, { maxIterations: 2 })
	await expect(endless).rejects.toThrow('agent loop exhausted after 2 iterations')
})
