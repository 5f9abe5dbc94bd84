/*
 * Orders pictures from Qwen's studio and downloads them. The order is checked before any page is
 * used; then a page task sets up the studio, notes which pictures it already shows, sends the
 * prompt and waits for addresses that weren't there before. That makes the sequence matter: what
 * is noted too late would be missed as a result, and what is noted too early could let old
 * pictures pass as new. The downloads follow once the page task is over, so they don't hold up the
 * page.
 */
import { type AdapterFactory, type ImageAdapter, joinAnswers } from '#ai'
import { Failure, reason } from '#shared'
import { downloadResult, type Result } from '../media'
import { addressesOf, MOST_LOOKS, newPictures } from '../pictures'
import { lastWords, sendOrder, untilComposer } from '../sendOrder'
import { orderFromSite } from '../siteOrder'
import { siteOf } from '../sites'
import {
	isMaking,
	pressGenerate,
	refuseWhileMaking,
	removeStudioReferences,
	type StudioPage,
	selectStudioModel,
	selectStudioParam,
	studioTools,
	studioUrl,
	uploadStudioReferences,
	withQwenReferences,
} from './studioPage'

/**
 * Model ids and the labels by which the studio shows them. An id that isn't here leaves the
 * studio's model as it is.
 */
const MODELS = new Map([
	['qwen-image-3.0', 'Qwen-Image 3.0'],
	['qwen-image-3.0-pro', 'Qwen-Image 3.0 Pro'],
	['wan-2.7-image-pro', 'Wan 2.7-Image Pro'],
	['wan-2.7-image', 'Wan 2.7-Image'],
	['qwen-image-2.0', 'Qwen-Image 2.0'],
	['z-image', 'Z-Image'],
])
/**
 * `selectStudioParam` ends a section at the next of these headings, so resolution is listed though
 * it is never set here.
 */
const SECTIONS = ['分辨率', '比例', '生成数量']
const RATIOS = ['16:9', '4:3', '1:1', '3:4', '9:16', '2:3', '3:2']
const COUNTS = [1, 2, 3, 4]

/** One to four pictures by the image tab of the site's studio. */
export const createQwenImageBackend: AdapterFactory<ImageAdapter> = (context, modelId) => ({
	waitsItsTurn: true,
	generate: async ({ prompt, n = 1, ratio, refImages = [] }, options) => {
		if (!COUNTS.includes(n)) throw new Failure(reason('qwenCount', { count: n, counts: COUNTS.join(' / ') }))
		if (ratio && !RATIOS.includes(ratio)) throw new Failure(reason('qwenRatio', { ratio, ratios: RATIOS.join(' / ') }))
		const { studio = '', mediaHosts } = siteOf('qwen-web', context.baseURL)

		const results = await withQwenReferences(refImages, (references) =>
			orderFromSite({
				context,
				options,
				site: 'Qwen',
				media: 'image',
				url: studioUrl(studio, 'image'),
				tools: studioTools,
				parked: reason('siteNoAccount', { site: 'Qwen' }),
				work: async (page, sending) => {
					await untilComposer(page, 'Qwen studio')
					// Asked before any control is touched, and again just before sending, because
					// the setup takes a while.
					await refuseWhileMaking(page)
					await removeStudioReferences(page)
					const model = MODELS.get(modelId)
					if (model) await selectStudioModel(page, [...MODELS.values()], model)
					await uploadStudioReferences(page, references)
					if (ratio) await selectStudioParam(page, SECTIONS, '比例', ratio)
					await selectStudioParam(page, SECTIONS, '生成数量', String(n))
					// Comes after the upload, so that references the page already shows count as
					// old.
					const before = await shownPictures(page)
					await refuseWhileMaking(page)
					await sendOrder(page, { name: 'Qwen studio', text: prompt, sending, press: () => pressGenerate(page) })
					const urls = await waitForPictures(page, before, n, mediaHosts.picture)
					const { accountId, url: referrer } = page
					return urls.map((url): Result => ({ accountId, site: 'Qwen', kind: 'image', url, referrer }))
				},
			}),
		)
		// Waits for all downloads, so one that fails doesn't cut the others short.
		return joinAnswers(await Promise.allSettled(results.map((result) => downloadResult(result, options))))
	},
})

/** The addresses of all pictures on the page. The pause lets the page load its history. */
async function shownPictures(page: StudioPage): Promise<Set<string>> {
	await page.run(({ showNewest }) => showNewest())
	await page.pause(2_500)
	// Once more, for whatever the page has loaded during the pause.
	await page.run(({ showNewest }) => showNewest())
	return await addressesOf(page)
}

async function waitForPictures(
	page: StudioPage,
	before: ReadonlySet<string>,
	count: number,
	usualHosts: readonly string[],
): Promise<string[]> {
	// Returns at once when `count` pictures are there, or fewer if their number holds. With 3 of 4
	// found, the fourth look in a row that finds 3 returns them, about 1.5 seconds after the
	// first.
	for (let looks = 0, settled = 0, known = 0; ; looks++) {
		await page.run(({ showNewest }) => showNewest())
		// Nothing counts while the studio is at work, which also restarts the settling.
		const found = (await isMaking(page)) ? [] : await newPictures(page, before, usualHosts)
		settled = found.length > 0 && found.length === known ? settled + 1 : 0
		known = found.length
		if (settled === 3 || found.length >= count) return found.slice(0, count)
		if (looks === MOST_LOOKS)
			throw new Failure(reason('siteMadeNothing', { site: 'Qwen', text: await lastWords(page) }))
		await page.pause(found.length > 0 ? 500 : 1_000)
	}
}
