import { Failure, reason } from '#shared'
import type { SitePage } from '../sessions/pageTasks'
import type { Result } from './media'
import { addressesOf, findFullPicture, findResults, learnSentPictures, MOST_LOOKS } from './pictures'
import { beginningOf, type ComposedOrder, type ComposerTools, lastWords, sendOrder } from './sendOrder'

interface PictureOrder extends Pick<ComposedOrder, 'text' | 'sending' | 'press'> {
	site: 'Doubao' | 'Yuanbao'
	/** The number of reference pictures that are sent along. */
	references: number
	usualHosts: readonly string[]
	/** Throws if the site has said since the order that it makes no picture. */
	checkRefusal?(): Promise<void>
}

/** Sends the order in a chat, and waits for the picture that the site answers with. */
export async function makePicture(page: SitePage<ComposerTools>, order: PictureOrder): Promise<Result> {
	const { site, text, references, usualHosts, sending, press, checkRefusal } = order
	const before = await addressesOf(page)
	await sendOrder(page, { name: site, text, sending, press })
	const earlier = await learnSentPictures(page, { words: beginningOf(text), before, count: references })
	for (let looks = 0; (await findResults(page, earlier, usualHosts)).length === 0; looks++) {
		await checkRefusal?.()
		if (looks === MOST_LOOKS) throw new Failure(reason('siteMadeNothing', { site, text: await lastWords(page) }))
		await page.pause(1_000)
	}
	const { url } = (await findFullPicture(page, earlier, usualHosts))!
	return { accountId: page.accountId, site, kind: 'image', url, referrer: page.url }
}
