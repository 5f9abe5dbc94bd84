// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { loadRunners, useRunners } from './runners'

test('what was set up while the runners were being read is known in the end, however slow the first answer is', async () => {
	const provider = { enabled: true, isDefault: false, hasKey: true, models: [], updatedAt: '', label: '', type: 'fal' }
	const main = answerPages({
		providers: { list: () => [], tasks: () => ({}) },
		plugins: { listProviderContributions: () => [] },
		routes: { resolve: () => new Promise((resolve) => setTimeout(resolve, 50)) },
	})
	const first = loadRunners()
	await vi.waitFor(() => expect(main.asked).toContain('routes.resolve'))
	main.answer({
		providers: { list: () => [{ ...provider, id: 'new', name: 'New' }] },
		routes: { resolve: () => ({ providerId: 'new', modelId: 'm' }) },
	})
	await Promise.all([first, loadRunners()])
	expect(useRunners.getState().providers).toMatchObject([{ id: 'new' }])
})
