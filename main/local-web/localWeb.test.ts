/*
 * Tests the local web with real HTTP requests. Each test gets a new server that waits for one
 * code, and `awaited` is the set that its `isAwaited` callback reads, so a test changes what the
 * server accepts by editing that set. `confirm` acts as the browser's form and `poll` as the
 * waiting app. A later test replaces `poll` with the real sign-in service to check that both sides
 * agree.
 */
import { readFileSync } from 'node:fs'
import { request as httpRequest } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { webAccountsFile } from '../core/paths'
import { webBaseUrl } from '../core/webBaseUrl'
import { createAuthService } from '../features/auth/authService'
import { pollDeviceAuthorization } from '../features/auth/deviceFlow'
import { type LocalWeb, startLocalWeb } from './localWeb'

const CODE = 'ab'.repeat(32)
const awaited = new Set<string>()
let web: LocalWeb

beforeEach(async () => {
	// An address in this variable keeps the local web from starting, so one from the developer's
	// environment must not get through.
	vi.stubEnv('VELLORA_WEB_URL', '')
	awaited.clear()
	awaited.add(CODE)
	web = (await startLocalWeb({ isAwaited: (code) => awaited.has(code) }))!
})
afterEach(() => web.close())

const get = (path: string, headers = {}) => fetch(web.url + path, { headers })
const poll = async (code = CODE) => (await get(`/api/desktop/poll?code=${code}`)).json()
/**
 * Passing `undefined` for `headers` selects the default with the server's own origin, whereas `{}`
 * sends none. The table of refused cases below relies on this difference.
 */
const confirm = (headers: Record<string, string> = { origin: web.url }, code = CODE, name = 'Anna <b>') =>
	fetch(`${web.url}/auth/desktop?code=${code}`, {
		method: 'POST',
		headers,
		body: new URLSearchParams({ name, email: 'anna@example.org' }),
	})

test('a person confirms in the browser and the app is signed in', async () => {
	const page = await (await get(`/auth/desktop?code=${CODE}&lang=en`)).text()
	expect(page).toContain('ABAB-ABAB')
	expect(await poll()).toEqual({ status: 'pending' })
	// Confirms twice at once, like a double click. The first answer must greet the user whichever
	// request is handled first.
	const [answer] = await Promise.all([confirm(), confirm()])
	expect(await answer.text()).toContain('Anna &lt;b&gt;')

	const { token, user } = await poll()
	expect(user).toEqual({ name: 'Anna <b>', email: 'anna@example.org', createdAt: expect.any(Number) })
	const me = await get('/api/desktop/me', { authorization: `Bearer ${token}` })
	expect(await me.json()).toEqual({ user })
	expect((await get('/api/desktop/me', { authorization: 'Bearer other' })).status).toBe(401)
	// `signInAccount` stores only a hash of the token, so the token itself must not be in the
	// file.
	expect(readFileSync(webAccountsFile, 'utf8')).not.toContain(token)

	// Once the app stops waiting, the code has ended for both sides, even though its sign-in
	// succeeded.
	awaited.clear()
	expect(await poll()).toEqual({ status: 'expired' })
	expect((await get(`/auth/desktop?code=${CODE}`)).status).toBe(410)
})

test.each([
	['from another site', { origin: 'https://evil.example' }, CODE, 403],
	['from a sandboxed page', { origin: 'null' }, CODE, 403],
	['without an origin', {}, CODE, 403],
	['of a code that this app does not wait for', undefined, 'cd'.repeat(32), 410],
])('no confirmation %s', async (_name, headers, code, status) => {
	expect((await confirm(headers, code)).status).toBe(status)
	// A refused confirmation must also leave the awaited code as it was, so that the user can
	// still confirm.
	expect(await poll()).toEqual({ status: 'pending' })
})

test('a name made to point to this computer gets no answer', async () => {
	const { port } = new URL(web.url)
	const status = await new Promise((resolve, reject) => {
		const options = { port, path: `/auth/desktop?code=${CODE}`, headers: { host: `evil.example:${port}` } }
		// `resume` discards the body, which nobody reads here, and returns the response for its
		// status.
		httpRequest(options, (response) => resolve(response.resume().statusCode))
			.on('error', reject)
			.end()
	})
	expect(status).toBe(421)
})

test('the sign-in service and the local web understand each other', async () => {
	const service = createAuthService({
		broadcast: () => {},
		openExternal: async (url) => {
			// Takes everything after `code=`, so the code has to come last in the address.
			const code = decodeURIComponent(url).split('code=')[1]!
			// This must happen before the request, because the server answers 410 for a code that
			// isn't awaited.
			awaited.add(code)
			expect(await (await fetch(url)).text()).toContain('name="email"')
			expect((await confirm(undefined, code, 'Ben')).status).toBe(200)
		},
		// Uses the real polling, but with a pause of only 5 ms to keep the test short.
		pollDeviceAuthorization: (options) => pollDeviceAuthorization({ ...options, pollIntervalMs: 5 }),
	})
	expect((await service.startSignIn('signup')).user?.name).toBe('Ben')
	await service.initAuthState()
	expect((await service.getAuthState()).signedIn).toBe(true)
})

test.each(['/docs/', '/en/docs/'])('%s explains how to add a key', async (path) => {
	const page = await (await get(path)).text()
	expect(page).toContain('id="guide-models"')
	expect(page).toContain('href="https://platform.vidu.cn/api-keys"')
})

test('another web service leaves the local one off, and it ends with the app', async () => {
	// `afterEach` closes the same server again, so `close` has to allow a second call.
	await web.close()
	expect(() => webBaseUrl()).toThrow()
	vi.stubEnv('VELLORA_WEB_URL', 'https://web.test')
	expect(await startLocalWeb()).toBeUndefined()
})
