/*
 * Films a storyboard of twelve shots several times through the batch dialog and counts which
 * pictures and films the vendor has to make. A change of the aspect ratio must bring new first
 * frames, while a return to an earlier ratio must use what is there. One server takes both picture
 * and film orders; a second one is added late, and must stay without requests. The steps build on
 * each other, since every later count includes the orders of the earlier steps.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { call, press, sees } from './pageSteps'
import { settleStoryboard } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { minimaxImages } from './vendors/minimaxImages'
import { seedance } from './vendors/seedance'
import { seedream } from './vendors/seedream'
import { startVendor } from './vendors/startVendor'

const SHOTS = 12

const shots = Array.from({ length: SHOTS }, (_, index) => ({ desc: `Wave ${index + 1}` }))
/**
 * Repeats one value for each shot, to compare with lists that have one entry per shot.
 */
const ofAll = <Value>(value: Value) => shots.map(() => value)
/**
 * The keys under which the project keeps the films of a shot: EP01-S01-001:-1 for the first,
 * EP01-S01-012:-1 for the last.
 */
const filmKeys = shots.map((_, index) => `EP01-S01-${String(index + 1).padStart(3, '0')}:-1`)

/** Orders films of all shots with this aspect ratio, after checking the price. */
async function filmAll(page: Page, ratio: string, price: string): Promise<void> {
	await press(page, '批量生成')
	await press(page, '跳过已有视频的镜头', 'checkbox')
	// The shots without a film are already chosen.
	const others = await page.$('::-p-aria([name="全选"][role="button"])')
	// The button may be missing, and then the choice stays as it is.
	await others?.click()
	await press(page, '长宽比', 'combobox')
	await press(page, ratio, 'option')
	await sees(page, price)
	await press(page, '确认生成')
	// The next round opens the same dialog again, so this one has to be gone first.
	await page.waitForSelector('[role="dialog"]', { hidden: true })
}

test('another shape for the whole film makes its first frames anew, once', { timeout: 120_000 }, async () => {
	const [draw, film] = [seedream({ apiKey: 'key' }), seedance({ apiKey: 'key' })]
	// A request that the picture part doesn't answer goes on to the film part, so one address
	// serves both.
	const studio = await startVendor((request) => draw(request) ?? film(request))
	const painter = await startVendor(minimaxImages({ apiKey: 'key' }))
	onTestFinished(studio.close)
	onTestFinished(painter.close)
	const userData = newUserData()
	settleStoryboard(userData, shots)
	const { page } = await openCanvas(userData)
	await call(page, 'providers.upsert', { id: 'studio', type: 'doubao', apiKey: 'key', apiHost: `${studio.url}/api/v3` })
	const route = (task: string, modelId: string, providerId = 'studio') =>
		call(page, 'routes.set', { task, providerId, modelId })
	await route('text-to-image', 'doubao-seedream-5-5-261028')
	await route('image-to-video', 'doubao-seedance-2-0-260128')

	// Bodies of the orders whose path contains the word. Requests that aren't POST are left out,
	// so asking for progress doesn't count as an order.
	const ordered = (what: 'images' | 'contents') =>
		studio.requests.flatMap(({ method, path, body }) => (method === 'POST' && path.includes(what) ? [body] : []))
	const frames = () => ordered('images').map(({ size }) => size)
	const films = () => ordered('contents').map(({ ratio }) => ratio)
	// Holds when each shot has exactly this many films. A shot without any gives undefined and
	// fails, which makes the caller wait on.
	const isFilmed = async (times: number) => {
		const kept = await call<Record<string, string[]>>(page, 'project.getStoryboardVariants', { projectId: 'default' })
		expect(filmKeys.map((key) => kept[key]?.length)).toEqual(ofAll(times))
	}
	const filmed = (times: number) => vi.waitFor(() => isFilmed(times), { timeout: 30_000, interval: 200 })

	await filmAll(page, '9:16', '≈ $7.44')
	await filmed(1)
	await filmAll(page, '16:9', '≈ $7.44')
	await filmed(2)
	// Twelve upright frames, then twelve wide ones. One frame too many in either round would shift
	// or lengthen the list.
	expect(frames()).toEqual([...ofAll('720x1280'), ...ofAll('1280x720')])
	expect(films()).toEqual([...ofAll('9:16'), ...ofAll('16:9')])

	// The first films have this aspect ratio, so they are used again.
	await filmAll(page, '9:16', '≈ $0.00')
	const shown = await call<Record<string, string>>(page, 'project.getStoryboardFrames', { projectId: 'default' })
	const kept = await call<Record<string, string[]>>(page, 'project.getStoryboardVariants', { projectId: 'default' })
	// Every shot shows the first film in its list again, which is the 9:16 one from the first
	// round.
	expect(filmKeys.map((key) => shown[key])).toEqual(filmKeys.map((key) => kept[key]![0]))
	expect(films()).toHaveLength(2 * SHOTS)
	await call(page, 'providers.upsert', { id: 'painter', type: 'minimax', apiKey: 'key', apiHost: `${painter.url}/v1` })
	// From here on pictures would come from the other provider, so a needless first frame would
	// show up in its requests.
	await route('text-to-image', 'image-01', 'painter')
	// The price is $0.24 below the first one, or $0.02 for each of the twelve shots, because the
	// first frames exist already.
	await filmAll(page, '9:16', '≈ $7.20')
	await vi.waitFor(() => expect(films().slice(2 * SHOTS)).toEqual(ofAll('9:16')), 10_000)
	// Still 24 pictures, and none from the new provider: a change of the picture model alone
	// doesn't make the frames anew.
	expect([frames().length, painter.requests]).toEqual([2 * SHOTS, []])
})
