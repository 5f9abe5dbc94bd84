/*
 * Answers the requests that `localWeb.ts` lets through: sign-in pages, the app's calls about a
 * sign-in, help pages and a font. A sign-in starts with a code in an address. The browser shows a
 * page for that code, its form posts a name and an email, and polling with the same code then
 * yields the token and the user. The form and the polling meet only in the `confirmed` variable
 * inside `createRoutes`, so both must use the routes of one call.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingHttpHeaders } from 'node:http'
import { createRequire } from 'node:module'
import { isDeviceCode } from '#shared'
import { accountOfToken, type LocalAccount, lastAccount, signInAccount } from './accounts'
import { confirmedPage, confirmPage, endedPage } from './confirmPage'
import { changelogPage, downloadPage, guidePage } from './helpPages'
import type { Html, Language } from './html'
import { FONT_PATH } from './layout'

export interface WebRequest {
	url: URL
	headers: IncomingHttpHeaders
	body: string
}

/**
 * `send` fills in what is left out: status 200, HTML as the type and an empty body.
 */
export interface Answer {
	status?: number
	type?: string
	body?: string | Buffer
}

type Route = (request: WebRequest) => Answer | Promise<Answer>

const page = ({ text }: Html, status = 200): Answer => ({ status, body: text })
const json = (value: unknown, status = 200): Answer => ({
	status,
	type: 'application/json',
	body: JSON.stringify(value),
})

function languageOf({ url, headers }: WebRequest): Language {
	const wish = url.searchParams.get('lang') ?? headers['accept-language'] ?? 'zh'
	// Only the start counts: `zh-CN,en;q=0.8` gives `zh`, but `en-US,zh;q=0.8` gives `en`. With
	// neither parameter nor header, it is `zh`.
	return /^zh/i.test(wish) ? 'zh' : 'en'
}

const codeOf = (url: URL): string => url.searchParams.get('code') ?? ''
/**
 * The sign-in code in the address of the sign-up page. Its `redirect` parameter is the address of the confirmation
 * page, which contains the code.
 */
const signUpCode = (url: URL): string => codeOf(new URL(url.searchParams.get('redirect') ?? '/', url.origin))
const isSignUpPage = (url: URL): boolean => url.searchParams.has('signup')

export function createRoutes(isAwaited: (code: string) => boolean): Record<string, Route> {
	/**
	 * The latest confirmed sign-in. One is enough, because the app runs one sign-in at a time. A second click on
	 * "Confirm" gets the same result.
	 */
	let confirmed: { code: string; signIn: Promise<{ token: string; user: LocalAccount }> } | undefined

	// Checked on each request, so even a confirmed code gets 410 once `isAwaited` no longer
	// accepts it.
	const isOpen = (code: string) => isDeviceCode(code) && isAwaited(code)

	async function askToConfirm(request: WebRequest, code: string, isSignUp: boolean): Promise<Answer> {
		const language = languageOf(request)
		if (!isOpen(code)) return page(endedPage(language), 410)
		if (confirmed?.code === code) return page(confirmedPage(language, (await confirmed.signIn).user.name))
		return page(confirmPage({ language, code, isSignUp, account: isSignUp ? undefined : await lastAccount() }))
	}

	async function confirm(request: WebRequest): Promise<Answer> {
		const language = languageOf(request)
		const code = codeOf(request.url)
		// Forms of this site send its origin, and other origins were refused before. A request without one may come from
		// another program.
		if (request.headers.origin === undefined) return { status: 403 }
		if (!isOpen(code)) return page(endedPage(language), 410)
		if (confirmed?.code !== code) {
			const fields = new URLSearchParams(request.body)
			const name = (fields.get('name') ?? '').trim().slice(0, 80)
			const email = (fields.get('email') ?? '').trim()
			// `a@b` passes, while `a@b@c` and `a b@c` fail. An email of 254 characters is
			// accepted, one of 255 is not.
			const invalid = !name || !/^[^\s@]+@[^\s@]+$/.test(email) || email.length > 254
			if (invalid) {
				const isSignUp = isSignUpPage(request.url)
				return page(confirmPage({ language, code, isSignUp, account: { name, email }, invalid }), 400)
			}
			const signIn = signInAccount(name, email)
			// Stored before the first `await`, so a second click during the sign-in finds this
			// promise and starts no other.
			confirmed = { code, signIn }
			// After a failure the same code can be confirmed again. This request still fails at
			// the `await` below, which the server answers with 500.
			signIn.catch(() => {
				confirmed = undefined
			})
		}
		const { user } = await confirmed.signIn
		return page(confirmedPage(language, user.name))
	}

	async function poll({ url }: WebRequest): Promise<Answer> {
		const code = codeOf(url)
		if (!isOpen(code)) return json({ status: 'expired' }, 410)
		if (confirmed?.code !== code) return json({ status: 'pending' })
		// If the sign-in is still running, the answer waits for it instead of saying `pending`.
		return json({ status: 'ok', ...(await confirmed.signIn) })
	}

	async function account({ headers }: WebRequest): Promise<Answer> {
		const user = await accountOfToken((headers.authorization ?? '').replace(/^Bearer /, ''))
		return user ? json({ user }) : json({}, 401)
	}

	// Keys are matched exactly against method and path, without the query: `GET /docs` lacks the
	// final slash and gets 404.
	return {
		'GET /auth/desktop': (request) => askToConfirm(request, codeOf(request.url), isSignUpPage(request.url)),
		'GET /signup': (request) => askToConfirm(request, signUpCode(request.url), true),
		'POST /auth/desktop': confirm,
		'GET /api/desktop/poll': poll,
		'GET /api/desktop/me': account,
		// The app's statistics are accepted, but not stored.
		'POST /api/telemetry': () => ({ status: 204 }),
		'GET /docs/': () => page(guidePage('zh')),
		'GET /en/docs/': () => page(guidePage('en')),
		'GET /changelog': (request) => page(changelogPage(languageOf(request))),
		'GET /download': (request) => page(downloadPage(languageOf(request))),
		[`GET ${FONT_PATH}`]: async () => {
			const font = createRequire(import.meta.url).resolve(
				'@fontsource-variable/inter/files/inter-latin-wght-normal.woff2',
			)
			return { type: 'font/woff2', body: await readFile(font) }
		},
	}
}
