/*
 * Checks the registry of node types and the runtime that watches node jobs. The registry lives in
 * its module and no test undoes a registration, so what one test registers is still there for
 * those after it. The job tests give the runtime a fake client with prepared answers, then move
 * fake timers forward to set off its polls.
 */
import { expect, test, vi } from 'vitest'
import type { NodeTypeDef } from '../../contributions/nodeTypeDef'
import { createNodeJobRuntime, type JobProgress, type JobsClient } from './nodeJobRuntime'
import {
	createNode,
	listNodeDefs,
	mediaKindOfType,
	nodeRegistryChanges,
	registerNodeDef,
	registryUiMode,
} from './nodeRegistry'

const def = (type: string, more: object = {}) => ({
	type,
	label: 'Mine',
	description: '',
	icon: 'Box',
	color: '#000000',
	size: { width: 10, height: 20 },
	...more,
})

test('new nodes are made from their type, on no layer', () => {
	const image = createNode('image', 'i', { x: 1, y: 2 })
	expect(image).toMatchObject({
		id: 'i',
		type: 'image',
		x: 1,
		y: 2,
		width: 180,
		height: 320,
		icon: 'Image',
		layerId: '',
	})
	expect(image.data).toEqual({})
	const fallback = { icon: 'Box', width: 220, height: 140 }
	expect(createNode('foo', 'f', { x: 0, y: 0 })).toMatchObject({ type: 'foo', ...fallback })
	// The cast lets through a definition without icon or size, so that the node has to get the
	// same fallbacks as one of an unknown type.
	registerNodeDef({ type: 'hasty', label: 'Hasty' } as NodeTypeDef)
	expect(createNode('hasty', 'h', { x: 0, y: 0 })).toMatchObject({ label: 'Hasty', ...fallback })
})

test('nodes of one type share no data', () => {
	const [first, second] = ['a', 'b'].map((id) => createNode('publish', id, { x: 0, y: 0 }))
	// This writes 'mine' into index 0 of the first node's own array. If both nodes shared the
	// array of their definition, the second would show it too.
	Object.assign(first?.data?.tags ?? {}, ['mine'])
	expect(second?.data?.tags).toEqual([])
})

test('the last registration of a type wins, keeps its place and is announced', () => {
	// Taken before the registration, so the last expectation shows that 'note' is neither moved to
	// the end nor listed twice.
	const order = listNodeDefs().map(({ type }) => type)
	const heard = vi.fn()
	const stop = nodeRegistryChanges.subscribe(heard)
	registerNodeDef(def('note'))
	stop()
	expect(heard).toHaveBeenCalledOnce()
	expect(createNode('note', 'n', { x: 0, y: 0 })).toMatchObject({ label: 'Mine', width: 10 })
	expect(listNodeDefs().map(({ type }) => type)).toEqual(order)
})

test('plugin types are drawn as their definition says', () => {
	registerNodeDef(def('clip', { ui: { body: { type: 'video', component: () => null }, toolbar: {} } }))
	expect(['note', 'clip', 'script'].map(mediaKindOfType)).toEqual(['text', 'video', undefined])
	expect(registryUiMode('clip')).toMatchObject({
		mode: 'default',
		body: 'custom',
		toolbar: 'default',
		promptBar: 'default',
	})
	expect(registryUiMode('script')).toBeUndefined()
})

/**
 * Each poll takes the next answer off the list, and once the list is empty every further poll gets
 * null.
 */
const jobsWith = (...answers: (Partial<JobProgress> | null)[]) => ({
	enqueue: { invoke: vi.fn(async () => ({ jobId: 'j' })) },
	get: { invoke: vi.fn(async () => answers.shift() ?? null) },
	cancel: { invoke: vi.fn(async () => ({ success: true })) },
})

test('a node’s data says what job it runs', async () => {
	const jobs = jobsWith()
	const { execute } = createNodeJobRuntime(jobs as JobsClient).runtime
	expect(await execute({ id: 'n', data: { prompt: 42 } })).toBe('j')
	await execute({ id: 'n', data: { jobType: 'video_gen', prompt: 'p', model: 'm', count: 2 } })
	// A missing job type becomes 'image_gen' and the number 42 becomes the text '42'. toEqual
	// ignores keys that are undefined, so the first call may carry an undefined model or count.
	expect(jobs.enqueue.invoke.mock.calls).toEqual([
		[{ type: 'image_gen', nodeId: 'n', prompt: '42' }],
		[{ type: 'video_gen', nodeId: 'n', prompt: 'p', model: 'm', count: 2 }],
	])
})

// Each row holds the event, the answers of successive polls, the statuses that the listener hears
// and the number of polls. A 'progress' watch also hears the final status, while 'done' skips the
// active one. A null answer is heard as 'unknown' and ends the watch.
test.each([
	[
		'progress',
		[
			{ status: 'active', progress: 0.5 },
			{ status: 'completed', progress: 1 },
		],
		['active', 'completed'],
		2,
	],
	['done', [{ status: 'active' }, { status: 'completed' }], ['completed'], 2],
	['error', [{ status: 'failed', error: 'e' }], ['failed'], 1],
	['progress', [null], ['unknown'], 1],
] as const)('a watch for %s of %j hears %j', async (event, answers, heard, polls) => {
	vi.useFakeTimers()
	const jobs = jobsWith(...answers)
	const listener = vi.fn()
	createNodeJobRuntime(jobs).runtime.on('j', event, listener)
	// One millisecond short of the first poll, which comes at 1200.
	await vi.advanceTimersByTimeAsync(1199)
	expect(jobs.get.invoke).not.toHaveBeenCalled()
	// Leaves time for many more polls, so the exact count below shows that polling ends with the
	// final answer.
	await vi.advanceTimersByTimeAsync(10_000)
	vi.useRealTimers()
	expect(listener.mock.calls.map(([progress]) => progress.status)).toEqual(heard)
	expect(jobs.get.invoke).toHaveBeenCalledTimes(polls)
})

test('a stopped watch hears nothing of a poll in flight', async () => {
	vi.useFakeTimers()
	const listener = vi.fn()
	// Does nothing until a poll calls get, which puts the resolve function of its pending promise
	// here.
	let answer = (_job: Partial<JobProgress>) => {}
	const jobs = {
		...jobsWith(),
		get: { invoke: () => new Promise<Partial<JobProgress>>((resolve) => (answer = resolve)) },
	}
	const stop = createNodeJobRuntime(jobs).runtime.on('j', 'progress', listener)
	// The poll has to start before stop is called, or there would be no request in flight to
	// answer.
	await vi.advanceTimersByTimeAsync(1200)
	stop()
	answer({ status: 'active' })
	await vi.advanceTimersByTimeAsync(5000)
	// Real timers come back before the expectation, so that a failure doesn't leave later tests on
	// fake ones.
	vi.useRealTimers()
	expect(listener).not.toHaveBeenCalled()
})
