/*
 * Checks that a provider which is switched off gets no new order, whether the order, a route or
 * nothing at all points to it, while a call that leaves out the fourth argument of `findServing`
 * still reaches it. The tests write the providers file and then ask the routing functions, so each
 * answer has to follow from what was stored last. Routes and plugin vendors that a test sets are
 * taken back by `onTestFinished`, which also runs after a failed assertion.
 */
import { writeFileSync } from 'node:fs'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { providersFile } from '../../core/paths'
import { removePluginVendors, setPluginVendors } from './contributedVendors'
import { type Choice, findMaker, findServing } from './findServing'
import { clearRoute, listRoutes, resolveRoute, setRoute } from './routes'

const key = { apiKeyEnc: Buffer.from('sk').toString('base64'), encrypted: false }
/**
 * Replaces the whole list. `store()` leaves no provider at all, and one that isn't passed again is
 * gone.
 */
const store = (...providers: object[]) => writeFileSync(providersFile, JSON.stringify(providers))
/**
 * Ark is the default as well as switched off, so the tests also show that being the default
 * doesn't bring it orders.
 */
const ark = { id: 'ark', type: 'doubao', name: 'Ark', enabled: false, isDefault: true, ...key }
const [SEEDREAM, FLARE] = ['doubao-seedream-5-5-261028', 'gpt-image-2.6-flare']

beforeEach(() => store(ark, { id: 'gpt', type: 'openai', ...key }))

test.each<[string, Choice]>([
	['its own model', { providerId: 'ark', modelId: SEEDREAM }],
	['the provider alone', { providerId: 'ark' }],
	['nobody', {}],
])('where an order names %s, nothing new goes to who is switched off; what is under way goes on', async (_, choice) => {
	// The route leads to Ark too. Even the empty choice would end there if the switch were
	// ignored.
	await setRoute({ task: 'text-to-image', providerId: 'ark', modelId: SEEDREAM })
	onTestFinished(() => clearRoute('text-to-image'))
	expect(await findServing('text-to-image', choice, 'words', [])).toMatchObject({ providerId: 'gpt', modelId: FLARE })
	expect(await findMaker('text-to-image', choice, 'words')).toEqual({
		...{ type: 'openai', providerId: 'gpt', modelId: FLARE },
	})
	// The route still exists here, as it is cleared only when the test ends, but it isn't listed
	// while its provider is off.
	expect(await listRoutes()).toEqual([])
	const taken = { providerId: 'ark', modelId: SEEDREAM }
	// The same choice as in the first case, but without the list as fourth argument. This stands
	// for work under way, so Ark keeps it.
	expect(await findServing('text-to-image', taken, 'words')).toMatchObject(taken)
})

test('where nobody else can do it, people read who is switched off', async () => {
	const writer = { id: 'seek', type: 'openai', apiHost: 'https://seek', models: [{ modelId: 'w', caps: ['Text'] }] }
	// The other provider has only a text model and can't take the picture, so the error names Ark
	// and its switch.
	store(ark, { ...writer, ...key })
	const said = 'Ark is switched off — switch it on in Settings → AI Providers.'
	await expect(findServing('text-to-image', { providerId: 'ark' }, 'words', [])).rejects.toThrow(said)
	store(ark)
	await expect(resolveRoute('text')).rejects.toThrow('No route/model for task "text" on provider "doubao"')
	// Without a key, Ark doesn't count as configured, and the hint to switch it on is not given.
	store({ ...ark, apiKeyEnc: '' })
	await expect(resolveRoute('text-to-image')).rejects.toThrow('No provider configured')
})

test("a plugin's vendor gets nothing either once its card is switched off", async () => {
	setPluginVendors('plugin', { vendors: [{ type: 'vidu', modalities: ['video'] }], openSettings: () => undefined })
	onTestFinished(() => removePluginVendors('plugin'))
	store()
	expect(await resolveRoute('text-to-video')).toMatchObject({ providerId: 'vidu' })
	// This card has the vendor's type but another id. It still switches the vendor off, even for
	// the order below that names `vidu`.
	store({ id: 'own', type: 'vidu', name: 'Own', enabled: false, ...key })
	await expect(resolveRoute('text-to-video')).rejects.toThrow('Own is switched off')
	const agreed = { providerId: 'vidu', modelId: 'vidu', isAgreed: true }
	await expect(findServing('text-to-video', agreed, 'words', [])).rejects.toThrow('Own is switched off')
})

test('an order at an agreed price goes to its provider and model, or to nobody', async () => {
	const agreed = { providerId: 'ark', modelId: 'doubao-seedream-5-0-pro-260628', isAgreed: true }
	const find = async () => {
		const { providerId, modelId } = await findServing('text-to-image', agreed, 'words', [])
		return { providerId, modelId, isAgreed: true }
	}
	// The other provider could take an ordinary order here, but an agreed one fails rather than
	// move to it.
	await expect(find()).rejects.toThrow('Ark is switched off')
	// Neither the noted refusal nor the route set below may turn the agreed order away from Ark.
	store({ ...ark, enabled: true, refusal: 'No such key' }, { id: 'gpt', type: 'openai', ...key })
	expect(await find()).toEqual(agreed)
	await setRoute({ task: 'text-to-image', providerId: 'gpt', modelId: FLARE })
	onTestFinished(() => clearRoute('text-to-image'))
	expect(await find()).toEqual(agreed)
})
