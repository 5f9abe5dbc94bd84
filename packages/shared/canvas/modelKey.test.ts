/*
 * Checks how a model key is split into provider and model, and when a node's separate fields are
 * used instead.
 */
import { expect, test } from 'vitest'
import { modelKey, nodeModelRef, parseModelKey } from './modelKey'

test.each([
	[modelKey('openai', 'gpt-4o'), { providerId: 'openai', modelId: 'gpt-4o' }],
	['groq::openai/gpt::oss', { providerId: 'groq', modelId: 'openai/gpt::oss' }],
	['::gpt-4o', undefined],
	['openai::', undefined],
	['gpt-4o', undefined],
	['', undefined],
	[undefined, undefined],
])('the model key %s is read', (key, expected) => {
	expect(parseModelKey(key)).toEqual(expected)
})

test('a node’s key wins over the provider and model that older nodes keep apart', () => {
	const apart = { providerId: 'gemini', model: 'veo' }
	expect(nodeModelRef({ data: { ...apart, genModelKey: 'a::b' } })).toEqual({ providerId: 'a', modelId: 'b' })
	// Without "::" the key `b` can't be read, so both parts come from the separate fields.
	expect(nodeModelRef({ data: { ...apart, genModelKey: 'b' } })).toEqual({ providerId: 'gemini', modelId: 'veo' })
})
