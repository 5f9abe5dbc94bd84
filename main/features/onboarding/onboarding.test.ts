/*
 * Tests onboarding from the stored state to the first local answer, against real files and a fake
 * Ollama server. Only the push to windows is mocked, and the mock hands back the promise it gets,
 * so `switchOn` still waits until the provider is stored. The tests call the functions behind the
 * router, not its procedures.
 */
import { writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { OWN_MODELS, ollama } from '../../../tests/app/vendors/ollama'
import { startVendor } from '../../../tests/app/vendors/startVendor'
import { onboardingFile, providersFile } from '../../core/paths'
import { readBoardFile, writeBoardFile } from '../canvas/store'
import { resolveRoute } from '../providers/routes'
import { probeLocalOllama, tryLocalOllamaGeneration } from './localOllama'
import { completeOnboarding, readOnboardingState } from './onboardingStore'
import { seedSampleCanvas } from './sampleCanvas'

/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../ipc/push', () => ({ notifyProvidersChanged: (change: Promise<unknown>) => change }))

test('the tour counts as completed only once it was', async () => {
	expect(await readOnboardingState()).toEqual({ completed: false })
	// `"yes"` is truthy, but only the boolean `true` counts as completed.
	writeFileSync(onboardingFile, '{"completed":"yes"}')
	expect(await readOnboardingState()).toEqual({ completed: false })
	await completeOnboarding()
	expect(await readOnboardingState()).toEqual({ completed: true })
})

test('the sample goes on an empty canvas, once', async () => {
	await writeBoardFile({ nodes: [], edges: [], layers: [] }, 'fresh')
	expect(await seedSampleCanvas('fresh')).toEqual({ seeded: true })
	const board = await readBoardFile('fresh')
	// Nodes must carry the id of the board's own layer, which contains the time of seeding, so it
	// is compared rather than written out.
	expect(board?.nodes.map((node) => [node.type, node.layerId === board.layers[0]?.id])).toEqual([
		['note', true],
		['image', true],
	])
	expect(board?.nodes.map((node) => node.data)).toEqual([
		{ text: expect.stringContaining('# 欢迎') },
		{ prompt: 'a red apple on a table' },
	])
	// The first call left two nodes, so the second must return early and leave the file as it was.
	expect(await seedSampleCanvas('fresh')).toEqual({ seeded: false })
	expect(await readBoardFile('fresh')).toEqual(board)
})

test('a model that writes on this computer is found, tried, and writes from then on', async () => {
	const server = await startVendor(ollama(OWN_MODELS))
	onTestFinished(server.close)
	// Another provider is enabled beforehand, so the route checked below shows that Ollama is
	// chosen although it was added later.
	writeFileSync(providersFile, JSON.stringify([{ id: 'openai', type: 'openai', enabled: true }]))
	const found = await probeLocalOllama(server.url)
	expect(found).toEqual({ present: true, models: ['llava:7b', 'qwen3:8b'] })
	const [model] = found.models as [string]
	const { text } = await tryLocalOllamaGeneration({ model, prompt: 'Who are you?' }, server.url)
	expect(text).toMatch(/^You said: Who are you\?/)
	// Counted from the end, because `switchOn` lists the models again after the answer came. A
	// change in how many requests that takes shifts this index.
	expect(server.requests.at(-5)).toMatchObject({ path: '/v1/chat/completions', body: { model, max_tokens: 300 } })
	expect(await resolveRoute('text')).toEqual({ providerId: 'ollama', modelId: model })
	// Closing the server makes the next probe fail, which must give an empty result and not an
	// error. `onTestFinished` closes it a second time.
	server.close()
	expect(await probeLocalOllama(server.url)).toEqual({ present: false, models: [] })
})
