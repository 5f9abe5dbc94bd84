/*
 * Runs Profiles with a real headless browser against a local site and checks both what the pages
 * report and which requests the site received. The site knows its visitors by cookies and can echo
 * them, which shows whether a sign-in is still there. A test gets its own data folder and ends its
 * browsers when it finishes. Several calls are started without await on purpose, because their
 * order and their waiting for each other is what is tested.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { connect } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Profiles } from '../../main/shell/profiles/profiles'
import { newUserData, processesOf } from './startApp'
import { startProxy } from './vendors/startProxy'
import { startVendor, type VendorAnswer, type VendorRequest } from './vendors/startVendor'

const html = { 'content-type': 'text/html; charset=utf-8' }

/** Starts a site that recognises its visitors by a cookie without an end date. */
async function startSite(pages: Record<string, string> = {}) {
	const site = await startVendor(({ path, headers }: VendorRequest): VendorAnswer => {
		// HttpOnly keeps this cookie from scripts, so document.cookie later shows only seen=yes
		// while /who receives both cookies.
		if (path === '/enter')
			return { headers: { ...html, 'set-cookie': 'who=mei; Path=/; HttpOnly' }, body: Buffer.from('in') }
		if (path === '/never') return { afterMs: 60_000 }
		if (path === '/there') return { status: 302, headers: { location: '/who', 'set-cookie': 'seen=yes; Path=/' } }
		// Without a cookie the value is undefined and JSON leaves the field out. That is why a
		// cleared profile answers with the agent alone.
		if (path === '/who') return { body: { cookie: headers.cookie, agent: headers['user-agent'] } }
		return { headers: html, body: Buffer.from(pages[path] ?? '<title>Page</title>') }
	})
	onTestFinished(site.close)
	return site
}

function newProfiles() {
	const dir = newUserData()
	// Port 0 lets the browser pick a free port, which it writes into the file DevToolsActivePort
	// in its data folder.
	const profiles = new Profiles(dir, { isHeadless: true, args: ['--remote-debugging-port=0'] })
	onTestFinished(() => profiles.end())
	const isRunning = () => processesOf(dir).length > 0
	return { dir, profiles, isRunning }
}

/** Connects to the profile's browser, in which the user signs in. */
async function person(dir: string) {
	const file = execFileSync('find', [dir, '-name', 'DevToolsActivePort'], { encoding: 'utf8' }).trim()
	// The file's first line is the port and the next is a path, so from "40123" followed by
	// "/devtools/browser/..." this takes 40123. If no file was found, reading it throws.
	const port = readFileSync(file, 'utf8').match(/^\d+/)![0]
	return await connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null })
}

test('who signs in stays signed in: for hidden pages, for downloads, and after the app', async () => {
	const site = await startSite()
	const { dir, profiles, isRunning } = newProfiles()
	const profile = profiles.of('persist:prov:a#2')
	const working = await profile.hidden()
	let hasEnded = false
	// Not awaited, since it resolves only when the sign-in window is closed. The flag lets the
	// test check that it is still open.
	const signingIn = profile.signIn(`${site.url}/enter`, { width: 800, height: 600 }).then(() => (hasEnded = true))
	// The window for signing in opens when the running work has ended. Later work waits until the window is closed.
	const later = profile.hidden()
	await working.load(`${site.url}/`, 10_000)
	expect(await working.run('document.title', 10_000)).toBe('Page')
	// signIn was called before this page loaded, yet the site hasn't seen /enter, so the sign-in
	// does wait for the running work.
	expect(site.requests.map(({ path }) => path)).not.toContain('/enter')
	await working.close()
	await vi.waitFor(() => expect(site.requests.map(({ path }) => path)).toContain('/enter'), 30_000)
	const browser = await person(dir)
	expect(hasEnded).toBe(false)
	// Stands for the user closing the window. It lets both the sign-in and the hidden page that
	// queued behind it go on.
	await browser.close()
	await signingIn

	const page = await later
	// The browser doesn't open the user's earlier pages again.
	const { targetInfos } = await page.call<{ targetInfos: { type: string }[] }>('Target.getTargets')
	expect(targetInfos.filter(({ type }) => type === 'page')).toHaveLength(1)
	await page.load(`${site.url}/who`, 10_000)
	const seen = await page.run<{ cookie: string; agent: string }>('JSON.parse(document.body.textContent)', 10_000)
	expect(seen).toEqual({ cookie: 'who=mei', agent: expect.stringMatching(/ Chrome\/\d/) })
	// The redirect sets a second cookie on the way to /who. The answer shows that fetch sends the
	// profile's cookies, keeps new ones and names the same browser as a page does.
	expect(await (await profile.fetch(`${site.url}/there`)).json()).toEqual({ ...seen, cookie: 'who=mei; seen=yes' })
	expect(await page.run('document.cookie', 10_000)).toBe('seen=yes')
	await profiles.end()
	expect(isRunning()).toBe(false)
	// A second Profiles on the same folder acts as the restarted app. Browsers usually drop
	// cookies without an end date when they close, so this one must have been kept on purpose.
	const again = new Profiles(dir, { isHeadless: true, args: [] }).of('persist:prov:a#2')
	expect(await (await again.fetch(`${site.url}/who`)).json()).toEqual({ ...seen, cookie: 'who=mei; seen=yes' })
	await again.clear()
	expect(await (await again.fetch(`${site.url}/who`)).json()).toEqual({ agent: seen.agent })
	await again.clear()
}, 90_000)

/**
 * A page that gets in the way: its field already holds text, a plain Enter counts as sending, and
 * beforeunload asks before anyone leaves.
 */
const FORM = `<title>Form</title>
<textarea>The last prompt</textarea><input type="file" multiple>
<script>
	addEventListener('beforeunload', (event) => event.preventDefault())
	addEventListener('keydown', (event) => {
		if (event.key === 'Enter' && !event.shiftKey) document.title = 'Sent too soon'
	})
</script>`

test('a hidden page takes texts and files as from a person, and nothing holds it up', async () => {
	const site = await startSite({ '/form': FORM })
	const { dir, profiles } = newProfiles()
	const page = await profiles.of('persist:prov:b').hidden()
	const run = <Result>(script: string) => page.run<Result>(script, 10_000)
	await page.load(`${site.url}/form`, 10_000)

	await run(`document.querySelector('textarea').focus()`)
	// Quotes, a backslash, line breaks, Chinese and markup must all arrive unchanged. The value is
	// compared in full, so the old prompt has to be replaced and not just added to.
	const text = '"A" \\ cat\n\n在屋顶上 <b>&amp;</b>'
	await page.type(text)
	expect(await run(`document.querySelector('textarea').value`)).toBe(text)
	const file = join(dir, '参考.txt')
	writeFileSync(file, 'x'.repeat(10))
	await page.setFiles(`document.querySelector('input')`, [file])
	expect(await run(`[...document.querySelector('input').files].map(({ name, size }) => [name, size])`)).toEqual([
		['参考.txt', 10],
	])
	// The page has no such element, so the script yields null and the call must say so.
	await expect(page.setFiles(`document.querySelector('b')`, [file])).rejects.toThrow('no such file input')

	// Dialogs of the page are closed at once, and so are the windows that it opens.
	expect(await run(`alert('Hello'); confirm('Sure?')`)).toBe(false)
	await run(`open('/popup'); navigator.userActivation.isActive`)
	await vi.waitFor(async () => {
		const { targetInfos } = await page.call<{ targetInfos: { type: string }[] }>('Target.getTargets')
		expect(targetInfos.filter(({ type }) => type === 'page')).toHaveLength(1)
	}, 10_000)

	// Two scripts can run at the same time. A script that never ends fails after its time limit, or when the page closes.
	const waiting = page.run('new Promise((resolve) => (globalThis.answer = resolve))', 10_000)
	// The first script ends only through this one. If scripts ran one after the other, both would
	// hang.
	await run('answer(5)')
	expect(await waiting).toBe(5)
	await expect(page.run('new Promise(() => {})', 50)).rejects.toThrow('did not answer')
	await expect(run('throw new TypeError("odd")')).rejects.toThrow('TypeError: odd')
	// The expectation is attached before the page moves on, so the rejection is handled the moment
	// it comes.
	const left = expect(run('new Promise(() => {})')).rejects.toThrow(/went elsewhere|navigated/)
	await page.load(`${site.url}/other`, 10_000)
	await left
	expect([page.url, await run('document.title')]).toEqual([`${site.url}/other`, 'Page'])
	// Only the start of the message is compared, as the rest is the browser's own name for the
	// reason.
	await expect(page.load('http://127.0.0.1:9/', 10_000)).rejects.toThrow('page load failed: net::ERR_')

	const crashed = expect(run('new Promise(() => {})')).rejects.toThrow('crashed')
	// A crashing page may never answer this call properly, so its failure is ignored. What counts
	// is that the script already waiting is told of the crash.
	page.call('Page.crash').catch(() => {})
	await crashed
	await page.close()
	const next = await profiles.of('persist:prov:b').hidden()
	await next.load(`${site.url}/form`, 10_000)
	expect(await next.run('document.title', 10_000)).toBe('Form')
	// The site would answer after 60 seconds, so only the limit of 500 ms can end this load.
	await expect(next.load(`${site.url}/never`, 500)).rejects.toThrow('nothing came')
}, 90_000)

test('windows of one profile stand side by side, and one that a killed app has left is closed with what it knows', async () => {
	const site = await startSite()
	const { dir, profiles } = newProfiles()
	const size = { width: 700, height: 500 }
	const profile = profiles.of('persist:pub:c')
	// Both are asked for at once, so neither may wait until the other is closed, unlike work that
	// comes after a sign-in.
	const windows = await Promise.all([profile.open(size), profile.open(size)])
	await Promise.all(windows.map((window) => window.load(`${site.url}/who`, 10_000)))
	await windows[0]!.close()
	await expect(windows[0]!.run('innerWidth', 10_000)).rejects.toThrow('closed')
	expect(await windows[1]!.run('innerWidth', 10_000)).toBe(size.width)
	await windows[1]!.close()

	// Nobody closes this window, so the promise stays open just as when an app dies during a
	// sign-in.
	const left = profile.signIn(`${site.url}/enter`, size)
	await vi.waitFor(() => expect(site.requests.map(({ path }) => path)).toContain('/enter'), 20_000)
	const later = new Profiles(dir, { isHeadless: true, args: [] })
	// The cookie was set in the window left open, so it must be saved when that window is closed,
	// before the new browser asks /who.
	expect(await (await later.of('persist:pub:c').fetch(`${site.url}/who`)).json()).toMatchObject({ cookie: 'who=mei' })
	// Resolves only because the second Profiles has closed the window of the first.
	await left
	await later.end()
}, 90_000)

test('behind a proxy that wants a login, hidden pages come through it', async () => {
	const site = await startSite()
	const proxy = await startProxy({ login: 'mei:p@ss', sites: { 'site.example': site.url } })
	onTestFinished(proxy.close)
	// The @ of the password is written as %40, since a bare one would be read as the end of the
	// login.
	const address = `http://mei:p%40ss@${proxy.host}`
	const profiles = new Profiles(newUserData(), { isHeadless: true, args: [], proxy: { http: address, https: address } })
	onTestFinished(() => profiles.end())
	const page = await profiles.of('persist:prov:d').hidden()
	await page.load('http://site.example/', 10_000)
	expect(await page.run('document.title', 10_000)).toBe('Page')
	// The site's name is known only to the proxy, so the page can't have come another way. The set
	// ignores repeated requests but would show any other host that the browser contacted.
	expect(new Set(proxy.hosts)).toEqual(new Set(['site.example']))
})
