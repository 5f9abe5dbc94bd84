/*
 * Runs batches of six shots through trouble: refusals, a cancelled batch, a closed or killed app,
 * copied data folders, and edits made while shots wait. One local vendor answers for pictures and
 * films and keeps all requests, so the tests compare what was ordered there with what landed in
 * the storyboard. `setTrouble` steers the picture answers and has to be called before the orders
 * it should affect. The vendor outlives the app, so its counts run on when a test opens the app
 * again.
 */
import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdirSync, readdirSync, renameSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { Readable } from 'node:stream'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { JobRecord } from '../../packages/shared'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorAnswer } from './vendors/startVendor'

const shots = [1, 2, 3, 4, 5, 6].map((number) => ({ desc: `Wave ${number}` }))

/** Opens a storyboard whose pictures and films come from a stand-in. `setTrouble` changes its answers. */
async function openStoryboard() {
	const [draw, film] = [seedream({ apiKey: 'key' }), seedance({ apiKey: 'key' })]
	let drawn = 0
	// Gets the number of the picture order, counted from 1, and the regular answer. What it
	// returns is laid over that answer, and undefined leaves it as it is.
	let troubleWith = (_number: number, _answer: VendorAnswer): VendorAnswer | undefined => undefined
	const studio = await startVendor((request) => {
		const answer = draw(request)
		// `draw` gives nothing for requests that aren't about pictures, and those go on to `film`.
		// Only answered picture orders raise `drawn`.
		return answer && request.method === 'POST'
			? { ...answer, ...troubleWith(++drawn, answer) }
			: (answer ?? film(request))
	})
	onTestFinished(studio.close)
	const userData = newUserData()
	settleStoryboard(userData, shots)
	const opened = await openCanvas(userData)
	const provider = { id: 'studio', type: 'doubao', apiKey: 'key', apiHost: `${studio.url}/api/v3` }
	await call(opened.page, 'providers.upsert', provider)
	// Reads the requests and not the answers, so refused orders count too.
	const ordered = (what: 'images' | 'contents') =>
		studio.requests.flatMap(({ method, path, body }) => (method === 'POST' && path.includes(what) ? [body] : []))
	return {
		...opened,
		userData,
		// The description is the part of the prompt before the first comma, such as "Wave 1".
		pictures: () => ordered('images').map(({ prompt }) => prompt.split(',')[0]),
		/** The prompts of the ordered films, each with the role of its first picture. */
		films: () =>
			ordered('contents').map(({ content }) => `${content[0].text.split(',')[0]} ${content[1]?.role ?? 'words'}`),
		setTrouble: (trouble: typeof troubleWith) => {
			troubleWith = trouble
		},
	}
}

/**
 * Doesn't wait for the dialog, so it has to be open already.
 */
const offered = (page: Page) => page.$eval('[role="dialog"] b', (count) => count.textContent)

/**
 * Returns when the dialog is gone. The jobs of the batch are still running then.
 */
async function order(page: Page): Promise<void> {
	await press(page, '批量生成')
	await press(page, '确认生成')
	await page.waitForSelector('[role="dialog"]', { hidden: true })
}

const names = (...numbers: number[]) => numbers.map((number) => `Wave ${number}`)
const framed = (...numbers: number[]) => names(...numbers).map((name) => `${name} first_frame`)

const refuse = (status: number, code: string, message: string): VendorAnswer => ({
	status,
	body: { error: { code, message } },
})

/**
 * Sorted, because the tests compare the list as a whole, while frames land in no fixed order.
 */
async function landedIn(page: Page): Promise<string[]> {
	const frames = await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
	return Object.keys(frames).toSorted()
}
const complaints = (page: Page) =>
	page.$$eval('article', (cards) => cards.filter((card) => card.textContent?.includes('首帧未能生成')).length)

/**
 * The keys of both slots of a shot: 4 gives `EP01-S01-004:-1` and `EP01-S01-004:0`. This is also
 * the sorted order of `landedIn`, since "-" sorts before "0". The two fixed zeros suit numbers of
 * one digit.
 */
const places = (...numbers: number[]) =>
	numbers.flatMap((number) => [-1, 0].map((slot) => `EP01-S01-00${number}:${slot}`))

test('where the account runs dry, or a web filter steps in, no film is bought from words, and the next batch offers the rest; what is taken back is offered too', {
	timeout: 120_000,
}, async () => {
	const { page, pictures, films, setTrouble } = await openStoryboard()
	const overdue = refuse(403, 'AccountOverdueError', 'The account has an overdue balance.')
	// A page of HTML where JSON is expected. Its words sound like a refused prompt, but the shot
	// has to be offered again all the same.
	const filtered = { status: 403, body: Buffer.from('<html><p>Blocked: content policy (违规)') }
	// Orders 1 to 3 find an entry at index 0 to 2. From the fourth on the index is past the end,
	// which gives undefined and so the regular answer.
	setTrouble((number) => [overdue, overdue, filtered][number - 1])
	await order(page)
	await vi.waitFor(async () => expect(await landedIn(page)).toEqual(places(4, 5, 6)), 40_000)
	await vi.waitFor(async () => expect(await complaints(page)).toBe(3), 20_000)
	// Six pictures were ordered, but films only for the three shots that got one.
	expect([pictures().length, films().toSorted()]).toEqual([6, framed(4, 5, 6)])

	// The account has money again, but the user cancels the batch.
	setTrouble(() => ({ afterMs: 3000 }))
	await press(page, '批量生成')
	expect(await offered(page)).toBe('3')
	await press(page, '确认生成')
	// Six earlier orders and three new ones. The delay of three seconds keeps the new ones running
	// while the batch is cancelled.
	await vi.waitFor(() => expect(pictures()).toHaveLength(9), 20_000)
	await press(page, '取消')
	await sees(page, '不会再下单')
	await vi.waitFor(async () => expect(await landedIn(page)).toContain('EP01-S01-003:0'), 20_000)
	// The pictures that were under way still land and clear the complaints, but no film follows
	// them: the count stays at 3.
	expect([await complaints(page), films().length]).toEqual([0, 3])

	setTrouble(() => undefined)
	await order(page)
	await vi.waitFor(async () => expect(await landedIn(page)).toEqual(places(1, 2, 3, 4, 5, 6)), 40_000)
	// The pictures from the cancelled batch are used, so their count stays at 9 and just the three
	// films are added.
	expect([pictures().length, films().toSorted()]).toEqual([9, framed(1, 2, 3, 4, 5, 6)])
})

// The columns are how the app ends, how many shots complain afterwards, and which shots get a
// film. A kill loses the three pictures that are on their way, so shots 4 to 6 remain.
test.each([
	['closed', 0, [1, 2, 3, 4, 5, 6]],
	['killed', 3, [4, 5, 6]],
])(
	'a batch goes on after the app was %s, also while another canvas is open',
	{ timeout: 120_000 },
	async (way, lost, made) => {
		const { app, page, userData, pictures, films, setTrouble } = await openStoryboard()
		// On a busy computer the kill may come late. The three pictures must not have arrived by then.
		setTrouble(() => ({ afterMs: way === 'killed' ? 30_000 : 3000 }))
		await order(page)
		await vi.waitFor(() => expect(pictures()).toHaveLength(3), 20_000)
		const { activeProjectId: projectId } = await call<{ activeProjectId: string }>(page, 'canvas.manifest.get')
		await call(page, 'canvas.canvas.create', { projectId, name: 'Next' })
		if (way === 'killed') app.process.kill('SIGKILL')
		// The app ends when the running pictures have arrived.
		else await page.close()
		// The data folder is opened again below, so the first app must have ended.
		await app.exit

		// Set before the app starts again, because the batch goes on by itself and orders the
		// remaining pictures at once.
		setTrouble(() => undefined)
		const { page: later } = await openCanvas(userData)
		await vi.waitFor(() => expect(films()).toHaveLength(made.length), 40_000)
		// Six picture orders in both cases: the three that a kill has lost aren't bought a second
		// time.
		expect([pictures().length, films().toSorted()]).toEqual([6, framed(...made)])
		// The films were made while the other canvas was open. The cards have to be on the page
		// now, because `complaints` reads them.
		await call(later, 'canvas.focusNode', { nodeId: 'script' })
		await vi.waitFor(async () => expect(await landedIn(later)).toEqual(places(...made)), 40_000)
		await vi.waitFor(async () => expect(await complaints(later)).toBe(lost), 20_000)
	},
)

test('of a data folder that is copied in mid-batch, only the original goes on; the copy orders again what people ask for', {
	timeout: 240_000,
}, async () => {
	const { app, userData, page, pictures, films, setTrouble } = await openStoryboard()
	setTrouble(() => ({ afterMs: 3000 }))
	await order(page)
	await vi.waitFor(() => expect(pictures()).toHaveLength(3), 20_000)
	const [copy, backup] = [newUserData(), newUserData()]
	// Both copies are taken while three pictures are under way, so they hold a batch that is half
	// done. `-a` keeps the file times, which `putBackChanged` compares later.
	for (const folder of [copy, backup]) execFileSync('cp', ['-a', `${userData}/.`, folder])
	setTrouble(() => undefined)
	const whyNot = async (page: Page) => {
		const { rows } = await call<{ rows: JobRecord[] }>(page, 'jobs.list', { type: 'video_gen' })
		return rows.filter(({ error }) => error?.includes('the data folder was copied')).length
	}
	const second = await openCanvas(copy)
	// The copy gives up all six films by itself, while the running original goes on and orders its
	// six.
	await vi.waitFor(async () => expect(await whyNot(second.page)).toBe(6), 20_000)
	await vi.waitFor(() => expect(films()).toHaveLength(6), 40_000)

	// The backup is put back into the original folder.
	await app.quit()
	putBackChanged(backup, userData)
	const restored = await openCanvas(userData)
	await vi.waitFor(async () => expect(await whyNot(restored.page)).toBe(6), 20_000)
	await restored.app.quit()
	// The second way to restore: `cp` writes into the files that exist, while `putBackChanged`
	// puts new files in their place. Neither removes files that were added since the backup.
	execFileSync('cp', ['-a', `${backup}/.`, userData])
	const { page: later } = await openCanvas(userData)
	await sees(later, '数据文件夹被复制或恢复过')
	expect(await whyNot(later)).toBe(6)
	await press(later, '批量生成')
	expect(await offered(later)).toBe('6')
	// Neither the copy nor the two restored folders have ordered anything: six pictures and six
	// films are all from the original.
	expect([pictures().length, films().length]).toEqual([6, 6])
	await press(later, '确认生成')
	await vi.waitFor(() => expect([pictures().length, films().length]).toEqual([12, 12]), 40_000)
})

/** As many backup programs do it: files of the same size and time stay, and the others are replaced. */
function putBackChanged(backup: string, folder: string): void {
	const stateOf = (file: string) => {
		// A file that doesn't exist gives "undefined undefined", which matches no saved file, so
		// it is copied.
		const { size, mtimeMs } = statSync(file, { throwIfNoEntry: false }) ?? {}
		return `${size} ${mtimeMs}`
	}
	for (const entry of readdirSync(backup, { recursive: true, withFileTypes: true })) {
		const saved = join(entry.parentPath, entry.name)
		const path = join(folder, relative(backup, saved))
		if (!entry.isFile() || stateOf(saved) === stateOf(path)) continue
		mkdirSync(dirname(path), { recursive: true })
		// The rename puts a new file at the path and leaves the content of the old one untouched,
		// unlike a copy straight onto it.
		copyFileSync(saved, `${path}.new`)
		renameSync(`${path}.new`, path)
	}
}

/** Uploads a picture in the drawer of a shot. */
async function bringFrame(page: Page, number: number, path: string): Promise<void> {
	const card = `article[aria-label="EP01-S01-00${number}"]`
	await page.$eval(card, (shown) => shown.scrollIntoView())
	await page.locator(`${card} [data-tooltip="单击选中，双击查看详情"]`).click()
	// Before this, the next click would still count as the second half of a double click on the tile.
	await page.waitForSelector('[style*="pointer-events: auto"] > [data-takes-escape]')
	// The wait has to begin before the click, or the chooser could open unnoticed.
	const [chooser] = await Promise.all([page.waitForFileChooser(), press(page, '上传图片')])
	await chooser.accept([path])
	await page.keyboard.press('Escape')
}

/** Replaces the description of a shot. */
async function rewrite(page: Page, number: number, words: string): Promise<void> {
	await press(page, '② 分镜', 'tab')
	await page.waitForSelector('section button[aria-expanded]')
	// Opens a section that is still folded, if there is one. `$` doesn't wait, so the line before
	// makes sure that the buttons are there.
	await (await page.$('section button[aria-expanded="false"]'))?.click()
	await page.waitForSelector('textarea[aria-label="画面"]')
	const field = (await page.$$('textarea[aria-label="画面"]'))[number - 1]!
	// Three clicks select the line, so typing replaces the old words.
	await field.click({ count: 3 })
	await page.keyboard.type(words)
	await press(page, '④ 镜头', 'tab')
}

test('while a batch waits, pictures that people bring stay, and what they write anew is not bought by its old words', {
	timeout: 120_000,
}, async () => {
	const { page, userData, pictures, films, setTrouble } = await openStoryboard()
	const own = join(userData, 'own.png')
	writeFileSync(own, PICTURE.png)
	let goOn = () => {}
	// The promise runs its function at once, so `goOn` is the real one before anything can call
	// it.
	const isRewritten = new Promise<void>((resolve) => (goOn = resolve))
	const later = async function* (body: unknown) {
		await isRewritten
		yield JSON.stringify(body)
	}
	// The first three pictures stay unfinished until `goOn` is called, which keeps shots 4 to 6
	// waiting during the edits.
	setTrouble((number, { body }) => (number <= 3 ? { body: Readable.from(later(body)) } : undefined))
	await order(page)
	await vi.waitFor(() => expect(pictures()).toHaveLength(3), 20_000)
	// Shot 2 gets its own picture while one is being made, and shot 5 before one is ordered.
	await bringFrame(page, 2, own)
	await bringFrame(page, 5, own)
	await rewrite(page, 4, 'Storm')
	await rewrite(page, 6, 'Storm')
	// Shot 6 ends with the words it had at first, so it counts as unchanged and is made. Shot 4
	// stays changed and is left out.
	await rewrite(page, 6, 'Wave 6')
	goOn()

	await vi.waitFor(
		async () => expect(await landedIn(page)).toEqual(expect.arrayContaining(places(1, 2, 3, 5, 6))),
		40_000,
	)
	expect(pictures().toSorted()).toEqual(names(1, 2, 3, 6))
	expect(films().toSorted()).toEqual(framed(1, 2, 3, 5, 6))
	const frames = await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
	const jobs = await call<{ rows: JobRecord[] }>(page, 'jobs.list', { type: 'video_gen' })
	// Each film must begin with the picture that now stands in slot 0 of its shot. For shot 2 that
	// must hold although two pictures came in.
	const begins = Object.fromEntries(jobs.rows.map(({ input }) => [`${input.shotId}:0`, input.imageAssetUrl]))
	expect(begins).toEqual(Object.fromEntries(Object.entries(frames).filter(([key]) => key.endsWith(':0'))))
	const variants = await call<Record<string, string[]>>(page, 'project.getStoryboardVariants', { projectId: 'default' })
	// Shot 2 keeps the brought picture and the made one. Shot 5 has just the brought one, since no
	// picture was ordered for it.
	expect([2, 5].map((number) => variants[`EP01-S01-00${number}:0`]!.length)).toEqual([2, 1])

	await sees(page, '镜头在等待期间有改动')
	await order(page)
	await vi.waitFor(() => expect(films()).toHaveLength(6), 20_000)
	expect([pictures().at(-1), films().at(-1)]).toEqual(['Storm', 'Storm first_frame'])
})
