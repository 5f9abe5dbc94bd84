/*
 * Checks which provider and model `resolveRoute` picks for a task, from stored routes, the state
 * of the providers, the models they list and the vendors of plugins. Each test describes its
 * providers with `store`, which overwrites the whole file, so nothing of an earlier list remains.
 * Routes and replaced models are kept elsewhere and outlast a call of `store`, which is why tests
 * that set a route also clear it.
 */
import { writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { registerVendorAdapters, type TextAdapter, unregisterVendorAdapters } from '#ai'
import type { AiTask } from '#shared'
import * as jsonFile from '../../core/jsonFile'
import { providersFile } from '../../core/paths'
import { removePluginVendors, setPluginVendors } from './contributedVendors'
import { replaceModel } from './replacedModels'
import { clearRoute, listRoutes, resolveRoute, setRoute } from './routes'

/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../ipc/push')

const apiKeyEnc = Buffer.from('sk').toString('base64')
/**
 * The provider's own fields are spread last, so a test can take the key away with `apiKeyEnc: ''`
 * or override `encrypted`.
 */
const store = (...providers: object[]) =>
	writeFileSync(
		providersFile,
		JSON.stringify(providers.map((provider) => ({ apiKeyEnc, encrypted: false, ...provider }))),
	)
const models = (...caps: string[]) => caps.map((cap) => ({ modelId: `my-${cap}`, caps: [cap] }))

test('a route holds for its task, the later one, even when its provider has gone', async () => {
	store()
	const route = (task: AiTask, modelId: string) => ({ task, providerId: 'gone', modelId })
	// The three changes overlap, and none may be lost. The second route for `text` replaces the
	// first and moves to the end, which gives the order expected below.
	await Promise.all([setRoute(route('text', 'a')), setRoute(route('lipsync', 'b')), setRoute(route('text', 'c'))])
	expect(await listRoutes()).toEqual([route('lipsync', 'b'), route('text', 'c')])
	expect(await resolveRoute('text')).toEqual({ providerId: 'gone', modelId: 'c' })
	await clearRoute('text')
	await clearRoute('lipsync')
	await expect(resolveRoute('text')).rejects.toThrow('No provider configured — add one in Provider settings first')
})

test.each<[AiTask, string, string]>([
	['text', 'gemini', 'gemini-3.8-flash'],
	['text-to-image', 'gemini', 'gemini-nano-banana-3'],
	['text-to-music', 'own', 'music-2.6'],
	['text-to-speech', 'own', 'my-Audio'],
])('without a route, %s goes to %s with %s', async (task, providerId, modelId) => {
	const song = { modelId: 'music-2.6', caps: ['Music'] }
	// `gemini` is the default and lists an `Audio` model, yet speech goes to `own`, because the
	// type of a provider must be able to do the task as well. `gemini` has no `apiHost` and writes
	// with its type's usual model, not with `my-Text`. For music, `music-2.6` wins although
	// `my-Music` is listed before it.
	store(
		{ id: 'gemini', type: 'gemini', models: models('Text', 'Image', 'Audio'), isDefault: true },
		{ id: 'own', type: 'minimax', apiHost: 'https://own', models: [...models('Music', 'Audio'), song] },
	)
	expect(await resolveRoute(task)).toEqual({ providerId, modelId })
})

test('whoever lacks a key, or whose key is refused, is asked last, unless people have made that one the default', async () => {
	const [gpt, llama] = [
		{ id: 'gpt', type: 'openai', models: models('Text') },
		{ id: 'llama', type: 'ollama', apiKeyEnc: '', models: models('Text') },
	]
	const writer = async (...providers: object[]) => {
		store(...providers)
		return (await resolveRoute('text')).providerId
	}
	// Being the default doesn't make up for a missing key. `llama` has none either, but its type
	// can be asked without one.
	expect(await writer({ ...gpt, apiKeyEnc: '', isDefault: true }, llama)).toBe('llama')
	expect(await writer({ ...gpt, refusal: 'No' }, llama)).toBe('llama')
	// A refused key still beats a provider that is switched off.
	expect(await writer({ ...gpt, refusal: 'No' }, { ...llama, enabled: false })).toBe('gpt')
	const second = { ...gpt, id: 'second' }
	expect(await writer({ ...gpt, refusal: 'No' }, second)).toBe('second')
	// The default keeps its place with a refused key, with a key marked as encrypted that isn't,
	// and with an empty list of models. Without `isDefault`, an empty list is enough to lose to
	// `second`.
	expect(await writer(second, { ...gpt, refusal: 'No', isDefault: true })).toBe('gpt')
	expect(await writer(second, { ...gpt, encrypted: true, isDefault: true })).toBe('gpt')
	expect(await writer(second, { ...gpt, models: [], isDefault: true })).toBe('gpt')
	expect(await writer({ ...gpt, models: [] }, second)).toBe('second')
	// At a host of its own, the default lists models for pictures only, so texts go to `second`,
	// even though that one lists nothing.
	expect(
		await writer(
			{ ...gpt, apiHost: 'https://gpt', models: models('Image'), isDefault: true },
			{ ...second, models: [] },
		),
	).toBe('second')
	expect(await writer(llama, gpt)).toBe('gpt')
	await setRoute({ task: 'text', providerId: 'gpt', modelId: 'x' })
	onTestFinished(() => clearRoute('text'))
	expect(await writer({ ...gpt, apiKeyEnc: '' }, llama)).toBe('gpt')
})

test('a key that was added for texts pays for no pictures in place of the default one', async () => {
	const relay = { id: 'relay', type: 'openai', apiHost: 'https://relay', models: models('Text'), isDefault: true }
	const painter = async (other: object) => {
		store({ id: 'other', type: 'openai', ...other }, relay)
		return (await resolveRoute('text-to-image')).providerId
	}
	// The default `relay` lists no model for pictures either, but gives way only to a provider
	// that seems meant for them: one that lists an `Image` model, or one at its vendor's own
	// address that lists nothing. With a foreign host and no list, `other` isn't preferred.
	expect(await painter({ models: models('Text') })).toBe('relay')
	expect(await painter({ apiHost: 'https://second' })).toBe('relay')
	expect(await painter({ models: models('Image') })).toBe('other')
	expect(await painter({})).toBe('other')
})

test('a film from a picture goes to a model that sees it', async () => {
	// Both models have the same capability, so only their IDs can tell which one starts from a
	// picture.
	const models = ['happyhorse-1.1-t2v', 'happyhorse-1.1-i2v'].map((modelId) => ({ modelId, caps: ['Video'] }))
	store({ id: 'films', type: 'dashscope', apiHost: 'https://films', models })
	const modelFor = async (task: AiTask) => (await resolveRoute(task)).modelId
	expect([await modelFor('text-to-video'), await modelFor('image-to-video')]).toEqual(models.map((m) => m.modelId))
})

test.each([
	['https://dashscope.aliyuncs.com/compatible-mode/v1', 'qwen3.8-max', 'happyhorse-1.1-t2v'],
	['https://open.bigmodel.cn/api/paas/v4/', 'glm-5.3', 'cogvideox-3'],
	// A subscription that is only for texts.
	['https://open.bigmodel.cn/api/coding/paas/v4', 'glm-5.3', undefined],
])('a service stored for its texts, at %s, writes with %s and films with %s', async (apiHost, writer, filmer) => {
	// The stored type is `openai` each time, so the usual models must be found by the host, and
	// for the subscription by its path too.
	store({ id: 'old', type: 'openai', apiHost })
	expect((await resolveRoute('text')).modelId).toBe(writer)
	const film = resolveRoute('text-to-video').then(({ modelId }) => modelId)
	if (filmer) expect(await film).toBe(filmer)
	else await expect(film).rejects.toThrow('No route/model')
})

test('nobody is asked for what their vendor cannot do', async () => {
	store({ id: 'mine', type: 'openai', models: models('Audio') })
	await expect(resolveRoute('text-to-speech')).rejects.toThrow(
		'No route/model for task "text-to-speech" on provider "openai"',
	)
})

test("a plugin's vendor does what no provider can be asked for now", async () => {
	const contribution = { atelier: { text: () => ({}) as TextAdapter } }
	registerVendorAdapters(contribution)
	// The plugin announces only music, but its adapter has `text`, and that is enough to be asked
	// for texts. The vendor's type serves as the provider's ID.
	setPluginVendors('plugin', { vendors: [{ type: 'atelier', modalities: ['music'] }], openSettings: () => undefined })
	onTestFinished(() => {
		unregisterVendorAdapters(contribution)
		removePluginVendors('plugin')
	})
	const own = { id: 'own', type: 'gemini' }
	const servedBy = async (provider: object) => {
		store({ ...own, ...provider })
		return (await resolveRoute('text')).providerId
	}
	expect(await servedBy({})).toBe('own')
	expect(await servedBy({ apiKeyEnc: '' })).toBe('atelier')
	expect(await servedBy({ enabled: false })).toBe('atelier')
	expect(await servedBy({ refusal: 'Incorrect API key provided' })).toBe('atelier')
	expect(await servedBy({ refusal: 'Incorrect API key provided', isDefault: true })).toBe('own')
})

test('a service that speaks a vendor’s language is asked for its own models', async () => {
	const service = { id: 'seek', type: 'openai', apiHost: 'https://seek', isDefault: true }
	store({ ...service, models: models('Text') })
	expect(await resolveRoute('text')).toEqual({ providerId: 'seek', modelId: 'my-Text' })
	// `reader` comes first and has `Image` too, but beside `Text`. The model with `Image` alone is
	// taken to make the picture.
	store({ ...service, models: [{ modelId: 'reader', caps: ['Text', 'Image'] }, ...models('Image')] })
	expect(await resolveRoute('text-to-image')).toEqual({ providerId: 'seek', modelId: 'my-Image' })
})

test('texts need a route where the vendor has no usual model', async () => {
	// The listed `my-Text` isn't chosen by itself for this type; a route has to name it.
	store({ id: 'own', type: 'custom', models: models('Text') })
	await expect(resolveRoute('text')).rejects.toThrow('No route/model for task "text" on provider "custom"')
})

test('pictures of pictures go where pictures of words do, else to who takes pictures', async () => {
	const serve = async (...providers: object[]) => {
		store(...providers)
		return await resolveRoute('image-to-image')
	}
	const [gpt, klein] = [
		{ id: 'gpt', type: 'openai' },
		{ id: 'fal', type: 'fal', isDefault: true },
	]
	const edit = 'blackforestlabs/flux-3/klein/edit-image'
	expect(await serve(gpt, klein)).toEqual({ providerId: 'fal', modelId: edit })
	// `blind` is the default and lists an `Image` model, but its vendor takes no pictures as
	// input, so the choice passes to `gpt`.
	const blind = { id: 'blind', type: 'zhipu', isDefault: true, models: models('Image') }
	expect(await serve(blind, gpt)).toEqual({ providerId: 'gpt', modelId: 'gpt-image-2.6-flare' })

	onTestFinished(() => Promise.all([clearRoute('text-to-image'), clearRoute('image-to-image')]).then(() => {}))
	// With no route of its own, `image-to-image` follows the one for `text-to-image`, even past
	// the default `fal`. Its own route, set next, comes before that.
	await setRoute({ task: 'text-to-image', providerId: 'gpt', modelId: 'gpt-image-2.6-sunburst' })
	expect(await serve(gpt, klein)).toEqual({ providerId: 'gpt', modelId: 'gpt-image-2.6-sunburst' })
	await setRoute({ task: 'image-to-image', providerId: 'fal', modelId: edit })
	expect(await serve(gpt, klein)).toEqual({ providerId: 'fal', modelId: edit })
})

test('what has taken the place of a model serves where nobody chooses, and leads on when it goes too', async () => {
	store({ id: 'gpt', type: 'openai' })
	const replace = (model: string, successor: string) => replaceModel({ providerId: 'gpt', model, successor })
	const served = async () => (await resolveRoute('text-to-image')).modelId
	await replace('gpt-image-2.6-flare', 'b')
	expect(await served()).toBe('b')
	// `keepSuccessor` also redirects the earlier entry, so the usual model leads straight to `c`
	// in one lookup. The next step closes the circle: the entry of the usual model is removed
	// because it works again, and `b` and `c` both lead to it.
	await replace('b', 'c')
	expect(await served()).toBe('c')
	await replace('c', 'gpt-image-2.6-flare')
	expect(await served()).toBe('gpt-image-2.6-flare')
	// Successors belong to one provider ID, so `other` keeps the usual model although it has the
	// same type. The entry for `gpt` stays stored, which matters to any test added after this one.
	store({ id: 'other', type: 'openai' })
	await replace('gpt-image-2.6-flare', 'b')
	expect(await served()).toBe('gpt-image-2.6-flare')
})

test('a full disk that takes no note of a model’s successor fails nothing', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	const writing = vi.spyOn(jsonFile, 'replaceJsonFile').mockRejectedValue(new Error('ENOSPC'))
	onTestFinished(() => writing.mockRestore())
	await replaceModel({ providerId: 'gpt', model: 'gone', successor: 'b' })
	// Without this check, the test would also pass if `replaceModel` had returned before trying to
	// write, as it does for a successor it already knows.
	expect(writing).toHaveBeenCalled()
})
