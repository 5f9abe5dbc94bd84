/*
 * Runs the account store, the tags and the login check against a real JSON file, with only the
 * desktop's browser profiles replaced. A test sets what the site answers and how signing in ends
 * through the shared `sites` object, then calls the code and reads the result back from the store,
 * the return value or `publishEvents`. The store is emptied before each test, but `sites` is not,
 * so a test that depends on an answer sets its own.
 */
import { writeFileSync } from 'node:fs'
import { filter, firstValueFrom, Subject } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
import type { PublishAccount, PublishPlatform } from '#shared'
import { publishAccountsFile } from '../../core/paths'
import {
	addPublishAccount,
	listPublishAccounts,
	readPublishStore,
	removePublishAccount,
	updatePublishAccount,
} from './accounts'
import { publishEvents } from './events'
import { openPublishLogin, verifyPublishLogin, viewPublishAccounts } from './login'
import { publishRouter } from './publishRouter'
import { autoTagColor, clearTagColor, listPublishTags, setTagColor, setTagDescription, tagTextColor } from './tags'
import { plainChromeUserAgent } from './windows'

/**
 * `vi.mock` is moved above the imports, so what its factory uses has to be hoisted as well. The
 * fake profile looks up `sites.answer` and `sites.signIn` at each call, which lets a test replace
 * them after the modules have loaded.
 */
const sites = vi.hoisted(() => ({
	answer: (_request: RequestInit): Response | Promise<Response> => new Response(),
	signIn: async () => {},
}))
vi.mock('../../core/desktop', () => ({
	desktop: () => ({
		profiles: {
			of: () => ({
				fetch: async (_url: string, request: RequestInit) => sites.answer(request),
				signIn: () => sites.signIn(),
			}),
		},
	}),
}))

/**
 * Writes past the file queue, so the tests can also store shapes that the typed functions would
 * not write.
 */
const store = (value: object) => writeFileSync(publishAccountsFile, JSON.stringify(value))
const tags = async () => listPublishTags(await readPublishStore())
// An object without an `accounts` array is read as a store with no accounts and no tags.
beforeEach(() => store({}))

test('accounts and their tags are kept, whoever changes them at the same time', async () => {
	const [mei, li] = await Promise.all([
		addPublishAccount('douyin', 'Mei', ['a', 'b', 'a']),
		addPublishAccount('rednote', 'Li', ['b', 'c']),
	])
	// The three changes start together and touch the same file. If each read the store before
	// another had written it, the last one would undo the others. No account has the tag `gone`:
	// its description is stored, but the list below has only a, b and c.
	await Promise.all([setTagColor('b', '#123456'), setTagDescription('b', ' Friends '), setTagDescription('gone', 'x')])
	expect(await tags()).toMatchObject([
		{ name: 'a', auto: true },
		{ name: 'b', auto: false, color: '#123456', onColor: '#ffffff', description: 'Friends' },
		{ name: 'c', auto: true },
	])
	// Only the colour goes, so `b` falls back to its automatic one and keeps its description.
	await clearTagColor('b')
	expect((await tags())[1]).toMatchObject({ auto: true, description: 'Friends' })
	// A description of spaces alone clears it. As `b` has no colour any more either, its whole
	// entry disappears, while `gone` stays although no account uses it.
	await setTagDescription('b', '  ')
	expect((await readPublishStore()).tags).toEqual({ gone: { description: 'x' } })

	expect(await updatePublishAccount(li.id, { tags: ['x', 'x', 'y'] })).toMatchObject({ label: 'Li', tags: ['x', 'y'] })
	expect(await updatePublishAccount('nobody', { label: 'x' })).toBeNull()
	// The elements are awaited one after the other, so the second call finds the account already
	// removed.
	expect([await removePublishAccount(mei.id), await removePublishAccount(mei.id)]).toEqual([true, false])
	expect(await listPublishAccounts()).toHaveLength(1)
})

test('what older releases and other hands have stored is read', async () => {
	const account = { id: 'a', platform: 'douyin', label: 'A', tags: ['x'] }
	// `x` has the older form, a bare colour. `y` and `z` hold nothing usable and are dropped, and
	// `w` loses its numeric colour but keeps its description.
	store({ accounts: [account], tags: { x: '#123456', y: {}, z: 3, w: { color: 4, description: 'w' } } })
	expect(await readPublishStore()).toEqual({
		accounts: [account],
		tags: { x: { color: '#123456' }, w: { description: 'w' } },
	})
	// Without a list of accounts the whole store counts as empty, even though the tag `x` could be
	// read by itself.
	store({ accounts: 'none', tags: { x: '#123456' } })
	expect(await readPublishStore()).toEqual({ accounts: [], tags: {} })
})

test('a tag has a colour of its own, and a text that can be read on it', () => {
	expect(['abc', '旅行'].map(autoTagColor)).toEqual(['#bfdadc', '#006b75'])
	const black = ['#1d76db', '#d93f0b', '#0e8a16', '#bfdadc']
	expect(black.map(tagTextColor)).toEqual(black.map(() => '#000000'))
	// `red` is not in hex notation and gets white text.
	expect(['#006b75', 'red'].map(tagTextColor)).toEqual(['#ffffff', '#ffffff'])
})

const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

// Each row gives the platform, a name for the case, the site's answer and the expected state.
// Bilibili's id stays the number 7, while rednote's 12 becomes the text '12'. An answer that
// settles nothing, such as a 500 or a body without the expected fields, leads to `unchecked` and
// not to `logged_out`.
test.each<[PublishPlatform, string, Response, object]>([
	[
		'bilibili',
		'signed in',
		json({ data: { isLogin: true, mid: 7, uname: 'Mei', face: 'f' } }),
		{ status: 'logged_in', profile: { accountId: 7, username: 'Mei', profileUrl: 'https://space.bilibili.com/7' } },
	],
	['bilibili', 'signed out', json({ data: { isLogin: false } }), { status: 'logged_out' }],
	['douyin', 'signed out', json({ status_code: 8 }), { status: 'logged_out' }],
	['douyin', 'something else', json({ user: {} }), { status: 'unchecked', error: expect.any(String) }],
	[
		'rednote',
		'signed in',
		json({ success: true, data: { red_num: 12, name: 'Li' } }),
		{ status: 'logged_in', profile: { accountId: '12', username: 'Li' } },
	],
	['rednote', 'signed out', json({}, 403), { status: 'logged_out' }],
	['rednote', 'out of order', json({}, 500), { status: 'unchecked', error: 'HTTP错误，状态码: 500' }],
])('%s says: %s', async (platform, _, answer, state) => {
	const { id } = await addPublishAccount(platform, 'x')
	// The body of a `Response` can be read only once, so each row brings its own and is verified a
	// single time.
	sites.answer = () => answer
	expect(await verifyPublishLogin(id)).toMatchObject(state)
	const [account] = (await listPublishAccounts()) as [PublishAccount]
	// The error is part of the check's result, but not of what `updatePublishAccount` can store,
	// so it is left out of the comparison with the account.
	const { error: _error, ...kept } = state as { error?: string }
	expect(account).toMatchObject({ ...kept, lastVerifiedAt: expect.any(Number) })
})

test('a platform that never answers holds no post up', async () => {
	// The signal has already been aborted, so the test needn't wait for a real timeout.
	vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort(new Error('Too late')))
	sites.answer = ({ signal }) => {
		signal?.throwIfAborted()
		// Reached only if the request carries no aborted signal. The check would then hang, and
		// the test would fail by running out of time.
		return new Promise(() => {})
	}
	const { id } = await addPublishAccount('douyin', 'x')
	expect(await verifyPublishLogin(id)).toEqual({ status: 'unchecked', error: 'Too late' })
})

test('who can not sign in hears why', async () => {
	vi.spyOn(console, 'error').mockReturnValue()
	sites.signIn = () => Promise.reject(new Error('No browser'))
	// Subscribes before the login is opened, because a `Subject` doesn't repeat earlier events to
	// late subscribers.
	const failure = firstValueFrom(publishEvents.pipe(filter(({ type }) => type === 'account:verified')))
	// Resolves although signing in fails. The failure arrives later, as an event for the same
	// account.
	const { accountId } = await openPublishLogin({ platform: 'douyin' })
	expect(await failure).toMatchObject({ accountId, status: 'unchecked', error: 'No browser' })
})

test('whose window for signing in is open is shown as such, until it is closed', async () => {
	const closing = new Subject<void>()
	// Signing in stays pending until `closing` emits, which stands for the user closing the
	// window.
	sites.signIn = () => firstValueFrom(closing)
	// Makes a new answer for each call, and takes the place of one that an earlier test may have
	// left pending.
	sites.answer = () => new Response(null, { status: 500 })
	const shown: (boolean | undefined)[] = []
	const changes = publishEvents.pipe(filter(({ type }) => type === 'accounts:changed'))
	// Records the flag after each change of the store. The store began empty, so the first account
	// is the one that the login adds. Reading it takes time, which is why the expectations below
	// poll for the last value.
	const listening = changes.subscribe(async () => void shown.push((await viewPublishAccounts())[0]?.isSigningIn))
	await openPublishLogin({ platform: 'douyin' })
	await vi.waitFor(() => expect(shown.at(-1)).toBe(true))
	closing.next()
	await vi.waitFor(() => expect(shown.at(-1)).toBe(false))
	listening.unsubscribe()
})

// To a browser, an argument that begins with dashes is a switch and not an address, so the schema
// has to refuse it as a home page.
test.each([
	['https://site.example', true],
	['--utility-cmd-prefix=sh', false],
])('a browser is started with %s: %s', (homeUrl, isTaken) => {
	const adapter = { platform: 'douyin', kind: 'video', injectUrl: 'https://site.example', fnSource: '() => {}' }
	const adapters = { 'douyin:video': { ...adapter, homeUrl } }
	expect(publishRouter.login.open.schema!.safeParse({ platform: 'douyin', adapters }).success).toBe(isTaken)
})

test('browsers call themselves Chrome and nothing more', () => {
	const chrome = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36'
	const other = 'Mozilla/5.0 (X11) AppleWebKit/537.36 (KHTML, like Gecko) Vellora/1.0 Chrome/140.0.0.0 Safari/537.36'
	// The `Edg/` part after the Safari token is cut off, while the name in front of `Chrome/` in
	// the third string stays.
	expect([chrome, `${chrome} Edg/140.0.0.0`, other].map(plainChromeUserAgent)).toEqual([chrome, chrome, other])
})
