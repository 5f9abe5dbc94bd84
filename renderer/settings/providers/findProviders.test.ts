import { expect, test } from 'vitest'
import { ProviderCatalog } from '../catalog'
import { matchesProviderSearch } from './findProviders'

test.each([
	['doubao', 'doubao'],
	['豆包', 'doubao'],
	['智谱', 'zhipu'],
	['硅基', 'silicon'],
	['通义', 'dashscope'],
	['无问', 'infini'],
	['月之暗面', 'moonshot'],
])('%s finds %s', (query, id) => {
	const found = ProviderCatalog.filter((provider) => matchesProviderSearch(provider, query))
	expect(found.map((provider) => provider.id)).toContain(id)
	expect(found.length).toBeLessThan(20)
})
