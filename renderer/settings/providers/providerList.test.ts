// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PluginProviderContribution, ProviderView } from '#shared'
import type { PushListener } from '../../core/pageBridge'
import type { ProviderEntry } from '../catalog'
import { changeModels, changeProvider, savePluginKey, saveProvider, useProviders } from './providerList'

/** The state of the main process. It answers requests in order, each after `answerWhen`. */
let stored: Partial<ProviderView>[]
/**
 * The listener that was registered last. Calling it plays a push from the main process.
 */
let news: PushListener
let answerWhen: Promise<void>
let refusal: string | undefined
let ofPlugins: PluginProviderContribution[]
let pluginKeys: unknown[]
let upserts: (Partial<ProviderView> & { apiKey?: string })[]

/**
 * Stands in for all requests: the second part of the path chooses the answer, and whatever isn't
 * named here is taken as an upsert.
 */
async function answer([path, [input]]: [string[], [Partial<ProviderView>]]) {
	// Taken before any waiting, so a list that is held back arrives with the state from when it
	// was asked for, even if upserts have changed `stored` since.
	const list = stored
	if (path[1] === 'tasks') return {}
	if (path[1] === 'listProviderContributions') return ofPlugins
	if (path[1] === 'setPluginKey') return { keys: pluginKeys.push(input) }
	if (path[1] === 'list') return await answerWhen.then(() => list)
	upserts.push(input)
	// Thrown before `stored` changes and without a push, so a refused upsert leaves only its
	// record in `upserts`.
	if (refusal) throw new Error(refusal)
	// Members that are undefined keep their stored value. Without this, an upsert with no key
	// would wipe the key of an earlier one.
	const given = Object.fromEntries(Object.entries(input).filter(([, value]) => value !== undefined))
	stored = [...stored.filter(({ id }) => id !== input.id), { ...stored.find(({ id }) => id === input.id), ...given }]
	// The change is already stored here, but the reply and the push wait until the test lets them
	// go.
	await answerWhen
	news({}, undefined)
	return {}
}

const model = (modelId: string) => ({ modelId, caps: ['Text'], enabled: true }) as ProviderView['models'][number]
const settled = () => act(async () => await vi.waitFor(() => new Promise((done) => setTimeout(done, 5))))

/**
 * `drawn` collects the providers of every render, so a test can also check states that were
 * visible only briefly. `find` and `error` read the latest render.
 */
async function openList() {
	const drawn: ProviderEntry[][] = []
	const { result } = renderHook(() => {
		const list = useProviders()
		drawn.push(list.providers)
		return list
	})
	await settled()
	return {
		drawn,
		find: (id: string) => result.current.providers.find((provider) => provider.id === id),
		error: () => result.current.error,
	}
}

beforeEach(() => {
	stored = [
		{ id: 'own', type: 'openai', name: 'Own', models: ['a', 'b', 'c'].map(model), enabled: false, hasKey: true },
	]
	upserts = []
	ofPlugins = []
	pluginKeys = []
	refusal = undefined
	answerWhen = Promise.resolve()
	globalThis.pageBridge = {
		channels: {
			invoke: (_channel: string, { args }: { args: [string[], [Partial<ProviderView>]] }) => answer(args),
			on: (_channel: string, listener: PushListener) => (news = listener),
			removeListener: () => {},
		},
	} as unknown as typeof globalThis.pageBridge
})
afterEach(() => {
	cleanup()
	globalThis.pageBridge = undefined
})

test('quick changes keep each other, whatever arrives between them', async () => {
	const list = await openList()
	let letAnswer = () => {}
	answerWhen = new Promise((resolve) => (letAnswer = resolve))
	const without = (id: string) => changeModels('own', (models) => models.filter((model) => model.id !== id))
	const toggle = () => changeProvider('own', ({ enabled }) => ({ enabled: !enabled }))
	// A list asked for now holds the old values and is kept back by `answerWhen`, so it arrives
	// after the changes below.
	await act(async () => news({}, undefined))
	act(() => {
		// Each change must build on the one before: a, b, c without a and then without c leaves b,
		// and `enabled` turns from false to true.
		without('a')
		toggle()
		without('c')
		changeProvider('own', () => ({ apiKey: 'sk-1' }))
	})
	const expected = { models: [{ id: 'b', caps: ['Text'], enabled: true }], enabled: true }
	// Forgets the renders so far, so that only those after the release are compared.
	list.drawn.length = 0
	letAnswer()
	await settled()
	// The old list must never be shown in between, because the user's next change would be based on it.
	for (const providers of [...list.drawn, [list.find('own')]]) expect(providers.at(-1)).toMatchObject(expected)
	expect(stored).toEqual([expect.objectContaining({ models: [model('b')], enabled: true, apiKey: 'sk-1' })])
	// One upsert for each change, in order. The key goes out only with the change that set it, and
	// the stored provider still has all four changes.
	expect(upserts.map(({ apiKey }) => apiKey)).toEqual([undefined, undefined, undefined, 'sk-1'])
})

test('a change that can not be stored is taken back and explained', async () => {
	const list = await openList()
	refusal = 'The disk is full'
	act(() => changeProvider('own', () => ({ enabled: true })))
	// The change shows at once, before the refusal has arrived.
	expect(list.find('own')?.enabled).toBe(true)
	await settled()
	expect([list.find('own')?.enabled, list.error()]).toEqual([false, 'The disk is full'])
	// `saveProvider` passes the failure on to its caller, whereas `changeProvider` above reports
	// it through the list's `error`.
	await act(() => expect(saveProvider(list.find('own')!)).rejects.toThrow('The disk is full'))
})

test('a vendor of a plugin stands after the others, with its key; one whose name is taken is left out', async () => {
	const vendor = { pluginId: 'demo', modalities: ['video', 'lipsync', 'audio', 'smell'], hasKey: false }
	ofPlugins = [
		{ ...vendor, type: 'own' },
		{ ...vendor, type: 'filmhouse', keyLabel: 'Ticket', requiresKey: true },
	]
	const list = await openList()
	const filmhouse = list.find('filmhouse')!
	expect(list.drawn.at(-1)?.at(-1)).toBe(filmhouse)
	// The four modalities end up as two capabilities of a single model, which is named after the
	// vendor's type.
	expect(filmhouse).toMatchObject({ models: [{ id: 'filmhouse', caps: ['Video', 'Audio'] }], keyLabel: 'Ticket' })
	expect(list.find('own')?.pluginId).toBeUndefined()
	savePluginKey(filmhouse, 'k')
	await settled()
	expect(pluginKeys).toEqual([{ pluginId: 'demo', providerType: 'filmhouse', key: 'k' }])
})
