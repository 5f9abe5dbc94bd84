// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type {
	CanvasEdge,
	CanvasNode,
	JobRecord,
	NodeData,
	PublishAccount,
	PublishOutcomes,
	PublishRequest,
} from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setBoard, useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { duplicateNode } from '../../canvas/workspace/actions/duplicateNodes'
import { restartHistory, stepBack } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { followPublishLists, loadPublishLists } from '../../core/publishing/publishLists'
import { answerConfirm, useQuestions } from '../../ui/confirm'
import { followPublishRuns, registerNodes } from '..'
import { fillNode } from '../assets/nodeUploads'
import { executeNode } from '../defined/executeNode'
import { checkPublishNode } from './publishRuntime'

registerNodes()

/**
 * An `ok` account counts as having the post and an `unknown` one as perhaps having it. Only a
 * `failed` one may get the next post without a question.
 */
const POSTED = { ok: true, status: 'ok' } as const
const UNKNOWN = { ok: false, status: 'unknown', error: 'cut off' } as const
const FAILED = { ok: false, status: 'failed', error: 'no title' } as const

/** Makes an account. `person` is the user's id on the platform. */
const accountOf = (id: string, person?: string) =>
	({
		...{ id, platform: 'douyin', label: id, tags: [], status: 'logged_in' },
		...(person && { profile: { platform: 'douyin', accountId: person, username: person, profileUrl: '' } }),
	}) as unknown as PublishAccount
/**
 * The answer to `accounts.list` reads this at every call. A test that replaces it during its run
 * therefore calls `loadPublishLists()` afterwards, so that the app learns of the new accounts.
 */
let accounts: PublishAccount[]
const id = 'vellora.publish-adapters'
const plugin = { id, manifest: { id, name: 'Publishing', version: '1', main: 'main.js' } }
const jobs = new Map<string, JobRecord>()
let requests: PublishRequest[]
let withdrawn: string[]
let enabled: (typeof plugin)[]
/** Returns the outcome of the next post. */
let run: (request: PublishRequest) => PublishOutcomes | Promise<PublishOutcomes>
let stops: (() => void)[]

/**
 * Replaces the whole record under this id, so nothing of an earlier call is kept unless `more` has
 * it again. The job keeps its place in the map's order.
 */
const record = (id: string, more: Partial<JobRecord>) =>
	void jobs.set(id, {
		...{ id, type: 'publish', status: 'active', progress: 10, input: {}, attempts: 0, createdAt: 1 },
		...more,
	} as JobRecord)
/**
 * Reads the store anew at each call, so it also shows what a run has written since the last look.
 */
const lastRun = () => nodeById('n')?.data?.lastRun
const node = (id: string, type: string, data: object) =>
	({ ...{ id, type, label: id, x: 0, y: 0, width: 9, height: 9, layerId: 'layer-main' }, data }) as CanvasNode
const wire = (sourceId: string, targetId: string) =>
	({ id: `${sourceId} ${targetId}`, sourceId, targetId }) as CanvasEdge
const film = (videoUrl: string) => node('film', 'video', { videoUrl })

beforeEach(() => {
	// The tests compare questions and errors with their English words.
	localStorage.setItem('vellora:locale', 'en-US')
	jobs.clear()
	requests = []
	withdrawn = []
	accounts = ['a', 'b', 'c'].map((id) => accountOf(id))
	enabled = [plugin]
	answerPages({
		jobs: {
			get: (id) => jobs.get(id) ?? null,
			// Stands in for the search that `recordedPosts` relies on: newest job first, and only
			// jobs whose input contains the text somewhere, such as the address of the film.
			list: ({ search = '' }) => {
				const rows = [...jobs.values()].reverse().filter(({ input }) => JSON.stringify(input).includes(search))
				return { rows, total: rows.length }
			},
		},
		plugins: { listEnabled: () => enabled },
		publish: {
			accounts: { list: () => accounts },
			// With this one adapter, accounts on `douyin` can take films but no pictures.
			adapters: () => [{ key: 'douyin:video', platform: 'douyin', kind: 'video', homeUrl: '', hasLoginCheck: true }],
			tags: { list: () => [] },
			// Only notes the wish. The job itself goes on until the test ends it, so a test can
			// check the withdrawal while the run is still open.
			withdraw: ({ jobId }) => void withdrawn.push(jobId),
			async run(request) {
				requests.push(request as PublishRequest)
				const { jobId = '' } = request
				const input = { ...request }
				// The job is on record as active before any outcome exists. A search during the
				// run then finds targets without a result, which `runOf` counts as `unknown`.
				record(jobId, { input })
				const result = await run(request as PublishRequest)
				record(jobId, { input, status: 'completed', result })
				return { jobId, result }
			},
		},
	})
	const code = 'export const PLUGIN_ADAPTERS = { "douyin:video": { platform: "douyin" } }'
	// The plugin's code comes from a `data:` address instead of a file. The address that was asked
	// for is appended behind `//`, where JavaScript takes it for a comment.
	globalThis.pageBridge!.fileUtils.readableUrl = (url) => `data:text/javascript,${code}//${url}`
	// These start before the board is set, so they see each change that a test makes to it.
	stops = [followPublishLists(), followPublishRuns()]
	const edges = [wire('film', 'n')]
	const data = { title: 'Sea', publishAccounts: ['a', 'b', 'c'] }
	setBoard({ nodes: [film('vellora-asset://asset/sea.mp4?w=1'), node('n', 'publish', data)], edges })
	// Steps back can't go past this board, so `stepBack()` in a test undoes only what the test
	// itself has changed.
	restartHistory()
})
// Without this, the followers of one test would still react to the boards of the next.
afterEach(() => {
	for (const stop of stops) stop()
})

/**
 * Joins the ids in the order of the request, so targets `a`, `b` and `c` read as `abc`.
 */
const accountsOf = ({ targets }: PublishRequest) => targets.map(({ accountId }) => accountId).join('')
/** Lets the next runs wait. The returned function ends the last of them. */
function holdRuns() {
	let end = (_outcomes: PublishOutcomes) => {}
	run = () =>
		new Promise((resolve) => {
			end = resolve
		})
	// Looks up `end` only when it is called. Returning `end` itself would hand out the empty
	// function from above, because no run has started yet.
	return (outcomes: PublishOutcomes) => end(outcomes)
}

/** Presses "Publish" and answers the question with `answer`. Without `answer` no question is expected. */
async function publish(answer?: boolean, nodeId = 'n') {
	// Not awaited here, because a run with a question can't finish before the answer below.
	const running = executeNode(nodeId)
	if (answer !== undefined) {
		await vi.waitFor(() => expect(useQuestions.getState().waiting).toHaveLength(1))
		// Read before the answer, while the question is sure to be in the list.
		const title = useQuestions.getState().waiting[0]?.title
		answerConfirm(answer)
		// This also resolves after a "no": declining is not an error.
		await running
		return title
	}
	// If a question came up after all, this would wait until the test times out.
	await running
}

test('each account gets a post once, unless people want it again', async () => {
	// One run with all three outcomes, so that the next run shows which accounts are still open.
	run = () => ({ a: POSTED, b: UNKNOWN, c: FAILED })
	await publish()
	expect(requests[0]).toMatchObject({
		nodeId: 'n',
		data: { kind: 'video', title: 'Sea', video: { name: 'sea.mp4' } },
		adapters: { 'douyin:video': {} },
	})

	// A new title doesn't make it another post. Only `c` is left, as `a` has the film and `b` may
	// have it, and both are passed over without a question.
	changeNodeData('n', { title: 'The sea' })
	run = () => ({ c: POSTED })
	await publish()
	// The new outcome of `c` is merged into the earlier ones instead of replacing them.
	expect(lastRun()).toMatchObject({ results: { a: POSTED, b: UNKNOWN, c: POSTED }, finishedAt: expect.any(Number) })

	// Now nobody is left, so the question names the uncertain account `b` alone. Once `b` has the
	// post too, the next question names all three.
	expect(await publish(false)).toBe('Publish again to b (Douyin)?')
	run = () => ({ b: POSTED })
	await publish(true)
	run = () => ({ a: FAILED })
	expect(await publish(true)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	// The first post counts even if a later one has failed or wasn't sent.
	expect(await publish(false)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	// Four requests for six presses: the two that were answered with "no" sent nothing.
	expect(requests.map(accountsOf)).toEqual(['abc', 'c', 'b', 'abc'])

	// Another film can be posted without a question.
	setBoard({ nodes: [film('vellora-asset://asset/hills.mp4'), nodeById('n')!] })
	// The outcomes belong to the film, so `hills.mp4` starts with none, and the results below hold
	// only its own.
	run = () => ({ a: FAILED, b: FAILED, c: POSTED })
	await publish()
	expect(accountsOf(requests[4]!)).toBe('abc')
	expect(lastRun()).toMatchObject({ results: { a: FAILED, b: FAILED, c: POSTED } })

	// The post of the first film is still known.
	setBoard({ nodes: [film('vellora-asset://asset/sea.mp4?w=2'), nodeById('n')!] })
	// The film counts as the same although its address now ends in `?w=2` instead of `?w=1`.
	expect(await publish(false)).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	expect(requests).toHaveLength(5)
})

test('the node knows of its run before anybody is asked to post, and no undo takes that back', async () => {
	let end = (_outcomes: PublishOutcomes) => {}
	// Checked from inside the request: by then the node must already hold the job's id, or an app
	// that closes now would leave a post that the node knows nothing of.
	run = ({ jobId }) => {
		expect(lastRun()).toMatchObject({ jobId, startedAt: expect.any(Number) })
		return new Promise((resolve) => {
			end = resolve
		})
	}
	// Gives `stepBack()` a step to undo while the run is open.
	changeNodeData('n', { title: 'Hills' })
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	stepBack()
	// The node starts the same post again, as after it was drawn anew.
	await publish()
	// The title is back to "Sea", but the run is still there. The second press has returned
	// without a new request, although the first run is still held.
	expect(nodeById('n')?.data).toMatchObject({ title: 'Sea', lastRun: { jobId: requests[0]?.jobId } })
	end({ a: POSTED })
	await running
	expect(requests).toHaveLength(1)
	expect(lastRun()).toMatchObject({ results: { a: POSTED } })
})

test('a run that was cut off with the app is known after the next start, up to the account that was being clicked', async () => {
	const media = ['vellora-asset://asset/sea.mp4']
	// The record has no outcome for `c`. As the job has ended, nothing was posted there, whereas
	// `b` was being worked on and stays uncertain.
	record('job', { status: 'failed', error: 'The app closed', result: { accounts: { a: POSTED, b: UNKNOWN } } })
	setBoard({
		nodes: [
			film('vellora-asset://asset/sea.mp4'),
			node('n', 'publish', { publishAccounts: ['a', 'b', 'c'], lastRun: { jobId: 'job', startedAt: 1, media } }),
		],
	})
	// Nothing has been pressed yet. The node's run has no end of its own, so it is completed from
	// the job record.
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
	// A time that is still ahead makes the press ask whether to publish now.
	changeNodeData('n', { scheduledAt: Date.now() + 60_000 })
	enabled = [plugin]
	run = () => ({ a: POSTED, b: POSTED, c: POSTED })
	expect(await publish(false)).toBe('Publish now?')
	expect(requests).toEqual([])
	await publish(true)
	expect(lastRun()).not.toHaveProperty('error')
	// No account is picked and none has the tag `travel`, so `chosenAccounts` returns an empty
	// list. The schedule is cleared as well, or a question would come first.
	changeNodeData('n', { publishAccounts: [], targetTags: ['travel'] })
	changeNodeData('n', { scheduledAt: 0 })
	await expect(publish()).rejects.toThrow('travel')
})

test('a copy asks before it posts the same again, and posts no film while there are two', async () => {
	const end = holdRuns()
	const copy = () => {
		duplicateNode(nodeById('n')!)
		return useCanvas.getState().nodes.at(-1)!.id
	}
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	// Accounts to which the film is being posted right now count as well.
	expect(await publish(false, copy())).toBe('Publish again to a (Douyin), b (Douyin), c (Douyin)?')
	end({ a: POSTED, b: POSTED, c: FAILED })
	await running
	const copyId = copy()
	// A copy takes over what was posted earlier, but not the run itself, which belongs to the
	// first node.
	expect(Object.keys(Object(nodeById(copyId)?.data?.lastRun))).toEqual(['earlier'])
	run = () => ({ c: POSTED })
	await publish(undefined, copyId)
	expect(requests.map(accountsOf)).toEqual(['abc', 'c'])

	const { nodes, edges } = useCanvas.getState()
	// A second film next to the wired one. The node can post only one, so the error names both.
	const today = { ...film('vellora-asset://asset/hills.mp4'), id: 'today', label: 'Today' }
	setBoard({ nodes: [...nodes, today], edges: [...edges, wire('today', copyId)] })
	await expect(publish(undefined, copyId)).rejects.toThrow('film, Today')
	setBoard({ nodes: useCanvas.getState().nodes, edges: [wire('today', copyId)] })
	// Films added in the node itself count like wired ones, so one wire and one extra film are
	// again two.
	changeNodeData(copyId, { extraVideos: [{ name: 'cut.mp4', url: 'vellora-asset://asset/cut.mp4' }] })
	await expect(publish(undefined, copyId)).rejects.toThrow('Today, cut.mp4')
	changeNodeData(copyId, { extraVideos: [] })
	const fileIds = ['vellora-asset://asset/sea.mp4', 'vellora-asset://asset/hills.mp4']
	// A single wire can also bring two films. Both go by the name of the library node, hence
	// "today ×2".
	const library = node('today', 'asset_library', { videoUrl: fileIds[0], fileIds, kinds: ['video', 'video'] })
	setBoard({ nodes: useCanvas.getState().nodes.map((other) => (other.id === 'today' ? library : other)) })
	await expect(publish(undefined, copyId)).rejects.toThrow('today ×2')
	setBoard({ nodes: useCanvas.getState().nodes.map((other) => (other.id === 'today' ? today : other)) })
	run = () => ({ a: POSTED })
	await publish(undefined, copyId)
	// The refused presses in between have sent nothing, so the third request is the one for
	// `hills.mp4`.
	expect(requests.slice(2)).toMatchObject([{ data: { video: { name: 'hills.mp4' } } }])
})

test('a new node asks before it posts what an account has from another node, or may have', async () => {
	accounts = [accountOf('a', 'mei'), accountOf('b'), accountOf('c')]
	await loadPublishLists()
	const end = holdRuns()
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	/** Shows a canvas with a node that has posted nothing yet. */
	const openNew = (publishAccounts: string[], videoUrl = 'vellora-asset://asset/sea.mp4?w=2') =>
		setBoard({ nodes: [film(videoUrl), node('new', 'publish', { publishAccounts })], edges: [wire('film', 'new')] })
	// The node that is posting is no longer on the board, so only the job records can tell that
	// `c` may be getting this film.
	openNew(['c'])
	expect(await publish(false, 'new')).toBe('Publish again to c (Douyin)?')
	end({ a: POSTED, b: UNKNOWN, c: FAILED })
	await running

	// Account `a` is gone, and `a2` belongs to the same person, `mei`. The record stores the
	// person with each target, so the post is still recognised.
	accounts = [accountOf('a2', 'mei'), accountOf('b'), accountOf('c')]
	await loadPublishLists()
	openNew(['a2'])
	expect(await publish(false, 'new')).toBe('Publish again to a2 (Douyin)?')
	openNew(['b'])
	expect(await publish(false, 'new')).toBe('Publish again to b (Douyin)?')
	expect(requests).toHaveLength(1)
	run = () => ({ c: POSTED })
	openNew(['b', 'c'])
	await publish(undefined, 'new')
	// The node never posted to `b` itself. That outcome comes from the record of the other node's
	// run.
	expect(nodeById('new')?.data?.lastRun).toMatchObject({ results: { b: UNKNOWN, c: POSTED } })
	run = () => ({ b: POSTED })
	openNew(['b'], 'vellora-asset://asset/hills.mp4')
	await publish(undefined, 'new')
	expect(requests.map(accountsOf)).toEqual(['abc', 'c', 'b'])
})

const cover = (data: NodeData) => node('cover', 'image', { imageUrl: 'vellora-asset://asset/sea.png', ...data })
/**
 * `made` holds the address of the film that this composite has produced, which ties the two
 * together even though the film node itself shows no work.
 */
const joins = (status: string) =>
	node('joins', 'video_composite', { status, jobId: 'j', mode: 'concat', made: ['vellora-asset://asset/sea.mp4?w=1'] })

test.each<[string, CanvasNode[]]>([
	[
		'the film',
		[node('film', 'video', { videoUrl: 'vellora-asset://asset/sea.mp4?w=1', status: 'active', jobId: 'j' })],
	],
	['the cover', [film('vellora-asset://asset/sea.mp4?w=1'), cover({ status: 'queued', jobId: 'j' })]],
	['the film, by a composite', [film('vellora-asset://asset/sea.mp4?w=1'), joins('active')]],
])('nothing is posted while %s is being made anew, and a run that waits goes no further', async (_, changed) => {
	const edges = [wire('film', 'n'), wire('cover', 'n'), wire('joins', 'film')]
	const show = (nodes: CanvasNode[]) => setBoard({ nodes: [...nodes, nodeById('n')!], edges })
	show([film('vellora-asset://asset/sea.mp4?w=1'), cover({}), joins('idle')])
	const end = holdRuns()
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	// A change of the text alone must not withdraw the run; only the files matter here.
	changeNodeData('n', { title: 'Hills' })
	expect(withdrawn).toEqual([])
	show(changed)
	// Withdrawn as soon as the board changes, and only once.
	expect(withdrawn).toEqual([requests[0]!.jobId])
	end({ a: POSTED })
	await running

	// `b` and `c` are still open, so it is the unfinished file that stops this press, not a lack
	// of accounts.
	await expect(publish()).rejects.toThrow('still being made')
	expect(requests).toHaveLength(1)
})

test.each<[string, CanvasNode[], CanvasNode[]]>([
	['wired in', [], [cover({})]],
	['replaced', [cover({})], [cover({ imageUrl: 'vellora-asset://asset/hills.png' })]],
	['removed', [cover({})], []],
])('a run goes no further once its cover was %s', async (_, before, after) => {
	const edges = [wire('film', 'n'), wire('cover', 'n')]
	const show = (covers: CanvasNode[]) =>
		setBoard({ nodes: [film('vellora-asset://asset/sea.mp4'), ...covers, nodeById('n')!], edges })
	show(before)
	const end = holdRuns()
	const running = publish()
	await vi.waitFor(() => expect(requests).toHaveLength(1))
	// Sets a new list of nodes with the same files. Followers are called for it, but the post is
	// unchanged, so nothing may be withdrawn.
	show(before)
	expect(withdrawn).toEqual([])
	show(after)
	expect(withdrawn).toEqual([requests[0]!.jobId])
	end({ a: POSTED })
	await running
})

test('nothing is posted while a new file is on its way into the film', async () => {
	useWorkspace.setState({ isOpen: true })
	let stop = () => {}
	const uploading = fillNode('film', async () => {
		await new Promise<void>((resolve) => {
			stop = resolve
		})
		// Ends the upload as if the user had stopped it. The film keeps its old file, so
		// afterwards nothing stands in the way of posting.
		throw new DOMException('Stopped', 'AbortError')
	})
	expect(checkPublishNode('n')).toEqual([expect.stringContaining('still being uploaded')])
	stop()
	await uploading
	expect(checkPublishNode('n')).toEqual([])
})

test('a film that is made anew while people answer a question is looked at again first', async () => {
	changeNodeData('n', { scheduledAt: Date.now() + 60_000 })
	// Not done by `publish()`, because the film has to change between the question and the answer.
	const running = executeNode('n')
	await vi.waitFor(() => expect(useQuestions.getState().waiting).toHaveLength(1))
	setBoard({ nodes: [film('vellora-asset://asset/hills.mp4'), nodeById('n')!] })
	answerConfirm(true)
	// The "yes" was meant for the former film, so it must not post the new one.
	await expect(running).rejects.toThrow('has changed')
	expect(requests).toEqual([])
})

test('a person who has the post is asked about again, whatever account they have now', async () => {
	accounts = [accountOf('a', 'mei'), accountOf('b', 'li'), accountOf('c', 'wu')]
	await loadPublishLists()
	run = () => ({ a: POSTED, b: POSTED, c: POSTED })
	await publish()
	// `wu` now has the account `new` instead of `c`, so the earlier post has to be found by the
	// person and not by the id.
	accounts = [accountOf('a', 'mei'), accountOf('b', 'li'), accountOf('new', 'wu')]
	await loadPublishLists()
	changeNodeData('n', { publishAccounts: ['a', 'new'] })
	run = () => ({ a: POSTED, new: POSTED })
	expect(await publish(true)).toBe('Publish again to a (Douyin), new (Douyin)?')
	// Lists only `li`, who has the post and isn't among the targets. `mei` and `wu` are left out,
	// because the user has just agreed to post to them again.
	expect(requests[1]).toMatchObject({ postedTo: ['douyin li'] })

	// The app only knows who owns this account after the sign-in.
	accounts = [...accounts, accountOf('unknown')]
	await loadPublishLists()
	changeNodeData('n', { publishAccounts: ['a', 'unknown'] })
	run = () => ({ unknown: FAILED })
	// `a` has the post and is passed over. `unknown` has neither an outcome nor a known person, so
	// it is posted to without a question, and the request names everyone who already has the post.
	await publish()
	expect(requests[2]).toMatchObject({
		targets: [{ accountId: 'unknown' }],
		postedTo: expect.arrayContaining(['douyin mei', 'douyin li', 'douyin wu']),
	})
})
