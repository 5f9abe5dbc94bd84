/*
 * Tests how providers and plugin keys are stored, read, shown and chosen, from the router's
 * procedures down to the files on disk. A test either writes the providers file itself with
 * `store`, to get records that a save wouldn't make, or goes through `upsertProvider` and the
 * router. Pushes to windows end up as channel names in `sent`, and local servers from
 * `startVendor` answer in place of real vendors. The data folder, the keychain and `sent` are
 * shared by all tests, so they are set up anew before each one.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { Readable } from 'node:stream'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type ImageAdapter, registerVendorAdapters, textAdapterFor, unregisterVendorAdapters, VendorRefusal } from '#ai'
import { isOutage, sentenceOf } from '#shared'
import { OWN_MODELS, ollama } from '../../../tests/app/vendors/ollama'
import { openAiModels } from '../../../tests/app/vendors/openai'
import { startVendor } from '../../../tests/app/vendors/startVendor'
import { pluginKeysFile, providersFile, userDataDir } from '../../core/paths'
import { setKeychain } from '../../core/secrets'
import type { InvokeProcedure } from '../../ipc/procedures'
import { removePluginVendors, setPluginVendors } from './contributedVendors'
import { explainRefusal } from './explainRefusal'
import { askForText } from './findServing'
import { getPluginProviderKey, reprotectPluginKeys, setPluginProviderKey } from './pluginKeys'
import { resolveProviderContext } from './providerContext'
import { providersRouter } from './providersRouter'
import { resolveRoute } from './routes'
import { routesRouter } from './routesRouter'
import { putProviderSession } from './sessions/accountStore'
import { listProviders, noteRefusal, providerIdForTask, reprotectProviderKeys, upsertProvider } from './store'
import { registerWebProviders } from './web-sites/registerWebProviders'

/**
 * `vi.mock` is moved above the imports, so the list that its replacement functions use has to be
 * created just as early.
 */
const sent = vi.hoisted(() => [] as string[])
vi.mock('../../ipc/push', () => ({
	broadcast: (channel: string) => void sent.push(channel),
	// The channel is recorded only once the change has succeeded. A failed change rejects for the
	// caller and leaves `sent` as it was.
	notifyProvidersChanged: async (change: Promise<unknown>) => {
		const result = await change
		sent.push('providers:changed')
		return result
	},
}))

/**
 * Reverses the text instead of encrypting it: 'sk-secret' becomes the bytes of 'terces-ks'. That
 * is enough to tell a protected secret from a plain one without a system service.
 */
const keychain = {
	unlock: async () => {},
	isAvailable: () => true,
	backend: () => 'secret_service',
	encrypt: (text: string) => Buffer.from(text.split('').reverse().join('')),
	decrypt: (bytes: Uint8Array) => Buffer.from(bytes).toString().split('').reverse().join(''),
}

// biome-ignore lint/suspicious/noExplicitAny: pages may send anything
async function call({ schema, handle }: InvokeProcedure<any, any>, input?: unknown): Promise<any> {
	// The handler gets the parsed input, so the schema's defaults and checks apply in the tests
	// too. Input that the schema refuses makes the promise reject.
	return await handle([schema ? schema.parse(input) : input], { senderId: 1 })
}
/**
 * Replaces the whole file, past any protection or conversion, so records may lack fields or have
 * old ones. Without arguments it leaves an empty list.
 */
const store = (...providers: object[]) => writeFileSync(providersFile, JSON.stringify(providers))

beforeEach(() => {
	// `force` keeps this from throwing when the folder doesn't exist yet.
	rmSync(userDataDir, { recursive: true, force: true })
	mkdirSync(userDataDir, { recursive: true })
	setKeychain(keychain)
	// Emptied in place, because the mock goes on using this same array.
	sent.length = 0
})
afterEach(() => setKeychain(undefined))

test('keys and headers are encrypted, never shown, and stay when a page saves what it sees', async () => {
	const { upsert } = providersRouter
	const extraHeaders = { 'X-Team': 'team-secret', 'X-Title': 'Vellora' }
	const shown = await call(upsert, { id: 'p', type: 'openai', apiKey: 'sk-secret', extraHeaders })
	expect(shown).toMatchObject({ hasKey: true, extraHeaders: { 'X-Team': '', 'X-Title': '' } })
	// Both the answer and the file are searched for the plain secret and for its base64 form,
	// because base64 alone would hide nothing. 'team-secret' has 11 bytes, so its base64 ends in
	// one '=', which is cut off before the search.
	for (const text of [JSON.stringify(shown), readFileSync(providersFile, 'utf8')]) {
		for (const secret of ['sk-secret', 'team-secret']) {
			expect(text).not.toContain(secret)
			expect(text).not.toContain(Buffer.from(secret).toString('base64').replace(/=+$/, ''))
		}
	}
	expect(sent).toEqual(['providers:changed'])

	// Saves what the page saw, with a few changes. The empty key and the empty `X-Team` keep their
	// stored values, `X-Title` is missing and therefore goes, and `X-New` is added. An empty
	// `apiHost` does count as given, and comes out of the context as no address.
	await call(upsert, { ...shown, apiKey: '', extraHeaders: { 'X-Team': '', 'X-New': 'new' }, apiHost: '' })
	expect(await resolveProviderContext('p')).toEqual({
		providerId: 'p',
		type: 'openai',
		apiKey: 'sk-secret',
		baseURL: undefined,
		headers: { 'X-Team': 'team-secret', 'X-New': 'new' },
	})
})

test('secrets from a time without a keychain are encrypted once', async () => {
	// Without a keychain, the key below is stored as plain text with `encrypted: false`, which is
	// what the later calls look for.
	setKeychain(undefined)
	await upsertProvider({ id: 'p', type: 'openai', apiKey: 'sk-open' })
	await upsertProvider({ id: 'keyless', type: 'ollama' })
	await setPluginProviderKey('plugin', 'painter', 'pk-open')
	const stored = JSON.parse(readFileSync(providersFile, 'utf8'))
	// A header whose value is a bare string, without the note whether it is encrypted.
	store(...stored, { id: 'old', type: 'custom', extraHeaders: { Authorization: 'Bearer mine' } })
	setKeychain(keychain)
	// The first run changes 'p' for its key and 'old' for its header; 'keyless' has no secret and
	// isn't counted. The second run finds nothing left to do, so repeating it is harmless.
	expect([await reprotectProviderKeys(), await reprotectProviderKeys()]).toEqual([2, 0])
	expect([await reprotectPluginKeys(), await reprotectPluginKeys()]).toEqual([1, 0])
	expect(await getPluginProviderKey('painter')).toBe('pk-open')
	expect(readFileSync(providersFile, 'utf8')).not.toContain('Bearer mine')
	expect(await resolveProviderContext('p')).toMatchObject({ apiKey: 'sk-open' })
	expect(await resolveProviderContext('old')).toMatchObject({ headers: { Authorization: 'Bearer mine' } })
})

test('a key in a locked keychain says so, and works once that is open', async () => {
	await upsertProvider({ id: 'p', type: 'openai', name: 'Mine', apiKey: 'sk-secret' })
	let isOpen = false
	const decrypt = (bytes: Uint8Array) => {
		if (!isOpen) throw new Error('DBus error: Prompt dismissed')
		return keychain.decrypt(bytes)
	}
	// `unlock` still does nothing here, so the key can't be decrypted. The list shows this as an
	// obstacle, whereas resolving the provider rejects with the same sentence.
	setKeychain({ ...keychain, decrypt })
	const said = expect.stringMatching(/^The API key of Mine lies in the system's keychain, which can't be opened/)
	expect((await listProviders())[0]?.obstacle).toEqual(said)
	await expect(resolveProviderContext('p')).rejects.toMatchObject({ message: said })
	const unlock = async () => {
		isOpen = true
	}
	setKeychain({ ...keychain, decrypt, unlock })
	// Resolving comes before the list is read again, because it unlocks the keychain. `obstacleOf`
	// merely tries to decrypt and would still report the lock.
	expect(await resolveProviderContext('p')).toMatchObject({ apiKey: 'sk-secret' })
	expect((await listProviders())[0]?.obstacle).toBeUndefined()
})

test('each key is tried as it is stored; a refusal is remembered until another comes or an order goes through', async () => {
	const vendor = await startVendor(openAiModels({ apiKey: 'sk-good' }))
	onTestFinished(vendor.close)
	const save = (apiKey?: string) =>
		call(providersRouter.upsert, { id: 'p', type: 'openai', apiHost: vendor.url, apiKey })
	const readiness = async () => await call(routesRouter.readiness)
	const obstacle = expect.stringMatching(/^p does not accept the API key: Incorrect API key provided/)
	// Nothing is stored yet, so there is no provider whose obstacle could be told.
	expect(await readiness()).toEqual({ isReady: false })
	await save('sk-wrong')
	// The save doesn't wait for the trial of the key, yet the readiness asked for right after it
	// already has the result.
	expect(await readiness()).toEqual({ isReady: false, obstacle })
	// No key is given and the address is the same, so `applyProviderInput` keeps both the stored
	// key and its refusal.
	await save()
	expect((await listProviders())[0]).toMatchObject({ obstacle })
	await save('sk-good')
	expect(await readiness()).toEqual({ isReady: true })
	// A refusal that comes up during an order is noted for the provider just like one from the
	// trial, here with the vendor's own words 'Who?'.
	await explainRefusal(new VendorRefusal('Who?', 'wrongKey'), 'p')
	expect((await listProviders())[0]?.obstacle).toBe('p does not accept the API key: Who?')
	// A failure with status 500 says nothing about the key. It must still be recognisable as an
	// outage after it has been put into words.
	const outage = new VendorRefusal('Internal error', undefined, undefined, 500)
	expect(isOutage(sentenceOf((await explainRefusal(outage, 'p'))!))).toBe(true)
	// `undefined` takes the note away, although the stored key is still the same.
	await noteRefusal('p', undefined)
	expect(await readiness()).toEqual({ isReady: true })
	// With the server closed, the trial of the next key gets no answer. That isn't a refusal, so
	// the provider counts as ready.
	vendor.close()
	await save('sk-unheard')
	expect(await readiness()).toEqual({ isReady: true })
})

test('a site where nobody is signed in is asked last, and nobody counts as ready for it', async () => {
	registerWebProviders()
	// The `apiKey` makes the provider pass as one that has a key. Whether somebody is signed in
	// depends on the account stored for it, not on this text.
	const site = (name: string) => ({ id: `${name}-web`, type: `${name}-web`, apiKey: 'cookie-session' })
	await upsertProvider({ ...site('doubao'), isDefault: true })
	expect(await call(routesRouter.readiness)).toEqual({ isReady: false })
	await upsertProvider(site('qwen'))
	const account = {
		providerId: 'qwen-web',
		status: 'unused',
		cookieHeaderEnc: btoa('who=mei'),
		encrypted: false,
	} as const
	await putProviderSession(() => account, account.providerId)
	// 'doubao-web' is the default, but has no account, so the site with an account goes first.
	expect(await resolveRoute('text-to-image')).toMatchObject({ providerId: 'qwen-web' })
	expect(await call(routesRouter.readiness)).toEqual({ isReady: true })
})

test('what a server of the own computer has is stored once it is switched on', async () => {
	const server = await startVendor(ollama(OWN_MODELS))
	onTestFinished(server.close)
	// The provider is off and lists 'old', a model that the server doesn't have.
	store(
		{ id: 'gpt', type: 'openai' },
		{ id: 'o', type: 'ollama', apiHost: server.url, enabled: false, models: [{ modelId: 'old' }] },
	)
	const gone = 'http://127.0.0.1:9'
	// No server is expected at this address. The provider is stored as switched on all the same,
	// since `storeProvider` ignores a failed reading of the models; its list stays empty, so there
	// is no route.
	await call(providersRouter.upsert, { id: 'o', type: 'ollama', enabled: true, apiHost: gone, models: [] })
	await expect(resolveRoute('text')).rejects.toThrow('No route/model')
	// `upsertProvider` alone doesn't read the server's models, so it is resolving the route that
	// fetches them here.
	await upsertProvider({ id: 'o', type: 'ollama', apiHost: server.url })
	expect(await resolveRoute('text')).toEqual({ providerId: 'o', modelId: 'llava:7b' })
	// Switches the provider off and gives it an outdated list, so that the next save through the
	// router counts as switching on and replaces 'old' by what the server has.
	await upsertProvider({ id: 'o', type: 'ollama', enabled: false, models: [{ modelId: 'old' }] })
	await call(providersRouter.upsert, { id: 'o', type: 'ollama', enabled: true })
	expect((await listProviders())[1]?.models.map(({ modelId }) => modelId)).toEqual(['llava:7b', 'qwen3:8b'])
	expect(await resolveRoute('text')).toEqual({ providerId: 'o', modelId: 'llava:7b' })
	// The user removes a model.
	await upsertProvider({
		id: 'o',
		type: 'ollama',
		models: [
			{ modelId: 'gone', caps: ['Text'] },
			{ modelId: 'qwen3:8b', caps: ['Text'] },
		],
	})
	// The first model in the list doesn't exist on the server, yet the order still gets its
	// answer.
	const answer = await askForText({}, ({ context, modelId }) =>
		textAdapterFor(context, modelId).generate({ prompt: 'Hello' }),
	)
	expect(answer.text).toBe('You said: Hello')
})

test('what people do while a server tells its models outlasts that', async () => {
	const tell = ollama(OWN_MODELS)
	let act: () => Promise<unknown>
	let acted: Promise<unknown> | undefined
	// Holds an answer back until `act` is done. `??=` starts `act` at the first request only;
	// later requests wait for the same promise, so the change happens once however many models are
	// asked about.
	async function* onceActed(answer: unknown) {
		acted ??= act()
		await acted
		yield JSON.stringify(answer)
	}
	const server = await startVendor((request) => {
		const answer = tell(request)
		// Only the details of a model are held back. By then `adoptModels` is waiting for the
		// server, so the change is stored between its start and its end.
		return request.path === '/api/show' ? { ...answer, body: Readable.from(onceActed(answer?.body)) } : answer
	})
	onTestFinished(server.close)
	const whileTelling = async (people: typeof act) => {
		act = people
		// Forgets the earlier change, otherwise `onceActed` would not run the new one.
		acted = undefined
		await call(providersRouter.upsert, { id: 'o', type: 'ollama', enabled: true, apiHost: server.url })
		// Without this, the test could pass though the server was never asked and nothing happened
		// in between.
		expect(acted).toBeDefined()
	}
	const off = { modelId: 'qwen3:8b', enabled: false }
	// The user switches a model off while the server is still answering. `adoptModels` looks at
	// the stored models only after that, so it finds `enabled: false` and keeps it, while
	// 'llava:7b' is new and starts enabled.
	await whileTelling(() => upsertProvider({ id: 'o', type: 'ollama', models: [off] }))
	expect((await listProviders())[0]?.models).toMatchObject([{ modelId: 'llava:7b', enabled: true }, off])
	// Needed so that the next save counts as switching on and asks the server again.
	await upsertProvider({ id: 'o', type: 'ollama', enabled: false })
	// A provider removed in the meantime must not come back with the models that arrive
	// afterwards.
	await whileTelling(() => call(providersRouter.remove, 'o'))
	expect(await listProviders()).toEqual([])
})

test('providers of earlier releases are read', async () => {
	// The first record has no id, and uses `label`, `baseURL` and `model` where records now have
	// `name`, `apiHost` and `models`. As its list is empty, `model` becomes its one model. The
	// second mixes `id` and `modelId`, and has a text where a list of capabilities belongs.
	store(
		{ type: 'openai', label: 'Mine', baseURL: 'http://host', models: [], model: 'x', apiKey: 'left over' },
		{
			id: 'agnes',
			type: 'agnes',
			models: [
				{ id: 'agnes-video-v2.0', enabled: false, maxRefImages: 4 },
				{ modelId: 'other', caps: 'Text' },
				{ modelId: 'agnes-video-2.5', name: 'agnes-video-V2.0', caps: ['Text'] },
			],
		},
	)
	const [mine, agnes] = await listProviders()
	expect(mine).toMatchObject({ name: 'Mine', apiHost: 'http://host', enabled: true, hasKey: false, model: 'x' })
	expect(mine).not.toHaveProperty('apiKey')
	// `readProviderRecord` makes up an id if there is none. A second reading gives the same one,
	// so it must have been stored.
	expect((await listProviders())[0]?.id).toBe(mine?.id)
	// Both spellings of the video model end up as one entry, enabled because one of the two was.
	// 'Text' isn't a list, so 'other' gets no capabilities. The slice leaves out models of the
	// vendor that may follow.
	expect(agnes?.models.slice(0, 2)).toEqual([
		{ modelId: 'agnes-video-2.5', name: 'Agnes-Video-2.5', caps: ['Video'], enabled: true },
		{ modelId: 'other', caps: [], enabled: true },
	])
})

test('names that the vendor has no more lead to new ones, at its own address only', async () => {
	const models = ['gpt-image-1', 'gpt-4o', 'tts-1', 'gpt-4o-mini', 'mine'].map((modelId) => ({
		...{ modelId, name: 'Old', caps: ['Image'] },
		...{ enabled: modelId === 'gpt-4o-mini', maxRefImages: 1 },
	}))
	store({ id: 'own', type: 'openai', models }, { id: 'relay', type: 'openai', apiHost: 'https://relay', models })
	const [own, relay] = await listProviders()
	// Five models become three. Only 'gpt-4o-mini' was enabled, and its successor stays so;
	// replaced models lose the old name and limit, while 'mine', which the vendor doesn't know, is
	// kept unchanged.
	expect(own?.models).toEqual([
		{ modelId: 'gpt-image-2.6-flare', name: 'GPT Image 2.6 Flare', caps: ['Image'], enabled: false },
		{ modelId: 'gpt-6-luna', name: 'GPT-6 Luna', caps: ['Text', 'Image'], enabled: true },
		models[4],
	])
	// Another address may serve the old names still, so nothing is replaced there.
	expect(relay?.models).toEqual(models)
})

test('what a vendor brings later joins the stored models once; what people remove stays away', async () => {
	store({ id: 'gemini', type: 'gemini', models: [{ modelId: 'mine' }] })
	const idsOf = async () => (await listProviders())[0]!.models.map(({ modelId }) => modelId)
	// The vendor's models are added behind the user's own during reading, and noted in
	// `offeredModels`.
	const [mine, first, ...others] = await idsOf()
	expect([mine, others.length > 2]).toEqual(['mine', true])
	// Keeps one of the offered models and drops the rest. They stay away on the next reading and
	// after a change that gives no `models`, because they count as offered.
	await upsertProvider({ id: 'gemini', type: 'gemini', models: [{ modelId: first! }] })
	expect(await idsOf()).toEqual([first])
	await upsertProvider({ id: 'gemini', type: 'gemini', enabled: false })
	expect(await idsOf()).toEqual([first])

	store()
	// A new provider with an explicit empty list stays empty: `applyProviderInput` puts the given
	// list back after the vendor's models were noted as offered.
	await upsertProvider({ id: 'gemini', type: 'gemini', models: [] })
	expect(await idsOf()).toEqual([])
	store({ id: 'ollama', type: 'ollama', models: [{ modelId: 'mine' }] })
	expect(await idsOf()).toEqual(['mine'])
})

test('changes at the same time are all kept, and one provider is the default', async () => {
	const ids = ['a', 'b', 'c', 'd']
	// All four write to the same file at once. None may be lost, and since each asks to be the
	// default, the last one, 'd', remains it.
	await Promise.all(ids.map((id) => upsertProvider({ id, type: 'openai', isDefault: true })))
	await Promise.all([
		call(providersRouter.remove, 'a'),
		upsertProvider({ id: 'c', type: 'openai', name: 'C', isDefault: false }),
	])
	expect((await listProviders()).map(({ id, name, isDefault }) => [id, name, isDefault])).toEqual([
		['b', 'b', false],
		['c', 'C', false],
		['d', 'd', true],
	])
})

const video = [{ modelId: 'v', caps: ['Video'] }]
const off = [{ modelId: 'v', caps: ['Video'], enabled: false }]
// The records are as short as a file may hold them; any `apiKeyEnc` that isn't empty counts as a
// key. Where 'a' has a key but no video model, 'b' serves. In the last case nobody has a key, and
// 'b' is still named though its video model is off.
test.each([
	{ name: 'none', providers: [], usual: undefined, forVideo: undefined },
	{
		name: 'a key outweighs being the default or enabled',
		providers: [
			{ id: 'a', enabled: false, apiKeyEnc: 'x' },
			{ id: 'b', isDefault: true, models: video },
		],
		forVideo: 'b',
	},
	{
		name: 'the default among those with a key',
		providers: [
			{ id: 'a', apiKeyEnc: 'x', models: video },
			{ id: 'b', apiKeyEnc: 'x', models: video, isDefault: true },
		],
		forVideo: 'b',
	},
	{
		name: 'nobody is able to, or has a key',
		providers: [
			{ id: 'a', enabled: false },
			{ id: 'b', models: off },
		],
		forVideo: 'b',
	},
])('which provider serves: $name', async ({ providers, forVideo }) => {
	store(...providers)
	expect(await providerIdForTask('text-to-video', 'Video')).toBe(forVideo)
})

test('only servers that need no key do without one', async () => {
	store({ id: 'o', type: 'ollama' }, { id: 'c', type: 'custom' }, { id: 'p', type: 'openai', name: 'Mine' })
	// Both types are in `KEYLESS_TYPES`, so the empty key is passed on instead of being reported.
	expect([await resolveProviderContext('o'), await resolveProviderContext('c')]).toMatchObject([
		{ apiKey: '' },
		{ apiKey: '' },
	])
	await expect(resolveProviderContext('p')).rejects.toThrow('Provider "Mine" has no API key — fill one in before')
	// `listModels` tries again without a key, but if that fails too, the error about the missing
	// key is the one that comes out.
	await expect(call(providersRouter.listModels, 'p')).rejects.toThrow('has no API key')
	await expect(resolveProviderContext('gone')).rejects.toThrow('Provider "gone" not found')
})

test('a vendor that a plugin needs is added once, and takes the place of no other', async () => {
	await upsertProvider({ id: 'mine', type: 'openai', apiKey: 'sk' })
	// The wanted id already belongs to the OpenAI provider, which must not be overwritten.
	const wanted = { type: 'fal', id: 'mine', models: [{ id: 'm' }] }
	// Both calls start before either has stored anything. One creates the provider, and the other
	// has to find it and answer with its id.
	const [first, second] = await Promise.all([1, 2].map(() => call(providersRouter.ensureConfigured, wanted)))
	expect([first.created, second]).toEqual([true, { created: false, id: first.id }])
	expect((await listProviders()).map(({ type }) => type)).toEqual(['openai', 'fal'])
	// Only the creating call tells the windows; `upsertProvider`, called directly, sends nothing.
	expect(sent).toHaveLength(1)
	expect(await call(providersRouter.findByType, 'fal')).toMatchObject({
		id: first.id,
		hasKey: false,
		models: [{ id: 'm', caps: [], enabled: true }],
	})
	expect(await call(providersRouter.findByType, 'vidu')).toBeNull()
})

test('the vendor of a plugin needs a key only where the plugin says so', async () => {
	const vendors = ['open', 'closed'].map((type) => ({ type, modalities: ['image'], requiresKey: type === 'closed' }))
	setPluginVendors('plugin', { vendors, openSettings: () => undefined })
	const adapters = { closed: { image: () => ({}) as ImageAdapter } }
	registerVendorAdapters(adapters)
	// The registered vendors outlive a test, so they have to be taken out again.
	onTestFinished(() => {
		removePluginVendors('plugin')
		unregisterVendorAdapters(adapters)
	})
	expect(await call(routesRouter.readiness)).toEqual({ isReady: false })
	// No provider is stored yet, so 'closed' is looked up as a vendor type.
	await expect(resolveProviderContext('closed')).rejects.toThrow('has no API key')
	// From here on each type is also the id of a stored provider, so `resolveProviderContext`
	// takes its other path. The key set for the plugin has to be found there as well.
	for (const type of ['open', 'closed']) await call(providersRouter.ensureConfigured, { type, id: type })
	expect(await resolveProviderContext('open')).toMatchObject({ apiKey: '' })
	await expect(resolveProviderContext('closed')).rejects.toThrow('has no API key')
	await call(providersRouter.setPluginKey, { pluginId: 'plugin', providerType: 'closed', key: 'pk' })
	expect(await resolveProviderContext('closed')).toMatchObject({ apiKey: 'pk' })
})

test('a damaged file of plugin keys is kept aside when the next key is saved', async () => {
	vi.spyOn(console, 'error').mockImplementation(() => {})
	// The text breaks off in the middle of an entry, so it can't be parsed. Saving 'two' starts a
	// new list, and the damaged file stays under another name.
	writeFileSync(pluginKeysFile, '[{"providerType":"one","apiKeyEnc"')
	await setPluginProviderKey('plugin', 'two', 'k2')
	expect(await getPluginProviderKey('two')).toBe('k2')
	expect(readdirSync(userDataDir).filter((name) => name.startsWith('plugin-keys.json.corrupt-'))).toHaveLength(1)
})
