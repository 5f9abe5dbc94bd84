import { expect, onTestFinished, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, ParsedScene } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { mainQueryClient } from '../../core/answers'
import { registerNodes } from '../../nodes'
import { openProject } from '../openProject'
import { cancelCovers, makeCovers, useCoverRun } from './coverRun'
import { linesNaming } from './linesNaming'
import type { ProjectEntity } from './projectEntities'
import { entitiesNow, entitiesQuery, patchEntity } from './storedEntities'

registerNodes()

const person = (name: string, more?: Partial<ProjectEntity>) =>
	({ category: 'character', name, status: 'pending', ...more }) as ProjectEntity

test('covers are made of the newest draft alone, in the style of the storyboard; once stopped, only what is being drawn still lands, unless people have chosen one', async () => {
	const people = ['Ann', 'Ben', 'Cem', 'Dan', 'Eva'].map((name) => person(name))
	const gone = person('Gus', { presentInLatestParse: false })
	const finish: (() => void)[] = []
	const cancelled: string[] = []
	const asked: string[] = []
	answerPages({
		project: {
			getAssets: () => Object.fromEntries([gone, ...people].map((entity) => [entity.name, entity])),
			setAssets: () => ({}),
			setAsset: () => ({}),
		},
		scripts: {
			latestForProject: () => ({ result: { scenes: [{ text: 'BEN\nHello.\nBen, seventy, limps.' }] } }) as never,
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
		jobs: {
			get: (id) => ({ id, status: id === jobIds[0] ? 'queued' : 'active' }) as never,
			cancel: (id) => ({ success: cancelled.push(String(id)) > 0 }),
		},
		ai: {
			generateText: ({ prompt }) => {
				asked.push(String(prompt))
				return { text: 'A person' } as never
			},
			generateImage: async ({ jobId, prompt }) => {
				expect(prompt).toBe('A person\nStyle: ink.')
				jobIds.push(jobId!)
				await new Promise<void>((resolve) => finish.push(resolve))
				if (cancelled.includes(jobId!)) throw new Error('Cancelled by user')
				return { assetUrl: 'cover.png' } as never
			},
		},
	})
	const jobIds: string[] = []
	await mainQueryClient.fetchQuery(entitiesQuery(openProject()))
	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	setBoard({
		nodes: [
			{ id: 'board', type: 'script' },
			{ id: 'style', type: 'style', data: { positivePrompt: 'ink' } },
		] as CanvasNode[],
		edges: [{ sourceId: 'style', targetId: 'board' } as CanvasEdge],
	})
	const run = makeCovers()
	await vi.waitFor(() => expect(finish).toHaveLength(3))
	expect(useCoverRun.getState()).toMatchObject({ busy: true, total: 5 })
	expect(asked[1]).toContain('- Ben, seventy, limps.')

	patchEntity('Cem', { cover: 'chosen.png' })
	await cancelCovers()
	expect(useCoverRun.getState().busy).toBe(false)
	for (const end of finish) end()
	await run
	const states = Object.values(entitiesNow()).map(({ name, status, cover }) => `${name} ${status} ${cover}`)
	expect(states).toEqual([
		'Gus pending null',
		'Ann pending null',
		'Ben generated cover.png',
		'Cem generated chosen.png',
		'Dan pending null',
		'Eva pending null',
	])
	expect(cancelled).toEqual([jobIds[0]])
})

test.each([
	['Al', ['Al, a tall man, always waits.', 'He sees Al.']],
	['林晚', ['林晚穿着红色雨衣。']],
	['lamp', ['Two lamps burn.']],
])('the lines that name %s', (name, lines) => {
	const text = [
		'INT. PIER',
		'AL (V.O.)',
		'Always.',
		...lines.slice(0, 1),
		'她说。',
		'林晚（画外音）',
		...lines.slice(1),
	].join('\n')
	expect(linesNaming(person(name), [{ text } as ParsedScene])).toEqual(lines)
})
