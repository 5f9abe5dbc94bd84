import { afterEach, expect, test } from 'vitest'
import { guessModelCapabilities } from '#ai'
import { type ModelListStyle, modelList } from '../../../tests/app/vendors/modelList'
import { startVendor, type Vendor } from '../../../tests/app/vendors/startVendor'
import { clearRemoteModelCache, fetchRemoteModels, listRemoteModels, testProviderConnection } from './remoteModels'

const apiKey = 'sk-true-key/+'
let vendor: Vendor | undefined

async function open(style: ModelListStyle) {
	vendor = await startVendor(modelList(style, apiKey, ['gemini-2.5-flash', 'llama3']))
	return vendor
}

const providerAt = (baseURL: string | undefined, type = 'openai', key = apiKey) => ({
	providerId: 'p',
	type,
	apiKey: key,
	baseURL,
})

afterEach(() => {
	vendor?.close()
	clearRemoteModelCache()
})

test.each([
	['openai', 'custom', '/v1/', 'gemini-2.5-flash'],
	['anthropic', 'anthropic', '', 'GEMINI-2.5-FLASH'],
	['gemini', 'gemini', '/v1beta', 'GEMINI-2.5-FLASH'],
	['ollama', 'ollama', '/', 'gemini-2.5-flash'],
] as const)('%s tells its models, with or without a version in the host', async (style, type, path, name) => {
	const { url } = await open(style)
	const [first, second] = await fetchRemoteModels(providerAt(url + path, type))
	expect(first).toEqual({ id: 'gemini-2.5-flash', name, caps: ['Text', 'Image', 'Video'] })
	expect(second?.caps).toEqual(['Text'])
	expect(await testProviderConnection(providerAt(url + path, type))).toEqual({
		ok: true,
		reachable: true,
		latencyMs: expect.any(Number),
		modelCount: 2,
	})
})

test('ten minutes long a provider is asked once, until it is changed', async () => {
	const { url, requests } = await open('openai')
	const provider = providerAt(url)
	const [models, same] = await Promise.all([listRemoteModels(provider), listRemoteModels(provider)])
	expect(same).toBe(models)
	await listRemoteModels(provider)
	expect(requests).toHaveLength(1)
	await expect(listRemoteModels({ ...provider, apiKey: 'sk-another' })).rejects.toThrow('HTTP 401')
	clearRemoteModelCache()
	await listRemoteModels(provider)
	expect(requests).toHaveLength(3)
})

test('failures say what is wrong, and never the key', async () => {
	const { url, requests, close } = await open('openai')
	const falseKey = 'sk-false-key'
	const failureOf = async (baseURL: string | undefined, type?: string) => {
		const provider = providerAt(baseURL, type, falseKey)
		const message = await fetchRemoteModels(provider).then(String, (error: Error) => error.message)
		const { ok, reachable, error } = await testProviderConnection(provider)
		expect(ok).toBe(false)
		expect(message + error).not.toContain(falseKey)
		return { message, reachable, error }
	}

	expect(await failureOf(url)).toEqual({
		message: 'Model fetch failed: HTTP 401 Unauthorized — Incorrect API key provided: ….',
		reachable: true,
		error: 'API key invalid or unauthorized (HTTP 401) — Incorrect API key provided: ….',
	})
	requests.length = 0
	expect(await failureOf(`${url}/old/v1/`)).toMatchObject({
		message: expect.stringMatching(/^Model fetch failed: HTTP 404 Not Found — .*Nothing answers/),
		error: expect.stringContaining('you can still save and use it'),
	})
	expect(requests.slice(0, 3).map(({ path }) => path)).toEqual(['/old/v1/v1/models', '/old/v1/models', '/old/models'])
	// `fetch` quotes an address that it cannot read, and the key stands in it.
	expect(await failureOf('vendor.example', 'gemini')).toMatchObject({ reachable: false })
	expect(await failureOf(undefined, 'custom')).toMatchObject({
		error: 'API host not configured for provider type "custom"',
	})
	expect(await failureOf(url, 'fal')).toMatchObject({
		error: 'Provider type "fal" does not support automatic model listing — add model IDs manually',
	})
	close()
	expect(await failureOf(url)).toMatchObject({
		reachable: false,
		error: expect.stringMatching(/^Cannot connect: connect ECONNREFUSED/),
	})
})

test.each([
	['whisper-1', ['Audio']],
	['music-01', ['Music']],
	['my-music-01', ['Text']],
	['claude-sonnet-4-5', ['Text', 'Image']],
	['gpt-image-1.5', ['Image']],
	['gemini-3.8-flash', ['Text', 'Image']],
	['gemini-2.5-flash-image', ['Image']],
	['Hunyuan3D', ['3D']],
	['', ['Text']],
])('%j can probably do %j', (modelId, capabilities) => {
	expect(guessModelCapabilities(modelId)).toEqual(capabilities)
})
