/*
 * Checks the provider catalog and the model facts against the real data, not fixtures, so changes
 * to that data can fail these tests. The first tests cover the list of providers, the choice of
 * providers for a task and the presets for vendors. The group after them covers looking up,
 * indexing, ordering and formatting facts about models.
 */
import { describe, expect, test } from 'vitest'
import {
	buildModelMetadataIndex,
	customPresetOf,
	customProviderTypes,
	formatContextWindow,
	knownModelIds,
	lookupModelMetadata,
	type ModelEntry,
	orderModelSuggestions,
	ProviderCatalog,
	providersForTask,
} from '.'

const row = (id: string) => ProviderCatalog.find((provider) => provider.id === id)!

test('every service stands once in the catalog, with an address that is safe for a key', () => {
	const ids = ProviderCatalog.map(({ id }) => id)
	expect(ids.length).toBeGreaterThan(250)
	// A `Set` keeps the first of equal ids, so any duplicate makes the lists differ.
	expect(ids).toEqual([...new Set(ids)])
	// From `abacus` on the ids must be sorted; the ones before it may stand in any order.
	const others = ids.slice(ids.indexOf('abacus'))
	expect(others).toEqual([...others].sort())

	const names = ProviderCatalog.map(({ name }) => name)
	expect(names).not.toContain('')
	// Exactly these two names may occur a second time, and in this order.
	expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual(['Qiniu', 'SiliconFlow'])
	const hosts = ProviderCatalog.flatMap(({ apiHost, anthropicApiHost = '' }) => [apiHost, anthropicApiHost])
	// Allowed are an empty address, HTTPS, plain HTTP to this computer with a port, and a template
	// that begins with `${`.
	for (const host of hosts) expect(host).toMatch(/^$|^https:\/\/|^http:\/\/127\.0\.0\.1:|^\$\{/)
})

test('models for a task come from providers that have one switched on, else from any', () => {
	const provider = (...models: ModelEntry[]) => ({ ...row('openai'), models })
	const film: ModelEntry = { id: 'film', caps: ['Video'] }
	// Both providers have the same video model, but in `off` it is disabled.
	const [able, off] = [provider(film), provider({ ...film, enabled: false })]
	expect(providersForTask([off, able], 'text-to-video')).toEqual([able])
	// Neither has a model for music, so the whole list comes back instead of an empty one.
	expect(providersForTask([off, able], 'text-to-music')).toEqual([off, able])
})

test('a vendor that only its record tells of is offered with its models, also as one of people’s own', () => {
	const { name, apiHost, models } = row('vidu')
	expect(models.map(({ id }) => id)).toContain('viduq3-pro')
	expect(customPresetOf('vidu')).toEqual({ apiHost, models })
	expect(customProviderTypes('en-US')).toContainEqual({ value: 'vidu', label: name })
	// `openai` is an API of many services, so there is no single address to fill in.
	expect(customPresetOf('openai')).toBeUndefined()
})

describe('facts about models', () => {
	test('are found under the name that the service has in the table', () => {
		// The id is in capitals to show that case does not matter.
		expect(lookupModelMetadata('gemini', 'GEMINI-2.5-PRO')).toMatchObject({ toolCall: true, attachment: true })
		expect(lookupModelMetadata('ollama', 'llama3.1')).toBeUndefined()
		expect(knownModelIds('zai')).toContain('glm-5.2')
	})

	test('models are suggested that the vendor still has, its own record’s first', () => {
		const ids = knownModelIds('openai')
		expect(ids.slice(0, 2)).toEqual(['gpt-6.2-sol', 'gpt-6.1-sol'])
		expect(ids).toContain('gpt-5.5-pro')
		// The filter picks out `gpt-4o` and every id that starts with `gpt-image-1`; none of them
		// may be suggested.
		expect(ids.filter((id) => /^gpt-(4o|image-1.*)$/.test(id))).toEqual([])
	})

	test('are read under short and long names; what has the wrong type is passed over', () => {
		// Both names of the context window are given, and the long one wins: 7, not 5. The price 0
		// is kept, `o` is dropped as a string, and `n` and `b` are passed over because they are
		// not objects. The key is in lower case.
		const table = { A: { M: { c: 5, contextWindow: 7, i: 0, o: '1', r: true, name: 'Em' }, n: 3 }, b: null }
		expect([...buildModelMetadataIndex(table)]).toEqual([
			['a::m', { contextWindow: 7, inputPrice: 0, reasoning: true, name: 'Em' }],
		])
		expect(buildModelMetadataIndex('nothing').size).toBe(0)
	})

	test('suggestions begin with the newest', () => {
		const ids = ['gpt-4.1', 'gpt-5.4-mini', 'o3', 'gpt-5.1-chat-latest', 'gpt-5.4-nano']
		// `gpt-5.4-nano` comes before `gpt-4.1`, and the id with `latest` leads although its
		// version, 5.1, is below 5.4.
		expect(ids.sort(orderModelSuggestions)).toEqual([
			'gpt-5.1-chat-latest',
			'gpt-5.4-nano',
			'gpt-5.4-mini',
			'gpt-4.1',
			'o3',
		])
	})

	// Thousands are counted as 1000 and rounded: 1,047,576 gives 1048K, where dividing by 1024
	// would give 1023K. Below 1000 the number stays as it is.
	test.each([
		[999, '999'],
		[1500, '2K'],
		[1_047_576, '1048K'],
	])('a context window of %i tokens reads %s', (tokens, label) => {
		expect(formatContextWindow(tokens)).toBe(label)
	})
})
