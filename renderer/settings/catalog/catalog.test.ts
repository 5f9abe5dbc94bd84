import { describe, expect, test } from 'vitest'
import {
	buildModelMetadataIndex,
	formatContextWindow,
	lookupModelMetadata,
	MetadataKeyMap,
	type ModelEntry,
	metadataModelIds,
	orderModelSuggestions,
	ProviderCatalog,
	providersForTask,
	suggestedModelsForTask,
} from '.'

const row = (id: string) => ProviderCatalog.find((provider) => provider.id === id)!

test('every service stands once in the catalog, with an address that is safe for a key', () => {
	expect(ProviderCatalog).toHaveLength(262)
	expect(new Set(ProviderCatalog.map(({ id }) => id)).size).toBe(262)
	const others = ProviderCatalog.slice(69).map(({ id }) => id)
	expect(others).toEqual([...others].sort())
	expect(ProviderCatalog.filter(({ type }) => type !== 'openai')).toHaveLength(22)
	expect(ProviderCatalog.filter(({ anthropicApiHost }) => anthropicApiHost !== undefined)).toHaveLength(22)

	const names = ProviderCatalog.map(({ name }) => name)
	expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual(['Qiniu', 'SiliconFlow'])
	const hosts = ProviderCatalog.flatMap(({ apiHost, anthropicApiHost = '' }) => [apiHost, anthropicApiHost])
	for (const host of hosts) expect(host).toMatch(/^$|^https:\/\/|^http:\/\/127\.0\.0\.1:|^\$\{/)
})

describe('models for a task', () => {
	const provider = (type: string, ...models: ModelEntry[]) => ({ ...row('openai'), type, models })
	const film: ModelEntry = { id: 'film', caps: ['Video'] }

	test('come from providers that have one switched on, else from any', () => {
		const [able, off] = [provider('a', film), provider('b', { ...film, enabled: false })]
		expect(providersForTask([off, able], 'text-to-video')).toEqual([able])
		expect(providersForTask([off, able], 'text-to-music')).toEqual([off, able])
	})

	test('are ours for the vendor, then the provider’s own, each once', () => {
		const minimax = provider('minimax', { id: 'MiniMax-Hailuo-02', caps: ['Video'] }, film, { id: 'words' })
		expect(suggestedModelsForTask(minimax, 'text-to-video')).toEqual(['MiniMax-Hailuo-02', 'film'])
		expect(suggestedModelsForTask(minimax, 'lipsync')).toEqual([])
	})
})

describe('facts about models', () => {
	test('are found under the name that the service has in the table', () => {
		expect(MetadataKeyMap.size).toBe(225)
		expect(lookupModelMetadata('gemini', 'GEMINI-2.5-PRO')).toMatchObject({ toolCall: true, attachment: true })
		expect(lookupModelMetadata('ollama', 'llama3.1')).toBeUndefined()
		expect(metadataModelIds('zai')).toEqual(metadataModelIds('zhipu'))
		expect(metadataModelIds('zai')).not.toEqual([])
	})

	test('are read under short and long names; what has the wrong type is passed over', () => {
		const table = { A: { M: { c: 5, contextWindow: 7, i: 0, o: '1', r: true, name: 'Em' }, n: 3 }, b: null }
		expect([...buildModelMetadataIndex(table)]).toEqual([
			['a::m', { contextWindow: 7, inputPrice: 0, reasoning: true, name: 'Em' }],
		])
		expect(buildModelMetadataIndex('nothing').size).toBe(0)
	})

	test('suggestions begin with the newest', () => {
		const ids = ['gpt-4.1', 'gpt-5.4-mini', 'o3', 'gpt-5.1-chat-latest', 'gpt-5.4-nano']
		expect(ids.sort(orderModelSuggestions)).toEqual([
			'gpt-5.1-chat-latest',
			'gpt-5.4-nano',
			'gpt-5.4-mini',
			'gpt-4.1',
			'o3',
		])
	})

	test.each([
		[999, '999'],
		[1500, '2K'],
		[1_047_576, '1048K'],
	])('a context window of %i tokens reads %s', (tokens, label) => {
		expect(formatContextWindow(tokens)).toBe(label)
	})
})
