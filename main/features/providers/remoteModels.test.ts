/*
 * Has `fetchRemoteModels`, `listRemoteModels` and `testProviderConnection` ask vendors that the
 * tests start themselves, and checks the models, verdicts and messages that come back. A test that
 * puts its server into `vendor` leaves closing it to `afterEach`, which also empties the cache of
 * `listRemoteModels`. Servers kept in a local constant are closed by the test itself. The last
 * test asks no server and checks what is guessed from a model's ID alone.
 */
import { afterEach, expect, test } from 'vitest'
import { guessModelCapabilities } from '#ai'
import { startAtOwnHost } from '../../../tests/ai/ownHost'
import { type ModelListStyle, modelList } from '../../../tests/app/vendors/modelList'
import { OWN_MODELS, ollama } from '../../../tests/app/vendors/ollama'
import { startVendor, type Vendor } from '../../../tests/app/vendors/startVendor'
import { clearRemoteModelCache, fetchRemoteModels, listRemoteModels, testProviderConnection } from './remoteModels'

/**
 * `+` means a space in a query string, so a key that goes into an address unencoded would arrive
 * changed.
 */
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

// `vendor` is not reset between tests, so a server may be closed a second time, and `close` must
// bear that.
afterEach(() => {
	vendor?.close()
	clearRemoteModelCache()
})

test.each([
	['openai', 'custom', '/v1/', 'gemini-2.5-flash'],
	['anthropic', 'anthropic', '', 'GEMINI-2.5-FLASH'],
	['gemini', 'gemini', '/v1beta', 'GEMINI-2.5-FLASH'],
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

test('a server on the own computer says itself what its models can do', async () => {
	vendor = await startVendor(ollama(OWN_MODELS))
	// `capsOf` asks about each model with a POST of its own here, instead of guessing from the ID.
	expect(await fetchRemoteModels(providerAt(`${vendor.url}/`, 'ollama'))).toEqual([
		{ id: 'llava:7b', name: 'llava:7b', caps: ['Text', 'Image'] },
		{ id: 'qwen3:8b', name: 'qwen3:8b', caps: ['Text'] },
	])
})

test('ten minutes long a provider is asked once, until it is changed', async () => {
	const { url, questions } = await open('openai')
	const provider = providerAt(url)
	// Neither call waits before it looks into `underWay`, so the second finds the request of the
	// first and gets the very same array, which `toBe` checks.
	const [models, same] = await Promise.all([listRemoteModels(provider), listRemoteModels(provider)])
	expect(same).toBe(models)
	await listRemoteModels(provider)
	expect(questions).toHaveLength(1)
	// The key is part of the hashed context, so a changed key misses the cache. This failure is
	// the second question and isn't kept; the third follows once the cache is empty.
	await expect(listRemoteModels({ ...provider, apiKey: 'sk-another' })).rejects.toThrow('HTTP 401')
	clearRemoteModelCache()
	await listRemoteModels(provider)
	expect(questions).toHaveLength(3)
})

test('failures say what is wrong, and never the key', async () => {
	const { url, questions, close } = await open('openai')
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
	// The style alone is 480 characters long, and `vendorReason` drops plain text of 300 or more.
	// The last sentence only gets through if `textOfPage` removes the style first.
	const filter = await startVendor(() => ({
		status: 403,
		body: Buffer.from(`<html><style>${'p { margin: 0 } '.repeat(30)}</style><p>Blocked by the office.</p></html>`),
	}))
	expect(await failureOf(filter.url)).toMatchObject({
		error: expect.stringMatching(/403.* — Blocked by the office\.$/),
	})
	filter.close()
	questions.length = 0
	expect(await failureOf(`${url}/old/v1/`)).toMatchObject({
		message: expect.stringMatching(/^Model fetch failed: HTTP 404 Not Found — .*Nothing answers/),
		error: expect.stringContaining('you can still save and use it'),
	})
	// After a 404, `requestListing` goes on to the address without the version. The first two
	// questions come from `fetchRemoteModels`; those of the connection test follow them.
	expect(questions.slice(0, 2).map(({ path }) => path)).toEqual(['/old/v1/models', '/old/models'])
	// The errors of `fetch` contain invalid addresses, and this address contains the key.
	expect(await failureOf('vendor.example', 'gemini')).toMatchObject({ reachable: false })
	expect(await failureOf(undefined, 'custom')).toMatchObject({
		error: 'API host not configured for provider type "custom"',
	})
	// Without a list, the connection test depends on `tryKey`, which can't tell at this host.
	// `reachable` then stays `undefined` instead of `false`.
	expect(await failureOf(url, 'fal')).toMatchObject({
		message: 'Provider type "fal" does not support automatic model listing — add model IDs manually',
		reachable: undefined,
		error: expect.stringMatching(/^fal offers no way to test a key/),
	})
	close()
	expect(await failureOf(url)).toMatchObject({
		reachable: false,
		error: expect.stringMatching(/^Cannot connect: connect ECONNREFUSED/),
	})
})

// With two of these vendors, a good key shows in an answer that finds no task: a 404 with
// `TaskNotFound`, or the status `UNKNOWN`. So the HTTP status alone doesn't decide.
test.each([
	['fal', 'https://api.fal.ai', /^\/v1\/models\/pricing\?endpoint_id=./, { body: { prices: [] } }],
	['vidu', 'https://api.vidu.cn', /^\/ent\/v2\/tasks\//, { status: 404, body: { reason: 'TaskNotFound' } }],
	[
		...(['dashscope', 'https://dashscope.aliyuncs.com', /^\/api\/v1\/tasks\//] as const),
		{ body: { output: { task_status: 'UNKNOWN' } } },
	],
	['zhipu', 'https://open.bigmodel.cn', /^\/api\/paas\/v4\/models$/, { body: { data: [] } }],
])('%s tells a good key from a bad one at its own address', async (type, host, question, answer) => {
	await startAtOwnHost(host, ({ method, path, headers }) => {
		if (method !== 'GET' || !question.test(path)) return undefined
		return headers.authorization?.endsWith(` ${apiKey}`) ? answer : { status: 401, body: { message: 'Who are you?' } }
	})
	const good = providerAt(undefined, type)
	expect(await testProviderConnection(good)).toMatchObject({ ok: true, reachable: true })
	expect(await testProviderConnection({ ...good, apiKey: 'sk-false-key' })).toMatchObject({
		...{ ok: false, reachable: true, error: expect.stringMatching(/does not accept this API key|^API key invalid/) },
	})
})

// A 401 alone doesn't make a key wrong: missing scopes leave `keyRefusal` undefined, while a 400
// with `API_KEY_INVALID` sets it to the vendor's "Sorry".
test.each([
	['openai', 401, { message: 'You have insufficient permissions. Missing scopes: api.model.read.' }, undefined],
	['openai', 403, { message: 'Not from your country' }, undefined],
	['openai', 401, { message: 'Nobody knows you' }, 'Nobody knows you'],
	['gemini', 400, { message: 'Sorry', details: [{ reason: 'API_KEY_INVALID' }] }, 'Sorry'],
	['gemini', 400, { message: 'User location is not supported' }, undefined],
])('%s calls a key wrong, or says nothing of it: %i %j', async (type, status, error, keyRefusal) => {
	vendor = await startVendor(() => ({ status, body: { error } }))
	const { ok, ...result } = await testProviderConnection(providerAt(vendor.url, type))
	expect([ok, result.keyRefusal]).toEqual([false, keyRefusal])
})

test.each(['openai', 'vidu'])('the sign-in page of a hotel says nothing about a key of %s', async (type) => {
	const body = Buffer.from(`<!doctype html><title>Hotel Aurora</title>${' '.repeat(300)}`)
	// Taken at face value, a listing answered with 200 would count as an accepted key, and a 401
	// as a refused one. `fetch` follows the redirect to the same page by itself.
	for (const answer of [{ body }, { status: 302, headers: { location: '/login' } }, { status: 401, body }]) {
		const hotel = await startVendor((request) => (request.path === '/login' ? { body } : answer))
		expect(await testProviderConnection(providerAt(hotel.url, type))).toEqual({
			...{ ok: false, reachable: false, latencyMs: expect.any(Number) },
			error: expect.stringMatching(/^Cannot connect: .*Hotel Aurora$/),
		})
		hotel.close()
	}
})

test('models that end soon, or have ended, are not listed', async () => {
	const day = (fromNow: number) => new Date(Date.now() + fromNow * 86_400_000).toISOString().slice(0, 10)
	vendor = await startVendor(() => {
		// An end in 20 days is too soon and one in 200 is not; the test leaves open where the
		// limit lies between them. `null` counts as no end.
		const ends = { gone: day(-1), leaving: day(20), later: day(200), stays: null }
		return { body: { data: Object.entries(ends).map(([id, shutdown_date]) => ({ id, shutdown_date })) } }
	})
	expect((await fetchRemoteModels(providerAt(vendor.url))).map(({ id }) => id)).toEqual(['later', 'stays'])
})

// `music` counts at the start of an ID but not after `my-`. An ID that tells nothing, even an
// empty one, yields `Text`; with no capability at all, `readListing` would drop the model.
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
