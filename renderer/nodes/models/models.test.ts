/*
 * Checks how model keys are read and how the built-in catalog is copied and merged with a stored
 * list. The tests use the real catalog, so the numbers in them change with the lists in
 * `builtInModels.ts`.
 */
import { expect, test } from 'vitest'
import { catalogModelsOf, MODEL_CATALOG, mergeCatalogModels, modelKey, nodeModelRef, parseModelKey } from '.'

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

// The key 'b' has no '::' and can't be read, so the separate fields count again.
test('a node’s key wins over the provider and model that older nodes keep apart', () => {
	const apart = { providerId: 'gemini', model: 'veo' }
	expect(nodeModelRef({ data: { ...apart, genModelKey: 'a::b' } })).toEqual({ providerId: 'a', modelId: 'b' })
	expect(nodeModelRef({ data: { ...apart, genModelKey: 'b' } })).toEqual({ providerId: 'gemini', modelId: 'veo' })
})

test('the catalog knows its reference caps, also that of a model that takes none', () => {
	// Models that two providers share count twice.
	expect([...MODEL_CATALOG.values()].flat()).toHaveLength(109)
	const caps = Object.fromEntries(catalogModelsOf('minimax').map(({ id, maxRefImages }) => [id, maxRefImages]))
	// 0 means that the model is known to take none, `undefined` that nothing is known.
	expect(caps).toMatchObject({ 'image-01': 0, 'MiniMax-Hailuo-02': 2, 'MiniMax-M3': undefined })
})

test('new catalog models join a stored list at its end, and a complete list stays the same object', () => {
	const own = { id: 'mine', caps: [], enabled: false }
	const merged = mergeCatalogModels('gemini', [own])
	expect(merged[0]).toBe(own)
	// The own model and the six of `gemini`.
	expect(merged).toHaveLength(7)
	expect(mergeCatalogModels('gemini', merged)).toBe(merged)
	// Changes a copy only; the next call has to return fresh capabilities.
	catalogModelsOf('gemini')[0]!.caps.push('Music')
	expect(catalogModelsOf('gemini')[0]!.caps).not.toContain('Music')
})
