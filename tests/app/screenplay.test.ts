/*
 * Prints a generated screenplay to a PDF, has the app read it through a chat service run by the
 * test, and compares the scenes found with the generated ones. `scenes` is both the source of the
 * print and the expected result, so what `written` adds around it, such as numbers and episode
 * titles, must not turn up in headings or beats. A second reading with a wrong key then has to
 * fail early and leave the stored script alone.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launch } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { findChromium } from '../../main/shell/chromium'
import type { ScriptRecord } from '../../packages/shared'
import { call } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, startApp } from './startApp'
import { chatCompletions } from './vendors/chatCompletions'
import { readScene } from './vendors/sceneReader'
import { startVendor } from './vendors/startVendor'

const LINES_A_PAGE = 50
const SCENES = 149

/** The scenes of a screenplay of 120 pages in two languages. The tenth scene is eight pages long. */
const scenes = Array.from({ length: SCENES }, (_, index) => {
	// Even indexes are English and odd ones Chinese, so the language changes at each scene border.
	const isChinese = index % 2 === 1
	const heading = isChinese ? `内景 门口${index} - 夜` : `INT. HOUSE ${index} - DAY`
	const lineOf = (line: number) =>
		isChinese
			? `第${line}个人走进门，看了一眼窗外的长街，${index}。`
			: `Person ${line} comes in and looks at the street, ${index}.`
	// Index 10, printed as number 11, gets 8 × 50 = 400 lines, the others 41. It therefore runs
	// over several pages.
	const lines = Array.from({ length: index === 10 ? 8 * LINES_A_PAGE : 41 }, (_, line) => lineOf(line))
	return { heading, lines, number: index + 1 }
})

/**
 * A heading is printed with its number on both sides, as in `1 INT. HOUSE 0 - DAY 1`. Episode
 * titles stand on a line of their own before numbers 1 and 75.
 */
const written = scenes.map(({ heading, lines, number }) => [
	...(number === 1 ? ['第一集'] : number === 75 ? ['第二集'] : []),
	`${number} ${heading} ${number}`,
	...lines,
])

async function printPdf(path: string): Promise<void> {
	const browser = await launch({ executablePath: findChromium(), args: ['--no-sandbox'] })
	onTestFinished(() => browser.close())
	const page = await browser.newPage()
	const style = 'font: 12px/18px "Noto Sans CJK SC"; margin: 0'
	await page.setContent(
		`<body style='${style}'>${written
			.flat()
			.map((line) => `<div>${line}</div>`)
			.join('')}`,
	)
	// The header repeats on the printed pages, also in the middle of scenes. The exact comparison
	// of the beats fails if it is taken for a line of the story.
	const header = '<p style="font-size: 9px; margin: 0 2cm">THE LIGHTHOUSE <span class="pageNumber"></span>.</p>'
	// The empty footer keeps the browser from printing its default one.
	const margins = { displayHeaderFooter: true, headerTemplate: header, footerTemplate: '<p></p>' }
	writeFileSync(path, await page.pdf({ format: 'A4', margin: { top: '2cm', bottom: '2cm' }, ...margins }))
}

test('a screenplay of 120 pages is read whole, and a wrong key leaves it as it is', { timeout: 180_000 }, async () => {
	const apiKey = 'key-1'
	const readSoon = chatCompletions({ apiKey, reply: readScene })
	// The delay makes requests overlap. Without it, `mostAtOnce` could stay low although more were
	// allowed.
	const vendor = await startVendor((request) => ({ ...readSoon(request), afterMs: 10 }))
	onTestFinished(vendor.close)
	const userData = newUserData()
	settleUser(userData)
	const filePath = join(userData, 'film.pdf')
	const [app] = await Promise.all([startApp({ userData, env: SETTLED_ENV }), printPdf(filePath)])
	const page = await app.page()

	const provider = { id: 'p', type: 'custom', apiHost: `${vendor.url}/v1`, models: [{ modelId: 'm', name: 'm' }] }
	await call(page, 'providers.upsert', { ...provider, apiKey })
	const { assetUrl } = await call<{ assetUrl: string }>(page, 'assets.ingestPath', {
		filePath,
		mimeType: 'application/pdf',
	})
	const parse = (source: object) =>
		call<{ scriptId: string }>(page, 'scripts.parse', { ...source, providerId: 'p', model: 'm' })
	const { scriptId } = await parse({ assetUrl })
	const script = await call<ScriptRecord>(page, 'scripts.latestForProject', { projectId: 'default' })
	expect(script.id).toBe(scriptId)
	const { scenes: found, episodes } = script.result
	expect(found.map(({ heading }) => heading)).toEqual(scenes.map(({ heading }) => heading))
	expect(found.map(({ beats }) => beats.map(({ text }) => text))).toEqual(scenes.map(({ lines }) => lines))
	expect(found.every(({ shots }) => shots.length > 0)).toBe(true)
	// Index 73 is number 74, the last scene of the first episode; index 74 is number 75, right
	// after the second title.
	expect([episodes?.map(({ title }) => title), found[73]!.epIndex, found[74]!.epIndex]).toEqual([
		['第一集', '第二集'],
		0,
		1,
	])
	expect(vendor.mostAtOnce()).toBe(3)

	// The same id replaces the stored provider, so just the key changes.
	await call(page, 'providers.upsert', { ...provider, apiKey: 'wrong' })
	const asked = vendor.requests.length
	await expect(parse({ rawText: script.rawText })).rejects.toThrow('Incorrect API key provided.')
	// Three requests run at once, and no further part is sent after they are refused.
	expect(vendor.requests.length).toBe(asked + 3)
	expect(await call(page, 'scripts.latestForProject', { projectId: 'default' })).toMatchObject({ id: scriptId })
})
