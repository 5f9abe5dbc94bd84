import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { onboardingFile } from '../../core/paths'
import { readBoardFile, writeBoardFile } from '../canvas/store'
import { probeLocalOllama, tryLocalOllamaGeneration } from './localOllama'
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
	expect(board?.nodes.map((node) => node.data)).toEqual([
		{ text: expect.stringContaining('# 欢迎') },
		{ prompt: 'a red apple on a table' },
	])
	expect(await seedSampleCanvas('fresh')).toEqual({ seeded: false })
	expect(await readBoardFile('fresh')).toEqual(board)
})

async function startModelServer(answer: (path: string, body: string) => unknown) {
	const server = createServer(async (request, response) => {
		let body = ''
		for await (const chunk of request) body += chunk
		response.end(JSON.stringify(answer(request.url ?? '', body)))
	})
	await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
	const close = async () => {
		server.closeAllConnections()
		await new Promise((closed) => server.close(closed))
	}
	return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, close }
}

test('a local model server is found, and its absence too', async () => {
	const models = Array.from({ length: 12 }, (_, index) => ({ name: `model-${index}` }))
	const { url, close } = await startModelServer(() => ({ models }))
	expect(await probeLocalOllama(url)).toEqual({ present: true, models: models.slice(0, 10).map(({ name }) => name) })
	await close()
	expect(await probeLocalOllama(url)).toEqual({ present: false, models: [] })
})

test('a local model answers one prompt, briefly', async () => {
	const asked: unknown[] = []
	const { url, close } = await startModelServer((path, body) => {
		asked.push([path, JSON.parse(body)])
		return { choices: [{ message: { content: ` ${'I am a llama. '.repeat(200)}` } }] }
	})
	const { text } = await tryLocalOllamaGeneration({ model: 'llama3', prompt: 'Who are you?' }, url)
	await close()
	expect(asked).toMatchObject([['/v1/chat/completions', { model: 'llama3', max_tokens: 300 }]])
	expect(text).toMatch(/^I am a llama\. /)
	expect(text).toHaveLength(2000)
})
