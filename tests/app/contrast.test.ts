import { fileURLToPath } from 'node:url'
import puppeteer, { type Browser } from 'puppeteer-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findFaintTexts } from './faintTexts'

let server: ViteDevServer
let browser: Browser

beforeAll(async () => {
	const configFile = fileURLToPath(new URL('../../vite.config.ts', import.meta.url))
	server = await createServer({ configFile, logLevel: 'error', server: { host: '127.0.0.1', port: 0, hmr: false } })
	await server.listen()
	browser = await puppeteer.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
})
afterAll(async () => {
	await browser?.close()
	await server?.close()
})

test.each(['light', 'dark'])('every text of the kit can be read in the %s look with each accent', async (mode) => {
	const page = await browser.newPage()
	await page.goto(`${server.resolvedUrls!.local[0]}kit.html`)
	for (const accent of ['violet', 'emerald', 'amber', 'cyan']) {
		await page.evaluate(
			(mode, accent) => {
				const prefs = { mode, lightTheme: 'builtin-light', darkTheme: 'builtin-dark' }
				localStorage.setItem('vellora:theme-prefs', JSON.stringify(prefs))
				localStorage.setItem('vellora:theme-accent', accent)
			},
			mode,
			accent,
		)
		await page.reload()
		const menuButton = await page.waitForSelector('::-p-aria([name="Menu"][role="button"])')
		await menuButton!.click()
		await page.waitForSelector('[role=menu]')
		expect(await page.evaluate(findFaintTexts), accent).toEqual([])
	}
	await page.close()
})
