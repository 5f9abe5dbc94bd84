/*
 * Serves the kit page from a Vite dev server, opens it in a browser and measures whether its texts
 * stand out from their backgrounds. One server and one browser are shared by way of two module
 * variables. For each pair of accent and mode, pickLook stores the look inside the page and waits
 * until it has settled. Then findFaintTexts runs there and must return an empty list.
 */
import { fileURLToPath } from 'node:url'
import puppeteer, { type Browser } from 'puppeteer-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import { findFaintTexts } from './faintTexts'

let server: ViteDevServer
let browser: Browser

beforeAll(async () => {
	const configFile = fileURLToPath(new URL('../../vite.config.ts', import.meta.url))
	server = await createServer({ configFile, logLevel: 'error', server: { host: '127.0.0.1', port: 0, hmr: false } })
	await server.listen()
	// Chromium refuses to run as root with its sandbox on. Where getuid doesn't exist, as on
	// Windows, the list stays empty.
	const args = process.getuid?.() === 0 ? ['--no-sandbox'] : []
	browser = await puppeteer.launch({ executablePath: findChromium(), args })
})
afterAll(async () => {
	// The variables are still unset if the setup failed early, hence the question marks.
	await browser?.close()
	await server?.close()
})

test('every text of the kit can be read in both looks with each accent', async () => {
	const page = await browser.newPage()
	// Without this setting the spinners would never stop.
	await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }])
	await page.goto(`${server.resolvedUrls!.local[0]}kit.html`)
	await (await page.waitForSelector('::-p-aria([name="Menu"][role="button"])'))!.click()
	await page.waitForSelector('[role=menu]')
	await page.waitForSelector('.code-word')

	for (const accent of ['violet', 'emerald', 'amber', 'cyan']) {
		for (const mode of ['light', 'dark']) {
			await page.evaluate(pickLook, mode, accent)
			expect(await page.evaluate(findFaintTexts), `${accent} in the ${mode} look`).toEqual([])
		}
	}
})

/** Stores a look like another window would. The page reads it when it gets the focus. */
async function pickLook(mode: string, accent: string): Promise<void> {
	localStorage.setItem('vellora:theme-accent', accent)
	const prefs = { mode, lightTheme: 'builtin-light', darkTheme: 'builtin-dark' }
	localStorage.setItem('vellora:theme-prefs', JSON.stringify(prefs))
	window.dispatchEvent(new Event('focus'))
	// One frame passes before the first check, so that transitions started by the new look can be
	// counted.
	do await new Promise(requestAnimationFrame)
	while (document.getAnimations().length > 0)
}
