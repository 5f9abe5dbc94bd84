/*
 * Runs the sign-in service against a scripted `fetch`, with the real polling and the real auth
 * file. `testService` hands out its answers in order and records what the service opens,
 * broadcasts, reports and requests; once the answers run out, a request hangs until `reply` or an
 * abort settles it. The tests share the auth file, which is removed before each one, so they can't
 * run side by side.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { authFile } from '../../core/paths'
import { setKeychain } from '../../core/secrets'
import { createAuthService } from './authService'
import { readAuthRecord, saveAuthRecord } from './authStore'
import { pollDeviceAuthorization } from './deviceFlow'

/**
 * The shortest token that `parseAuthorization` accepts; one with 42 characters is refused further
 * down.
 */
const TOKEN = 't'.repeat(43)
/**
 * Five minutes old, so within the 900,000 ms in which `reportAuthCompleted` counts an account as
 * new.
 */
const anna = { email: 'anna@example.org', name: 'Anna', createdAt: Date.now() - 300_000 }
const json = (body: unknown, status = 200) => new Response(JSON.stringify(body), { status })

/** Makes a service for accounts that gets these answers to its requests. */
function testService(answers: (Response | Error)[] = [], browserIsOpen = Promise.resolve()) {
	const events: [string, unknown][] = []
	const opened: string[] = []
	const reported: unknown[] = []
	const asked: string[] = []
	let reply = (_answer: Response) => {}
	const fetch = vi.fn(async (url: string | URL | Request, init?: RequestInit) => {
		asked.push(String(url))
		const answer = answers.shift()
		if (answer instanceof Error) throw answer
		return (
			answer ??
			new Promise<Response>((resolve, reject) => {
				reply = resolve
				init?.signal?.addEventListener('abort', () => reject(new Error('aborted')))
			})
		)
	})
	const service = createAuthService({
		fetch,
		openExternal: (url) => {
			opened.push(url)
			return browserIsOpen
		},
		broadcast: (...[event, payload]) => void events.push([event, payload]),
		reportFunnelEvent: async ({ variant }) => reported.push(variant) > 0,
		pollDeviceAuthorization: (options) => pollDeviceAuthorization({ ...options, fetchImpl: fetch, pollIntervalMs: 1 }),
	})
	// Looks `reply` up at the time of the call. Handing out the variable itself would pass on its
	// first function, which does nothing.
	return { service, events, opened, reported, asked, reply: (answer: Response) => reply(answer) }
}

beforeEach(() => {
	// The expected addresses have no double slash, so the slash at the end must be dropped.
	vi.stubEnv('VELLORA_WEB_URL', 'https://web.test/')
	rmSync(authFile, { force: true })
})

test('signs in once the browser has confirmed, whatever hiccups come before', async () => {
	const hiccups = [json({}, 500), new Error('offline'), new Response('<html>'), json({ status: 'pending' })]
	const { service, events, opened, reported, asked } = testService([
		...hiccups,
		json({ status: 'ok', token: TOKEN, user: anna }),
	])
	const first = service.startSignIn('signup')
	// This call joins the running sign-in and its mode is ignored: one page is opened, the one for
	// `signup`, and one report is sent.
	const joined = service.startSignIn('signin')
	const signedIn = { signedIn: true, user: anna }
	expect(await first).toEqual(signedIn)
	expect(await joined).toEqual(signedIn)

	const code = new URL(asked[0] ?? '').searchParams.get('code') ?? ''
	const confirmUrl = `https://web.test/signup?from=desktop&redirect=${encodeURIComponent(`/auth/desktop?code=${code}`)}`
	expect(opened).toEqual([confirmUrl])
	const shortCode = `${code.slice(0, 4)}-${code.slice(4, 8)}`.toUpperCase()
	// The pending sign-in is cleared last, because the `finally` in `runDeviceSignIn` runs after
	// the new state was published.
	expect(events).toEqual([
		['auth:pending', { shortCode, confirmUrl, startedAt: expect.any(Number) }],
		['auth:changed', signedIn],
		['auth:pending', null],
	])
	expect(reported).toEqual(['new_user'])
	expect(await readAuthRecord()).toEqual({ token: TOKEN, user: anna })
})

test.each([
	['a short token', json({ status: 'ok', token: 't'.repeat(42), user: anna }), 'Malformed authorization response'],
	['an expired code', json({}, 410), 'Sign-in was not completed in time'],
])('%s ends the sign-in', async (_name, answer, message) => {
	// There is a single answer, so polling on after it would hang instead of rejecting.
	const { service, events } = testService([answer])
	await expect(service.startSignIn()).rejects.toThrow(message)
	expect(events.at(-1)).toEqual(['auth:pending', null])
	expect(existsSync(authFile)).toBe(false)
})

test('who cancels while the browser is still opening can begin anew at once', async () => {
	let open = () => {}
	const isOpen = new Promise<void>((resolve) => (open = resolve))
	// The only answer is for the second sign-in. If the cancelled one still polled after `open()`,
	// it could take that answer, and `second` would hang.
	const { service, opened } = testService([json({ status: 'ok', token: TOKEN, user: anna })], isOpen)
	const first = service.startSignIn()
	service.cancelPendingSignIn()
	expect(service.getPendingSignIn()).toBeNull()
	const second = service.startSignIn()
	expect(opened).toHaveLength(2)
	open()
	await expect(first).rejects.toThrow()
	expect(await second).toEqual({ signedIn: true, user: anna })
	expect(service.getPendingSignIn()).toBeNull()
})

test('a sign-in ends at its deadline', async () => {
	const polling = pollDeviceAuthorization({
		code: 'c',
		webBaseUrl: 'https://web.test',
		signal: new AbortController().signal,
		fetchImpl: async () => json({ status: 'pending' }),
		pollIntervalMs: 5,
		totalTimeoutMs: 12,
	})
	await expect(polling).rejects.toMatchObject({ kind: 'TIMEOUT' })
})

test.each([
	['during a request', 1],
	['between two requests', 60_000],
])('cancelling %s ends the sign-in at once', async (_name, pollIntervalMs) => {
	const cancelling = new AbortController()
	const hanging = (_url: unknown, init?: RequestInit) =>
		new Promise<Response>((_, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('aborted'))))
	const polling = pollDeviceAuthorization({
		code: 'c',
		webBaseUrl: 'https://web.test',
		signal: cancelling.signal,
		fetchImpl: pollIntervalMs === 1 ? hanging : async () => json({ status: 'pending' }),
		pollIntervalMs,
	})
	// By now, the first case hangs in its request, and the second is in its pause of 60 seconds,
	// so the abort has to interrupt either kind of waiting.
	setTimeout(() => cancelling.abort(), 10)
	await expect(polling).rejects.toMatchObject({ kind: 'ABORTED' })
})

test.each([
	['offline', new Error('offline'), anna],
	['an answer without a name', json({ user: { email: 'new@example.org' } }), { ...anna, email: 'new@example.org' }],
	['a token that is no longer valid', json({}, 401), null],
])('a stored sign-in at start: %s', async (_name, answer, user) => {
	await saveAuthRecord({ token: TOKEN, user: anna })
	const { service } = testService([answer])
	// Not awaited yet: `getAuthState` waits only for the stored user to be read, not for the web
	// service's answer.
	const starting = service.initAuthState()
	expect(await service.getAuthState()).toEqual({ signedIn: true, user: anna })
	await starting
	expect(await service.getAuthState()).toEqual({ signedIn: user !== null, user })
	expect(existsSync(authFile)).toBe(user !== null)
})

test('whose keychain is locked is signed in again once it is open, and a new sign-in opens it', async () => {
	let isOpen = true
	let wantsToOpen = false
	// Leaves the bytes as they are. Only the lock matters here: while it is closed, both
	// encrypting and decrypting fail.
	const guarded = (bytes: Uint8Array) => {
		if (!isOpen) throw new Error('locked')
		return Buffer.from(bytes)
	}
	setKeychain({
		unlock: async () => {
			isOpen ||= wantsToOpen
		},
		isAvailable: () => isOpen,
		backend: () => 'secret_service',
		encrypt: (text) => guarded(Buffer.from(text)),
		decrypt: (bytes) => guarded(bytes).toString(),
	})
	onTestFinished(() => setKeychain(undefined))
	await saveAuthRecord({ token: TOKEN, user: anna })
	// No answers are needed: without a readable token, `initAuthState` never gets as far as a
	// request.
	const { service, events } = testService()
	const signedIn = { signedIn: true, user: anna }
	const signedOut = { signedIn: false, user: null, isLocked: true }
	isOpen = false
	let closePrompt = () => {}
	const starting = service.initAuthState(new Promise((resolve) => (closePrompt = resolve)))
	// While the system's prompt is open, the stored user counts as signed in, because reading it
	// doesn't need the keychain.
	expect(await service.getAuthState()).toEqual(signedIn)
	closePrompt()
	await starting
	expect(await service.getAuthState()).toEqual(signedOut)
	expect(events).toEqual([['auth:changed', signedOut]])
	expect(await service.unlockSignIn()).toMatchObject({ isLocked: true })
	wantsToOpen = true
	expect(await service.unlockSignIn()).toEqual(signedIn)
	expect(events.at(-1)).toEqual(['auth:changed', signedIn])

	isOpen = false
	// `wantsToOpen` is still true, so the sign-in can open the keychain before it saves the token.
	// `encrypted` shows that it did.
	await testService([json({ status: 'ok', token: TOKEN, user: anna })]).service.startSignIn()
	expect(JSON.parse(readFileSync(authFile, 'utf8'))).toMatchObject({ encrypted: true })
})

// These are functions because the test replies twice, and the body of a `Response` can be read
// only once.
test.each([
	['the refreshed account', () => json({ user: anna })],
	['the refusal', () => json({}, 401)],
])('%s of an old token changes nothing after a sign-out or a new sign-in', async (_name, answer) => {
	await saveAuthRecord({ token: TOKEN, user: anna })
	const { service, asked, reply } = testService()
	const starting = service.initAuthState()
	// The request must be under way before the sign-out. Otherwise `initAuthState` might find no
	// record and ask nothing, and the late answer wouldn't be tested.
	await vi.waitFor(() => expect(asked).toHaveLength(1))
	await service.clearSignIn()
	reply(answer())
	await starting
	expect((await service.getAuthState()).signedIn).toBe(false)
	expect(existsSync(authFile)).toBe(false)

	const ben = { email: 'ben@example.org', name: 'Ben' }
	await saveAuthRecord({ token: TOKEN, user: anna })
	const again = testService()
	const startingAgain = again.service.initAuthState()
	await vi.waitFor(() => expect(again.asked).toHaveLength(1))
	// Bypasses the service, so only the token in the file tells that the answer belongs to an
	// older sign-in.
	await saveAuthRecord({ token: 'n'.repeat(43), user: ben })
	again.reply(answer())
	await startingAgain
	expect(again.events).toEqual([])
	expect((await readAuthRecord())?.user).toEqual(ben)
})
