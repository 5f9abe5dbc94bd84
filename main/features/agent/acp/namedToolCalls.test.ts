import { expect, test } from 'vitest'
import { fail, succeed } from '../tools/agentTool'
import { NamedToolCalls } from './namedToolCalls'

test('a call that an agent only tells of is run once it has ended, and answered', async () => {
	const answers: object[] = []
	const run = async (name: string, input: unknown) =>
		name === 'generate_media' ? fail('node not found', { candidates: ['Cat'] }) : succeed({ name, input })
	const calls = new NamedToolCalls({ run }, (update) => answers.push(update))
	const tell = async (toolCallId: string, title: string, rawInput: object) => {
		await calls.take({ sessionUpdate: 'tool_call', toolCallId, title, rawInput })
		await calls.take({ sessionUpdate: 'tool_call_update', toolCallId, status: 'in_progress' })
		await calls.take({ sessionUpdate: 'tool_call_update', toolCallId, status: 'completed' })
		await calls.take({ sessionUpdate: 'tool_call_update', toolCallId, status: 'completed' })
	}
	await tell('1', 'vellora:read_node', { node: 'Cat' })
	await tell('2', 'tessaro:generate', {})
	await tell('3', 'mcp__vellora-canvas__ping', {})
	const text = (text: string) => [{ type: 'content', content: { type: 'text', text } }]
	expect(answers).toMatchObject([
		{
			toolCallId: '1',
			status: 'completed',
			title: 'vellora:read_node',
			content: text('{"name":"read_node","input":{"node":"Cat"}}'),
		},
		{
			toolCallId: '2',
			status: 'failed',
			content: text('{"ok":false,"error":"node not found","candidates":["Cat"]}'),
		},
	])
})
