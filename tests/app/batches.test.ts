import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor, type VendorAnswer } from './vendors/startVendor'

const shots = [1, 2, 3, 4, 5, 6].map((number) => ({ desc: `Wave ${number}` }))

/** A studio whose pictures can be kept back, and a storyboard that has it make them. */
async function openStoryboard() {
	const [draw, film] = [seedream({ apiKey: 'key' }), seedance({ apiKey: 'key' })]
	let drawn = 0
	let troubleWith = (_number: number): VendorAnswer | undefined => undefined
	const studio = await startVendor((request) => {
		const answer = draw(request)
		return answer && request.method === 'POST' ? { ...answer, ...troubleWith(++drawn) } : (answer ?? film(request))
	})
	onTestFinished(studio.close)
	const userData = newUserData()
	settleStoryboard(userData, shots)
	const opened = await openCanvas(userData)
	const provider = { id: 'studio', type: 'doubao', apiKey: 'key', apiHost: `${studio.url}/api/v3` }
	await call(opened.page, 'providers.upsert', provider)
	const ordered = (what: 'images' | 'contents') =>
		studio.requests.flatMap(({ method, path, body }) => (method === 'POST' && path.includes(what) ? [body] : []))
	return {
		...opened,
		userData,
		pictures: () => ordered('images').map(({ prompt }) => prompt.split(',')[0]),
		/** With what they begin. */
		films: () =>
			ordered('contents').map(({ content }) => `${content[0].text.split(',')[0]} ${content[1]?.role ?? 'words'}`),
		setTrouble: (trouble: typeof troubleWith) => {
			troubleWith = trouble
		},
	}
}

const offered = (page: Page) => page.$eval('[role="dialog"] b', (count) => count.textContent)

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

async function landedIn(page: Page): Promise<string[]> {
	const frames = await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
	return Object.keys(frames).toSorted()
}
const complaints = (page: Page) =>
	page.$$eval('article', (cards) => cards.filter((card) => card.textContent?.includes('首帧未能生成')).length)

const places = (...numbers: number[]) =>
	numbers.flatMap((number) => [-1, 0].map((slot) => `EP01-S01-00${number}:${slot}`))

test('where the account runs dry no film is bought from words, and the next batch offers the rest; what is taken back is offered too', {
	timeout: 120_000,
}, async () => {
	const { page, pictures, films, setTrouble } = await openStoryboard()
	const overdue = refuse(403, 'AccountOverdueError', 'The account has an overdue balance.')
	setTrouble((number) => (number <= 3 ? overdue : undefined))
	await order(page)
	await vi.waitFor(async () => expect(await landedIn(page)).toEqual(places(4, 5, 6)), 40_000)
	await vi.waitFor(async () => expect(await complaints(page)).toBe(3), 20_000)
	expect([pictures().length, films().toSorted()]).toEqual([6, framed(4, 5, 6)])

	// Topped up; but somebody has thought better of it.
	setTrouble(() => ({ afterMs: 3000 }))
	await press(page, '批量生成')
	expect(await offered(page)).toBe('3')
	await press(page, '确认生成')
	await vi.waitFor(() => expect(pictures()).toHaveLength(9), 20_000)
	await press(page, '取消')
	await sees(page, '不会再下单')
	await vi.waitFor(async () => expect(await landedIn(page)).toContain('EP01-S01-003:0'), 20_000)
	expect([await complaints(page), films().length]).toEqual([0, 3])

	setTrouble(() => undefined)
	await order(page)
	await vi.waitFor(async () => expect(await landedIn(page)).toEqual(places(1, 2, 3, 4, 5, 6)), 40_000)
	expect([pictures().length, films().toSorted()]).toEqual([9, framed(1, 2, 3, 4, 5, 6)])
})

test.each([
	['closed', 0, [1, 2, 3, 4, 5, 6]],
	['killed', 3, [4, 5, 6]],
])(
	'a batch goes on after the app was %s, also while another canvas is open',
	{ timeout: 120_000 },
	async (way, lost, made) => {
		const { app, page, userData, pictures, films, setTrouble } = await openStoryboard()
		setTrouble(() => ({ afterMs: 3000 }))
		await order(page)
		await vi.waitFor(() => expect(pictures()).toHaveLength(3), 20_000)
		const { activeProjectId: projectId } = await call<{ activeProjectId: string }>(page, 'canvas.manifest.get')
		await call(page, 'canvas.canvas.create', { projectId, name: 'Next' })
		if (way === 'killed') app.process.kill('SIGKILL')
		// It ends once what is being drawn is there.
		else await page.close()
		await app.exit

		setTrouble(() => undefined)
		const { page: later } = await openCanvas(userData)
		await vi.waitFor(() => expect(films()).toHaveLength(made.length), 40_000)
		expect([pictures().length, films().toSorted()]).toEqual([6, framed(...made)])
		await call(later, 'canvas.focusNode', { nodeId: 'script' })
		await vi.waitFor(async () => expect(await landedIn(later)).toEqual(places(...made)), 40_000)
		await vi.waitFor(async () => expect(await complaints(later)).toBe(lost), 20_000)
	},
)
