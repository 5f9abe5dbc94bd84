/*
 * Runs the publish runner against a simulated page, and checks what each account's outcome is,
 * what the stored job says and which windows were opened. The adapters' functions are source texts
 * that run in this process and share the global `site` with the tests. A function can therefore
 * wait at `site.fillIn` until the test has changed something, such as the sign-in, the job or the
 * board, and then go on. Accounts, jobs and the board go through the app's own stores; the window,
 * the sign-in check and the pauses come from `tools`.
 */
import { getEventListeners } from 'node:events'
import { runInThisContext } from 'node:vm'
import { beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, newUuid, type PublishAdapter, type PublishData, type PublishEvent } from '#shared'
import { unlessAborted } from '../../core/unlessAborted'
import { writeBoardFile } from '../canvas/store'
import { jobEngine } from '../jobs/jobEngine'
import { jobStore } from '../jobs/jobStore'
import { addPublishAccount, removePublishAccount, updatePublishAccount } from './accounts'
import { publishEvents } from './events'
import type { LoginState } from './login'
import { createPublishRunner, withdrawPost } from './runner'

/**
 * The query doesn't tell pages apart: `step=2` still counts as the form below, whereas `/posts`
 * counts as having left it.
 */
const FORM = 'https://site.example/form?step=1'

/** The page in which the adapters' functions run. */
interface Site {
	url: string
	/** The clicks, each with the function that did it. */
	clicked: string[]
	/** Lets a function continue that is waiting in the middle of its work. */
	fillIn?(): void
	/** Opens another address, which ends all functions in the page. */
	goTo(url: string): void
}
declare global {
	var site: Site
}

/**
 * `verifyLogin` reads this anew at every call, so a test can change the answer between two runs.
 */
let login: LoginState
let opened: string[]
beforeEach(() => {
	login = { status: 'logged_in' }
	opened = []
})

const tools: Parameters<typeof createPublishRunner>[0] = {
	// Ends the pauses, such as the 3 seconds for a page to settle, after one turn of the event
	// loop. Other pending work still gets its turn.
	sleep: () => new Promise(setImmediate),
	verifyLogin: async () => login,
	openWindow: async (accountId) => {
		opened.push(accountId)
		let end = (_: Error) => {}
		const ended = new Promise<never>((_, reject) => {
			end = reject
		})
		// Closing the window rejects `ended`, even if no script is waiting for it. Without this
		// handler that would be an unhandled rejection, which makes the test run fail.
		ended.catch(() => {})
		// The race ends the wait for a script when the page is left or closed, but the function
		// itself isn't stopped. A test can still wake it through `site.fillIn` afterwards.
		const page = { url: FORM, run: (script: string) => Promise.race([ended, runInThisContext(script)]) }
		// The rejection cuts off the pending scripts, as leaving a page does. The new address then
		// decides whether the post counts as sent.
		const goTo = (url: string) => {
			page.url = url
			end(new Error('The page went elsewhere'))
		}
		// Every window starts with a new `site`, so `clicked` has only the clicks of the window
		// opened last.
		globalThis.site = { url: FORM, clicked: [], goTo }
		return { page, isClosed: () => false, close: async () => end(new Error('The page was closed')) }
	},
}
const runner = createPublishRunner(tools)

const data: PublishData = { kind: 'dynamic', title: 'Rain', content: '', images: [] }
const adapter = (fnSource: string): PublishAdapter => ({
	platform: 'douyin',
	kind: 'dynamic',
	homeUrl: FORM,
	injectUrl: FORM,
	fnSource,
})

/**
 * Adds new accounts for each call. The run's promise is returned inside an object, so awaiting
 * `publish` doesn't wait for the run, and a test can step in meanwhile.
 */
async function publish(fnSource: string, { accounts = 1, by = runner, nodeId = undefined as string | undefined } = {}) {
	const jobId = newUuid()
	const labels = Array.from({ length: accounts }, (_, index) => `Account ${index}`)
	// `Promise.all` keeps the order of the labels, so `ids[0]` is `Account 0`, the first to post.
	const ids = await Promise.all(labels.map(async (label) => (await addPublishAccount('douyin', label)).id))
	const targets = ids.map((accountId) => ({ accountId, adapterKey: 'mine' }))
	const run = by.runPublish({ jobId, nodeId, targets, data, adapters: { mine: adapter(fnSource) } })
	return { jobId, ids, run }
}

/**
 * What `maybePosted` appends to its reason. An error that ends with it means `unknown`, not
 * `failed`.
 */
const MAYBE = ' — the post may already have been submitted; check the platform before retrying'
const signedOut = 'The account is signed out — sign in again, then publish'
const missing = 'Element with selector "#title" not found within 10000ms'

// Whether the function has called `ask` decides between `failed` and `unknown`. The first one
// never asks, and still counts as posted because it ends without an error. One source ends in a
// line comment, which would swallow a closing parenthesis put right behind it.
test.each<[string, string, LoginState['status'], object]>([
	['that ends', 'async () => {}', 'logged_in', { ok: true, status: 'ok' }],
	[
		'that fails before the click',
		"async () => { throw new Error('没有视频文件') }",
		'logged_in',
		{ ok: false, status: 'failed', error: '没有视频文件' },
	],
	[
		'that misses something, signed out',
		`() => { throw new Error('${missing}') }`,
		'logged_out',
		{ ok: false, status: 'failed', error: signedOut },
	],
	[
		'that misses something, signed in',
		`() => { throw new Error('${missing}') }`,
		'logged_in',
		{ ok: false, status: 'failed', error: `The site has changed its page, so nothing was posted there: ${missing}` },
	],
	[
		'that fails after the click',
		"async (payload, ask) => { await ask(); throw new Error('Still there') } // at last",
		'logged_in',
		{ ok: false, status: 'unknown', error: `Still there${MAYBE}` },
	],
	[
		'that is cut off as the site moves on',
		"async (payload, ask) => { await ask(); site.goTo('https://site.example/posts'); await new Promise(() => {}) }",
		'logged_in',
		{ ok: true, status: 'ok' },
	],
	[
		'that is cut off as the site asks to sign in',
		"async (payload, ask) => { await ask(); site.goTo('https://site.example/login'); await new Promise(() => {}) }",
		'logged_out',
		{ ok: false, status: 'unknown', error: `${signedOut}${MAYBE}` },
	],
	[
		'that is cut off as the site shows its form anew',
		"async (payload, ask) => { await ask(); site.goTo('https://site.example/form?step=2'); await new Promise(() => {}) }",
		'logged_in',
		{ ok: false, status: 'unknown', error: `The site broke off its page${MAYBE}` },
	],
])('a page function %s', async (_, fnSource, status, outcome) => {
	// `logged_out` doesn't keep the function from running, because `checkPerson` doesn't refuse an
	// account for that alone. It only changes how the outcome is explained.
	login = { status }
	const { ids, run } = await publish(fnSource)
	expect((await run).result).toEqual({ [ids[0]!]: outcome })
})

test('a question that the site lays over its form is known at once, and is the reason if nobody answers it', async () => {
	const asking = `async (payload, ask) => {
		await ask()
		await new Promise((resolve) => { site.fillIn = resolve })
		throw new Error('Still there')
	}`
	const { jobId, ids, run } = await publish(asking)
	const current = async () => (await jobStore.get(jobId))?.result?.current
	// `fillIn` is set after `ask` has resolved, so by now the form has been read and the app is
	// watching it.
	await vi.waitFor(() => expect(globalThis.site?.fillIn).toBeDefined())
	expect(await current()).toEqual({ accountId: ids[0] })
	// This text appears after the form was read, so the app takes it for a question of the site.
	vi.stubGlobal('document', { body: { innerText: '请先完成身份验证' } })
	await vi.waitFor(async () => expect(await current()).toEqual({ accountId: ids[0], asked: true }))
	// The function now throws `Still there`, but the outcome names the site's question, because
	// `hasAsked` is set and the page is still at the form.
	site.fillIn?.()
	const error = `The site wanted something else first, such as a check of who you are${MAYBE}`
	expect((await run).result).toEqual({ [ids[0]!]: { ok: false, status: 'unknown', error } })
})

test('a page function that never ends is given up', async () => {
	// There are no media to add time, so the limit stays at 50 ms.
	const by = createPublishRunner({ ...tools, timeoutMs: 50 })
	const { ids, run } = await publish('async () => await new Promise(() => {})', { by })
	// The function never asked, yet the outcome is `unknown`: an adapter may click without asking
	// first.
	const error = `timeout: douyin:Account 0 (50ms)${MAYBE}`
	expect((await run).result).toEqual({ [ids[0]!]: { ok: false, status: 'unknown', error } })
})

test('whoever has waited for something leaves nothing behind at the signal', async () => {
	const { signal } = new AbortController()
	expect(await unlessAborted(signal, Promise.resolve('done'))).toBe('done')
	// A run's signal outlives many waits, so listeners left on it would pile up.
	expect(getEventListeners(signal, 'abort')).toEqual([])
})

test('one account follows the other, and who watches hears of each', async () => {
	const events: PublishEvent[] = []
	const subscription = publishEvents.subscribe((event) => events.push(event))
	const { jobId, ids, run } = await publish(
		"async ({ data }) => { if (data.title !== 'Rain') throw new Error('Wrong') }",
		{ accounts: 2 },
	)
	const { result } = await run
	subscription.unsubscribe()
	expect(opened).toEqual(ids)
	// `accounts:changed` is left out because it isn't part of the run's own order. The rest shows
	// that the second account starts only after the first is done.
	expect(events.map(({ type }) => type).filter((type) => type !== 'accounts:changed')).toEqual([
		'run:start',
		...['account:start', 'account:done', 'account:start', 'account:done'],
		'run:done',
	])
	expect(await jobStore.get(jobId)).toMatchObject({ type: 'publish', status: 'completed', result })

	const again = { jobId, targets: [{ accountId: ids[0]!, adapterKey: 'mine' }], data }
	// Callers may choose the job's id, so a second run with the same one must be refused.
	await expect(runner.runPublish(again)).rejects.toThrow('exists already')
	// An unknown account doesn't make the runner reject; it gets an error in the result.
	const unknown = { jobId: newUuid(), targets: [{ accountId: 'gone', adapterKey: 'mine' }], data }
	expect((await runner.runPublish(unknown)).result).toEqual({ gone: { ok: false, error: 'account not found' } })
})

test('before the click the record says that the post may be there; a cancelled run clicks nothing more', async () => {
	const click = "async (payload, ask) => { await ask(); site.clicked.push('publish'); await new Promise(() => {}) }"
	const { jobId, ids, run } = await publish(click, { accounts: 2 })
	await vi.waitFor(() => expect(site.clicked).toEqual(['publish']))
	// This is stored before `ask` resolves, thus before the click. If the run ends abruptly, the
	// record already warns that the post may be there.
	const accounts = { [ids[0]!]: { ok: false, status: 'unknown', error: `The run was cut off at the site${MAYBE}` } }
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'active', result: { accounts } })
	await jobEngine.cancel(jobId)
	await expect(run).rejects.toThrow('Cancelled by user')
	expect(opened).toEqual([ids[0]])
	// Cancelling keeps the warning, as the click can't be taken back.
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'failed', result: { accounts } })

	// Here the function is still before `ask` when the run is cancelled. Its window is closed, so
	// nobody answers `ask` any more and the click never comes.
	const slow = `async (payload, ask) => {
		await new Promise((resolve) => { site.fillIn = resolve })
		await ask()
		site.clicked.push('publish')
	}`
	const other = await publish(slow)
	await vi.waitFor(() => expect(site.fillIn).toBeDefined())
	await jobEngine.cancel(other.jobId)
	await expect(other.run).rejects.toThrow('Cancelled by user')
	site.fillIn?.()
	// Gives a wrong click the time to happen before its absence is checked.
	await new Promise((resolve) => setTimeout(resolve, 50))
	expect(site.clicked).toEqual([])
})

/**
 * `postedTo` names such a person by platform and id: `profileOf('mei')` is `douyin id-mei`.
 */
const profileOf = (name: string) =>
	({ platform: 'douyin', accountId: `id-${name}`, username: name, profileUrl: '' }) as const

test('an account posts only as the person whom people mean, and not twice to the same one', async () => {
	const run = async (accountId: string, postedTo?: string[]) => {
		const targets = [{ accountId, adapterKey: 'mine' }]
		const request = { jobId: newUuid(), targets, data, adapters: { mine: adapter('async () => {}') }, postedTo }
		return (await runner.runPublish(request)).result[accountId]
	}
	const { id: known } = await addPublishAccount('douyin', 'Known')
	// Makes mei the owner. The check then finds li, which is refused.
	await updatePublishAccount(known, { profile: profileOf('mei') })
	login = { status: 'logged_in', profile: profileOf('li') }
	expect(await run(known)).toMatchObject({ status: 'failed', error: expect.stringMatching(/^li is signed in there/) })
	// With `unchecked` and an error nobody knows who is signed in, so the account is refused. With
	// `logged_in` and the same error, the earlier answer still counts.
	login = { status: 'unchecked', error: 'No connection' }
	expect(await run(known)).toMatchObject({ status: 'failed' })
	login = { status: 'logged_in', error: 'No connection' }
	expect(await run(known)).toMatchObject({ ok: true })

	const { id: added } = await addPublishAccount('douyin', 'Added')
	// This account has no stored owner, so the person comes from the check's profile.
	login = { status: 'logged_in', profile: profileOf('mei') }
	expect(await run(added, ['douyin id-mei'])).toMatchObject({ status: 'failed', error: 'mei has this post already' })
	expect(await run(added, ['douyin id-li'])).toMatchObject({ ok: true })
	// Five runs have opened two windows: an account that is refused gets none.
	expect(opened).toEqual([known, added])
	await removePublishAccount(added)
	expect(await run(added)).toMatchObject({ ok: false, error: 'account not found' })
})

test('a post that has changed since goes to no account that was not clicked for yet', async () => {
	const changing = `async (payload, ask) => {
		await new Promise((resolve) => { site.fillIn = resolve })
		await ask()
		site.clicked.push('publish')
	}`
	const { jobId, ids, run } = await publish(changing, { accounts: 2 })
	await vi.waitFor(() => expect(globalThis.site?.fillIn).toBeDefined())
	withdrawPost(jobId)
	site.fillIn?.()
	// The first account is `failed`, not `unknown`, because the refusal comes before `following`
	// is set in `postToAccount`. The second is refused before its window opens.
	const failed = { ok: false, status: 'failed', error: expect.stringMatching(/^The post has changed since/) }
	expect((await run).result).toEqual({ [ids[0]!]: failed, [ids[1]!]: failed })
	expect(opened).toEqual([ids[0]])
	expect(site.clicked).toEqual([])
})

const waiting = 'await new Promise((resolve) => { site.fillIn = resolve })'
const clicking = "await ask(); site.clicked.push('publish')"
const cancelled = { status: 'failed', error: 'Cancelled by user' }

// The titles are saved one after the other while a function waits; an empty list deletes the node.
// Deleting it cancels the job. With `Snow` the first post stands and the second account gets none.
// With `Snow` and then `Rain` the node again matches the post, so the second account gets it too.
test.each<[change: string, titles: string[], work: string, opened: number, clicked: string[], ended: object]>([
	['deleted after the click', [], `${clicking}; ${waiting}`, 1, ['publish'], cancelled],
	['deleted before the click', [], `${waiting}; ${clicking}`, 1, [], cancelled],
	['corrected', ['Snow'], `${clicking}; ${waiting}`, 1, ['publish'], { status: 'completed' }],
	['changed and put back', ['Snow', 'Rain'], `${clicking}; ${waiting}`, 2, ['publish'], { status: 'completed' }],
])(
	'two accounts, and a node that is %s for the first: who gets the post?',
	async (_, titles, work, count, clicked, ended) => {
		// Writes the whole board, so `save()` without nodes deletes the node.
		const save = (...nodes: object[]) =>
			writeBoardFile({ nodes: nodes as CanvasNode[], edges: [], layers: [] }, 'posts')
		await save({ id: 'post', data: { title: 'Rain' } })
		const { jobId, run } = await publish(`async (payload, ask) => { ${work} }`, { accounts: 2, nodeId: 'post' })
		// The run rejects if the node is deleted. That is caught here, because the stored job is
		// what gets checked.
		const ending = run.catch(() => {})
		for (let turn = 1; turn <= count; turn++) {
			// A new window has a new `site` without `fillIn`, so this waits until that window's
			// own function has got to its pause.
			await vi.waitFor(() => expect([opened.length, typeof site.fillIn]).toEqual([turn, 'function']))
			if (titles.length === 0) await save()
			for (const title of titles) await save({ id: 'post', data: { title } })
			site.fillIn!()
		}
		await ending
		expect(opened).toHaveLength(count)
		expect(site.clicked).toEqual(clicked)
		expect(await jobStore.get(jobId)).toMatchObject(ended)
	},
)
