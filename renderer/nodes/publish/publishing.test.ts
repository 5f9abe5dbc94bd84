// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, JobRecord, PublishAccount, PublishOutcomes, PublishRequest } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setBoard } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { restartHistory, stepBack } from '../../canvas/workspace/steps'
import { followPublishLists } from '../../core/publishing/publishLists'
import { answerConfirm, useQuestions } from '../../ui/confirm'
import { followPublishRuns, registerNodes } from '..'
import { executeNode } from '../defined/executeNode'

registerNodes()

const POSTED = { ok: true, status: 'ok' } as const
const UNKNOWN = { ok: false, status: 'unknown', error: 'cut off' } as const
const FAILED = { ok: false, status: 'failed', error: 'no title' } as const

const accounts = ['a', 'b', 'c'].map(
	(id) => ({ id, platform: 'douyin', label: id, tags: [] as string[], status: 'logged_in' }) as PublishAccount,
)
const id = 'vellora.publish-adapters'
const plugin = { id, manifest: { id, name: 'Publishing', version: '1', main: 'main.js' } }
const jobs = new Map<string, JobRecord>()
let requests: PublishRequest[]
let enabled: (typeof plugin)[]
/** What the next run comes to. */
let run: (request: PublishRequest) => PublishOutcomes | Promise<PublishOutcomes>
let stops: (() => void)[]

const record = (id: string, more: Partial<JobRecord>) =>
	void jobs.set(id, {
		...{ id, type: 'publish', status: 'active', progress: 10, input: {}, attempts: 0, createdAt: 1 },
		...more,
	} as JobRecord)
const lastRun = () => nodeById('n')?.data?.lastRun
const node = (id: string, type: string, data: object) =>
	({ ...{ id, type, label: id, x: 0, y: 0, width: 9, height: 9, layerId: 'layer-main' }, data }) as CanvasNode
const film = (videoUrl: string) => node('film', 'video', { videoUrl })

beforeEach(() => {
	localStorage.setItem('vellora:locale', 'en-US')
	jobs.clear()
	requests = []
	enabled = [plugin]
	answerPages({
		jobs: { get: (id) => jobs.get(id) ?? null },
		plugins: { listEnabled: () => enabled },
		publish: {
			accounts: { list: () => accounts },
			adapters: () => [{ key: 'douyin:video', platform: 'douyin', kind: 'video', homeUrl: '', hasLoginCheck: true }],
			tags: { list: () => [] },
			async run(request) {
				requests.push(request as PublishRequest)
				const { jobId = '' } = request
				record(jobId, {})
				const result = await run(request as PublishRequest)
				record(jobId, { status: 'completed', result })
				return { jobId, result }
			},
		},
	})
	const code = 'export const PLUGIN_ADAPTERS = { "douyin:video": { platform: "douyin" } }'
	globalThis.pageBridge!.fileUtils.readableUrl = (url) => `data:text/javascript,${code}//${url}`
	stops = [followPublishLists(), followPublishRuns()]
	const edges = [{ id: 'e', sourceId: 'film', targetId: 'n' } as CanvasEdge]
	const data = { title: 'Sea', publishAccounts: ['a', 'b', 'c'] }
	setBoard({ nodes: [film('vellora-asset://asset/sea.mp4?w=1'), node('n', 'publish', data)], edges })
	restartHistory()
})
afterEach(() => {
	for (const stop of stops) stop()
})

const accountsOf = ({ targets }: PublishRequest) => targets.map(({ accountId }) => accountId).join('')
/** Presses "Publish"; a question is answered that way. */
async function publish(answer?: boolean) {
	const running = executeNode('n')
	if (answer !== undefined) {
		await vi.waitFor(() => expect(useQuestions.getState().waiting).toHaveLength(1))
		const title = useQuestions.getState().waiting[0]?.title
		answerConfirm(answer)
		await running
		return title
	}
	await running
}

test('each account gets a post once, unless people want it again', async () => {
	run = () => ({ a: POSTED, b: UNKNOWN, c: FAILED })
	await publish()
	expect(requests[0]).toMatchObject({
		nodeId: 'n',
		data: { kind: 'video', title: 'Sea', video: { name: 'sea.mp4' } },
		adapters: { 'douyin:video': {} },
	})

	changeNodeData('n', { title: 'The sea' })
	run = () => ({ c: POSTED })
	await publish()
	expect(lastRun()).toMatchObject({ results: { a: POSTED, b: UNKNOWN, c: POSTED }, finishedAt: expect.any(Number) })

	expect(await publish(false)).toBe('Publish again to b (Douyin)?')
	run = () => ({ b: POSTED })
	await publish(true)
	run = () => ({ a: FAILED })
	expect(await publish(true)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	// That one failed, or never had its turn, changes nothing about the first post.
	expect(await publish(false)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	expect(requests.map(accountsOf)).toEqual(['abc', 'c', 'b', 'abc'])

	// Another film is another post.
	setBoard({ nodes: [film('vellora-asset://asset/hills.mp4'), nodeById('n')!] })
	run = () => ({ a: FAILED, b: FAILED, c: POSTED })
	await publish()
	expect(accountsOf(requests[4]!)).toBe('abc')
	expect(lastRun()).toMatchObject({ results: { a: FAILED, b: FAILED, c: POSTED } })

	// The first one is still known.
	setBoard({ nodes: [film('vellora-asset://asset/sea.mp4?w=2'), nodeById('n')!] })
	expect(await publish(false)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	expect(requests).toHaveLength(5)
})

test('the node knows of its run before anybody is asked to post, and no undo takes that back', async () => {
	let end = (_outcomes: PublishOutcomes) => {}
	run = ({ jobId }) => {
		expect(lastRun()).toMatchObject({ jobId, startedAt: expect.any(Number) })
		return new Promise((resolve) => {
			end = resolve
		})
	}
	changeNodeData('n', { title: 'Hills' })
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	stepBack()
	// Another body of the node asks again.
	await publish()
	expect(nodeById('n')?.data).toMatchObject({ title: 'Sea', lastRun: { jobId: requests[0]?.jobId } })
	end({ a: POSTED })
	await running
	expect(requests).toHaveLength(1)
	expect(lastRun()).toMatchObject({ results: { a: POSTED } })
})

test('a run that was cut off with the app is known after the next start, up to the account that was being clicked', async () => {
	const media = ['vellora-asset://asset/sea.mp4']
	record('job', { status: 'failed', error: 'The app closed', result: { accounts: { a: POSTED, b: UNKNOWN } } })
	setBoard({
		nodes: [
			film('vellora-asset://asset/sea.mp4'),
			node('n', 'publish', { publishAccounts: ['a', 'b', 'c'], lastRun: { jobId: 'job', startedAt: 1, media } }),
		],
	})
	await vi.waitFor(() => expect(lastRun()).toMatchObject({ finishedAt: expect.any(Number), error: 'The app closed' }))
	expect(lastRun()).toMatchObject({ results: { a: POSTED, b: UNKNOWN } })
	run = () => ({ c: POSTED })
	await publish()
	expect(requests.map(accountsOf)).toEqual(['c'])
})

test('what keeps it from being posted stands in the node, and a plugin that comes back is found', async () => {
	enabled = []
	await expect(publish()).rejects.toThrow('vellora.publish-adapters')
	expect(lastRun()).toMatchObject({ error: expect.stringContaining('vellora.publish-adapters') })
	changeNodeData('n', { scheduledAt: Date.now() + 60_000 })
	enabled = [plugin]
	run = () => ({ a: POSTED, b: POSTED, c: POSTED })
	expect(await publish(false)).toBe('Publish now?')
	expect(requests).toEqual([])
	await publish(true)
	expect(lastRun()).not.toHaveProperty('error')
	changeNodeData('n', { publishAccounts: [], targetTags: ['travel'] })
	changeNodeData('n', { scheduledAt: 0 })
	await expect(publish()).rejects.toThrow('travel')
})
