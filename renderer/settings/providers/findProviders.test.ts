/*
 * Checks against the real catalog that Chinese and Latin queries find their provider, and that a
 * name leads to the provider in use.
 */
import { expect, test } from 'vitest'
import { ProviderCatalog } from '../catalog'
import { findNamed, matchesProviderSearch } from './findProviders'

test.each([
	['doubao', 'doubao'],
	['豆包', 'doubao'],
	['智谱', 'zhipu'],
	['硅基', 'silicon'],
	['通义', 'dashscope'],
	['阿里云百炼', 'dashscope'],
	['无问', 'infini'],
	['月之暗面', 'moonshot'],
])('%s finds %s', (query, id) => {
	const found = ProviderCatalog.filter((provider) => matchesProviderSearch(provider, query))
	expect(found.map((provider) => provider.id)).toContain(id)
	// A search that matched everything would pass the check above, so the number of hits is
	// limited too.
	expect(found.length).toBeLessThan(20)
})

test('who is sent to a provider lands at the one in use, also when the catalog has another of its name', () => {
	const [first] = ProviderCatalog
	const relay = { ...first!, id: 'relay', type: 'openai', name: 'MiniMax', enabled: true, hasKey: true }
	const providers = [...ProviderCatalog, relay]
	expect(findNamed(providers, 'MiniMax')?.id).toBe('relay')
	expect(findNamed(providers, 'fal')?.id).toBe('fal')
})
