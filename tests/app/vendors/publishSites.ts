/*
 * Runs one local server that plays the publishing platforms for tests. `startPublishSites` builds
 * the page script, starts the server and a proxy that maps the platforms' hosts to it, and returns
 * `site` together with the environment for the app. The server reads `site` while it answers, so a
 * test can change its fields between requests, and it stores the received posts there. A client
 * signs in at /login, uploads to /files and then names those files by id in /posts.
 */
import { createHash } from 'node:crypto'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { build } from 'vite'
import { onTestFinished } from 'vitest'
import { findChromium } from '../../../main/shell/chromium'
import { PUBLISH_HOSTS } from '../../../packages/shared/publishing/publishPages'
import { startProxy } from './startProxy'

interface SiteFile {
	name: string
	type: string
	size: number
	sha256: string
}

export interface SitePost {
	host: string
	account: string
	title: string
	text: string
	files: SiteFile[]
	cover?: SiteFile
	tags?: string[]
}

/**
 * A module script waits until the page is parsed, while clock.js runs at once, so the faster clock
 * is in place before site.js starts.
 */
const PAGE = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<div id="entrance" hidden><input id="name"><button type="button" id="login">登录</button></div>
<div id="chat" hidden></div>
<script src="/clock.js"></script>
<script type="module" src="/site.js"></script>`

/** A script that makes the clock of a page run faster, so that tests don't have to wait for its time limits. */
const clock = (speed: number) => `{
	const { setTimeout, performance } = globalThis
	const now = performance.now.bind(performance)
	globalThis.setTimeout = (task, ms = 0, ...args) => setTimeout(task, ms / ${speed}, ...args)
	performance.now = () => now() * ${speed}
}`

const WORKER = `addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))
addEventListener('fetch', (event) => event.respondWith(fetch(event.request)))`

/** Pages may only connect to their own site. */
const POLICY = "default-src 'self'; connect-src 'self'; style-src 'self' 'unsafe-inline'"

const buildSite = async (): Promise<string> => {
	// A library build leaves process.env.NODE_ENV as it is, and a browser has no process, so
	// define replaces it. The result stays in memory.
	const result = await build({
		configFile: false,
		logLevel: 'warn',
		oxc: { jsx: { runtime: 'automatic', development: false } },
		define: { 'process.env.NODE_ENV': '"production"' },
		build: {
			write: false,
			target: 'chrome120',
			lib: { entry: join(import.meta.dirname, 'sites/publish/main.tsx'), formats: ['es'], fileName: 'site' },
		},
	})
	return (result as { output: { code: string }[] }[])[0]!.output[0]!.code
}

/**
 * Starts stand-ins for the publishing platforms. An app that is started with `env` finds them at the real addresses.
 */
export async function startPublishSites() {
	const script = await buildSite()
	const files: SiteFile[] = []
	const site = {
		posts: [] as SitePost[],
		/** Accounts that the platforms have signed out. */
		forgotten: new Set<string | undefined>(),
		/** Accounts whose posts are published without a confirmation. */
		silent: new Set<string>(),
		lacks: undefined as string | undefined,
		refuses: false,
		question: undefined as string | undefined,
		isSlow: false,
		isOverForm: false,
		/** How many times faster than real time the clock of the pages runs. */
		speed: 10,
	}

	const answer = async (request: IncomingMessage, response: ServerResponse) => {
		const host = request.headers.host ?? ''
		const { pathname, searchParams } = new URL(request.url ?? '', `https://${host}`)
		const found = /session=([^;]*)/.exec(request.headers.cookie ?? '')?.[1]
		const account = site.forgotten.has(found) ? undefined : found && decodeURIComponent(found)
		const send = (body: unknown, headers = {}) =>
			response.writeHead(200, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(body))
		const sendText = (text: string, type: string) =>
			response.writeHead(200, { 'content-type': `${type}; charset=utf-8`, 'content-security-policy': POLICY }).end(text)

		// The path plays no part when a client asks for HTML, so this has to come before the
		// routes below.
		if (request.headers.accept?.startsWith('text/html')) return sendText(PAGE, 'text/html')
		if (pathname === '/site.js') return sendText(script, 'text/javascript')
		// At speed 10 a timeout of 5000 ms ends after 500 ms. A new speed takes effect when a page
		// next fetches this script.
		if (pathname === '/clock.js') return sendText(clock(site.speed), 'text/javascript')
		if (pathname === '/worker.js') return sendText(WORKER, 'text/javascript')
		const { lacks, refuses, question, isSlow, isOverForm } = site
		if (pathname === '/state')
			return send({ isSignedIn: Boolean(account), lacks, refuses, question, isSlow, isOverForm })
		if (pathname === '/login') {
			const { name } = (await json(request)) as { name: string }
			// 'a.b.com' becomes 'b.com', so the cookie also reaches the other subdomains of the
			// platform.
			const domain = host.split('.').slice(-2).join('.')
			return send(
				{},
				{ 'set-cookie': `session=${encodeURIComponent(name)}; Path=/; Domain=${domain}; Secure; HttpOnly` },
			)
		}
		// This has to come before the 401, so that a signed-out client gets an answer in the
		// platform's own form.
		const who = whoIs(pathname, account)
		if (who) return send(who)
		if (!account) return response.writeHead(401).end()
		if (pathname === '/files') {
			const hash = createHash('sha256')
			let size = 0
			for await (const chunk of request) {
				hash.update(chunk)
				size += chunk.length
			}
			const [name, type] = ['name', 'type'].map((key) => searchParams.get(key) ?? '')
			// push returns the new length, so minus 1 gives the index, which serves as the id: the
			// first file gets 0. The content isn't kept, just its size and hash.
			return send({ id: files.push({ name: name!, type: type!, size, sha256: hash.digest('hex') }) - 1 })
		}
		if (pathname === '/posts') {
			const post = (await json(request)) as { title: string; text: string; files: number[]; cover?: number }
			// The id 0 is valid, so the cover is compared with undefined instead of being tested
			// for truth.
			const cover = post.cover === undefined ? undefined : files[post.cover]
			site.posts.push({ ...post, host, account, files: post.files.map((id) => files[id]!), cover })
			// For a silent account nothing is sent and the request stays open, though the post is
			// already stored.
			return site.silent.has(account) ? undefined : send({})
		}
		return response.writeHead(404).end()
	}

	const server = createServer((request, response) => {
		// A failure, such as a body that isn't JSON, closes the connection. Without the catch it
		// would be an unhandled rejection.
		answer(request, response).catch(() => response.destroy())
	})
	await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
	const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
	const hosts = Object.values(PUBLISH_HOSTS).flatMap((sites) =>
		Object.values(sites).map((address) => new URL(address).host),
	)
	const proxy = await startProxy({ sites: Object.fromEntries(hosts.map((host) => [host, url])) })
	const folder = mkdtempSync(join(tmpdir(), 'vellora-sites-'))
	// Vitest accepts this hook just while a test runs, so startPublishSites has to be called
	// inside one. closeAllConnections also ends the requests that were left without an answer.
	onTestFinished(() => {
		proxy.close()
		server.closeAllConnections()
		server.close()
		rmSync(folder, { recursive: true, force: true })
	})
	const env = {
		HTTPS_PROXY: `http://${proxy.host}`,
		// The stand-ins have no valid certificates.
		NODE_TLS_REJECT_UNAUTHORIZED: '0',
		CHROMIUM_PATH: trustingBrowser(folder, proxy.host),
	}
	// assign returns `site` itself and not a copy, so later changes by a test reach the server.
	return Object.assign(site, { env })
}

/** The platforms' answers to the question who is signed in. */
function whoIs(path: string, account: string | undefined): object | undefined {
	// JSON leaves out undefined fields, so the first path gives {} for a signed-out client. Other
	// paths give undefined, and `answer` goes on with its own routes.
	switch (path) {
		case '/web/api/media/user/info/': {
			const avatar_larger = { url_list: ['https://www.douyin.com/face.png'] }
			return { user: account && { sec_uid: `dy-${account}`, nickname: account, avatar_larger } }
		}
		case '/x/web-interface/nav':
			return { data: { isLogin: Boolean(account), mid: 7, uname: account } }
		case '/api/galaxy/creator/home/personal_info':
			return { success: Boolean(account), data: { red_num: `rn-${account}`, name: account } }
	}
	return undefined
}

/** Writes a program that starts a browser which accepts the stand-ins as sites of the public internet. */
function trustingBrowser(folder: string, proxy: string): string {
	const path = join(folder, 'chromium')
	const trust = `--ignore-certificate-errors --ip-address-space-overrides=${proxy}=public`
	// exec replaces the shell, so a signal to the started process reaches the browser itself. "$@"
	// hands on the caller's arguments unchanged, and the extra flags follow them.
	writeFileSync(path, `#!/bin/sh\nexec '${findChromium()}' "$@" ${trust}\n`)
	chmodSync(path, 0o755)
	return path
}
