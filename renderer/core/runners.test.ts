// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { type KnownProvider, loadRunners, usePayers, useRunners } from './runners'

test('what was set up while the runners were being read is known in the end, however slow the first answer is', async () => {
	const provider = { enabled: true, isDefault: false, hasKey: true, models: [], updatedAt: '', label: '', type: 'fal' }
	const main = answerPages({
		providers: { list: () => [], tasks: () => ({}) },
		plugins: { listProviderContributions: () => [] },
		routes: { resolve: () => new Promise((resolve) => setTimeout(resolve, 50)) },
	})
	const first = loadRunners()
	// Once the routes are asked for, the first reading has cleared `next`. The later `loadRunners`
	// call therefore starts a second reading instead of sharing the first.
	await vi.waitFor(() => expect(main.asked).toContain('routes.resolve'))
	main.answer({
		providers: { list: () => [{ ...provider, id: 'new', name: 'New' }] },
		routes: { resolve: () => ({ providerId: 'new', modelId: 'm' }) },
	})
	// The first reading is held up for 50 ms by its route. By then `lastAnswered` is 2, so reading
	// 1 may only add missing routes, and its empty provider list is dropped.
	await Promise.all([first, loadRunners()])
	expect(useRunners.getState().providers).toMatchObject([{ id: 'new' }])
})

test.each([
	['a model that one provider offers', ['a film'], []],
	['a model that two providers offer', ['b picture'], ['B']],
	['models of two providers', ['a film', 'b picture'], ['A', 'B']],
	['a model that only a switched-off provider offers besides', ['a sound'], []],
])('for %s, the payers are named as far as the model leaves them open', (_, made, names) => {
	// This list never arrives, so the reading that `usePayers` starts on mounting can't overwrite
	// the providers set below.
	answerPages({ providers: { list: () => new Promise(() => {}) } })
	const provider = (id: string, models: string[], enabled = true) =>
		({
			id,
			name: id.toUpperCase(),
			enabled,
			models: models.map((modelId) => ({ modelId, enabled: true })),
		}) as KnownProvider
	// `picture` is offered by two enabled providers. `sound` is also offered twice, but `c` is
	// switched off and doesn't count, so `a sound` needs no payer named.
	const providers = [
		provider('a', ['picture', 'film', 'sound']),
		provider('b', ['picture']),
		provider('c', ['sound'], false),
	]
	useRunners.setState({ providers })
	const makers = made.map((maker) => {
		const [providerId, modelId] = maker.split(' ')
		return { providerId, modelId }
	})
	expect(renderHook(() => usePayers(makers)).result.current).toEqual(names)
})
