import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { onboardingFile } from '../../core/paths'
import { readBoardFile, writeBoardFile } from '../canvas/store'
import { probeLocalOllama } from './localOllama'
import { completeOnboarding, readOnboardingState } from './onboardingStore'
import { seedSampleCanvas } from './sampleCanvas'

test('the tour counts as completed only once it was', async () => {
	expect(await readOnboardingState()).toEqual({ completed: false })
	writeFileSync(onboardingFile, '{"completed":"yes"}')
	expect(await readOnboardingState()).toEqual({ completed: false })
	await completeOnboarding()
	expect(await readOnboardingState()).toEqual({ completed: true })
})

test('the sample goes on an empty canvas, once', async () => {
	await writeBoardFile({ nodes: [], edges: [], layers: [] }, 'fresh')
	expect(await seedSampleCanvas('fresh')).toEqual({ seeded: true })
	const board = await readBoardFile('fresh')
	expect(board?.nodes.map((node) => [node.type, node.layerId === board.layers[0]?.id])).toEqual([
		['note', true],
		['image', true],
	])
	expect(await seedSampleCanvas('fresh')).toEqual({ seeded: false })
	expect(await readBoardFile('fresh')).toEqual(board)
})

test('a local model server is found, and its absence too', async () => {
	const models = Array.from({ length: 12 }, (_, index) => ({ name: `model-${index}` }))
	const server = createServer((_request, response) => response.end(JSON.stringify({ models })))
	await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
	const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
	expect(await probeLocalOllama(url)).toEqual({ present: true, models: models.slice(0, 10).map(({ name }) => name) })
	server.closeAllConnections()
	await new Promise((closed) => server.close(closed))
	expect(await probeLocalOllama(url)).toEqual({ present: false, models: [] })
})
