/*
 * Checks how covers are ordered and landed, and which lines of a screenplay name an entity. The
 * first test runs the real ordering and landing code against pages answered from local arrays,
 * going from order to repeated order to landing twice. Its steps build on each other, so their
 * order matters. The second feeds `linesNaming` a small screenplay with decoys.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { CanvasEdge, CanvasNode, ParsedScene } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard } from '../../canvas/store'
import { mainQueryClient } from '../../core/answers'
import { registerNodes } from '../../nodes'
import { openProject } from '../openProject'
import type { PlacedPicture } from '../placedPictures'
import { landPictures } from '../production/landPictures'
import { orderCovers } from './coverRun'
import { linesNaming } from './linesNaming'
import type { ProjectEntity } from './projectEntities'
import { entitiesNow, entitiesQuery, patchEntity } from './storedEntities'

registerNodes()

/**
 * Sets no `id`. The assets below are keyed by name, and the test expects these names as the ids.
 */
const person = (name: string, more?: Partial<ProjectEntity>) =>
	({ category: 'character', name, status: 'pending', ...more }) as ProjectEntity

const cover = (more: Partial<PlacedPicture>) =>
	({ status: 'completed', prompt: 'A person', briefs: [], assetUrls: [], isTaken: false, ...more }) as PlacedPicture

test('covers are ordered for the newest draft alone, in the style of the storyboard, and land unless people have chosen one', async () => {
	const people = ['Ann', 'Ben', 'Cem'].map((name) => person(name))
	// Neither of these may get an order: Gus is missing from the newest draft, and Hal has a cover
	// of his own.
	const others = [person('Gus', { presentInLatestParse: false }), person('Hal', { cover: 'own.png' })]
	const orders: { entityId?: string; prompt: string; styleLine?: string; jobId?: string }[] = []
	const taken: string[] = []
	// `push` returns the new length, so the jobs get the ids 1, 2 and 3. The orders are then
	// listed as queued, which is what makes the second call of `orderCovers` find them on their
	// way.
	answerPages({
		project: {
			getAssets: () => Object.fromEntries([...others, ...people].map((entity) => [entity.name, entity])),
			getStoryboardFrames: () => ({}),
			getStoryboardVariants: () => ({}),
			getStoryboardBriefs: () => ({}),
			setAsset: () => ({}),
		},
		scripts: {
			latestForProject: () => ({ result: { scenes: [{ text: 'BEN\nHello.\nBen, seventy, limps.' }] } }) as never,
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
		jobs: {
			enqueueAll: (jobs) => jobs.map((job) => String(orders.push(job))),
			listPlacedPictures: () => orders.map(({ entityId, jobId }) => cover({ entityId, jobId, status: 'queued' })),
			markTaken: (ids) => ({ success: taken.push(...ids) > 0 }),
		},
	})
	// `orderCovers` reads the entities without waiting for a query, so they have to be loaded
	// first.
	await mainQueryClient.fetchQuery(entitiesQuery(openProject()))
	// Registered before the board is set, so that the board is emptied even if an expectation
	// fails.
	onTestFinished(() => setBoard({ nodes: [], edges: [] }))
	// The edge from the style node to the board is what brings `ink` into each order as its style
	// line.
	setBoard({
		nodes: [
			{ id: 'board', type: 'script' },
			{ id: 'style', type: 'style', data: { positivePrompt: 'ink' } },
		] as CanvasNode[],
		edges: [{ sourceId: 'style', targetId: 'board' } as CanvasEdge],
	})
	await orderCovers()
	expect(orders.map(({ entityId, styleLine }) => `${entityId} ${styleLine}`)).toEqual([
		...['Ann Style: ink.', 'Ben Style: ink.', 'Cem Style: ink.'],
	])
	// The second order is Ben's, whose prompt quotes the line about him.
	expect(orders[1]!.prompt).toContain('- Ben, seventy, limps.')
	// Still three orders, because all three covers are queued.
	await orderCovers()
	expect(orders).toHaveLength(3)

	// Cem gets a cover and a description while his picture is on its way. Landing must overwrite
	// neither.
	await patchEntity('Cem', { cover: 'chosen.png', description: 'Tall' })
	// Ann is left out, so she stays pending to the end.
	const made = ['Ben', 'Cem'].map((entityId) => cover({ entityId, jobId: entityId, assetUrls: [`${entityId}.png`] }))
	await landPictures(made, new Map(), openProject())
	// Taking the cover away and landing the same picture again must not bring it back.
	await patchEntity('Ben', { cover: null })
	await landPictures(made, new Map(), openProject())
	// Ben had no description and gets the prompt as one, while Cem keeps `Tall`.
	const states = Object.values(entitiesNow()).map((one) => `${one.name} ${one.status} ${one.cover} ${one.description}`)
	expect(states).toEqual([
		...['Gus pending null null', 'Hal pending own.png null', 'Ann pending null null'],
		...['Ben generated null A person', 'Cem generated chosen.png Tall'],
	])
	// Each picture is marked once, in spite of two landings.
	expect(taken).toEqual(['Cem', 'Ben'])
})

test.each([
	['Al', ['Al, a tall man, always waits.', 'He sees Al.']],
	['林晚', ['林晚穿着红色雨衣。']],
	['lamp', ['Two lamps burn.']],
])('the lines that name %s', (name, lines) => {
	// The expected lines are mixed with ones that must be left out: the cues `AL (V.O.)` and
	// `林晚（画外音）`, and `Always.`, which merely begins with the letters of Al. A plural such as
	// `lamps` does count as naming the lamp.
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
