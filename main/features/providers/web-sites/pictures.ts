import type { PageTools } from '../sessions/pageScript'
import type { SitePage } from '../sessions/pageTasks'

export interface Picture {
	url: string
	/** The width of the file in pixels, however large the page shows it. */
	width: number
}

/** The pictures that a page showed before it could show a result. */
interface EarlierPictures {
	/** The beginning of the order's text. Results appear below that text. */
	words: string
	/** The addresses without their queries, which sites renew. */
	addresses: ReadonlySet<string>
	/** The number of pictures below the text that were sent along with it, so they are no results. */
	sentAlong: number
}

const MIN_WIDTH = 256

/** A picture of this width is no preview any more. */
const FULL_WIDTH = 512

/**
 * The limit for the number of checks for a result, about one a second. The checks are counted instead of the time,
 * because the computer may sleep.
 */
export const MOST_LOOKS = 300

const readPictures = ({ pictures, holderOf }: PageTools, words: string) => {
	const holder = words && holderOf(words)
	return pictures().map((picture) => ({
		url: picture.currentSrc || picture.src,
		width: picture.naturalWidth,
		isBelow: !holder || Boolean(holder.compareDocumentPosition(picture) & Node.DOCUMENT_POSITION_FOLLOWING),
	}))
}

/** The address without its query, because sites change the signatures and sizes there. */
export const bareAddress = (url: string): string => url.split(/[?#]/, 1)[0]!

export async function addressesOf(page: SitePage<PageTools>): Promise<Set<string>> {
	return new Set((await page.run(readPictures, '')).map(({ url }) => bareAddress(url)))
}

/** Finds the user's own pictures, which the page shows with the order's text. Call it right after sending the order. */
export async function learnSentPictures(
	page: SitePage<PageTools>,
	{ words, before, count }: { words: string; before: ReadonlySet<string>; count: number },
): Promise<EarlierPictures> {
	if (count === 0) return { words, addresses: before, sentAlong: 0 }
	await page.run(async ({ holderOf, sleep }, words) => {
		for (let looks = 0; looks < 200 && !holderOf(words); looks++) await sleep(100)
		// The user's pictures may appear a moment after the text. The site makes no result that soon.
		await sleep(500)
	}, words)
	const shown = await page.run(readPictures, words)
	return {
		words,
		addresses: new Set([...before, ...shown.map(({ url }) => bareAddress(url))]),
		sentAlong: Math.min(count, shown.filter(({ isBelow }) => isBelow).length),
	}
}

/** The pictures that the site has made for the order, widest first. If any come from its usual hosts, only those. */
export async function findResults(
	page: SitePage<PageTools>,
	{ words, addresses, sentAlong }: EarlierPictures,
	usualHosts: readonly string[],
): Promise<Picture[]> {
	await page.run(({ revealPictures }) => revealPictures())
	const below = (await page.run(readPictures, words)).filter(({ isBelow }) => isBelow)
	const results = below.slice(sentAlong).filter((picture) => isResult(picture, addresses))
	return preferUsual(results, usualHosts).sort((a, b) => b.width - a.width)
}

/** Keeps only what comes from the site's usual hosts, or everything if there is no such address. */
function preferUsual<Found extends { url: string }>(found: Found[], usualHosts: readonly string[]): Found[] {
	const usual = found.filter(({ url }) => usualHosts.some((host) => url.includes(host)))
	return usual.length > 0 ? usual : found
}

/** The addresses of the new results on the page, in its order. If any come from its usual hosts, only those. */
export async function newPictures(
	page: SitePage<PageTools>,
	before: ReadonlySet<string>,
	usualHosts: readonly string[],
): Promise<string[]> {
	const results = (await page.run(readPictures, '')).filter((picture) => isResult(picture, before))
	return [...new Set(preferUsual(results, usualHosts).map(({ url }) => url))]
}

const isResult = ({ url, width }: Picture, before: ReadonlySet<string>): boolean =>
	url.startsWith('http') && width >= MIN_WIDTH && !before.has(bareAddress(url))

/** Waits for the picture in full size, because sites show a small one first. Clicks the picture if it stays small. */
export async function findFullPicture(
	page: SitePage<PageTools>,
	earlier: EarlierPictures,
	usualHosts: readonly string[],
): Promise<Picture | undefined> {
	const widest = async () => (await findResults(page, earlier, usualHosts))[0]
	let best = await widest()
	for (let reads = 0, settled = 0; reads < 40 && settled < 3; reads++) {
		if (best && best.width >= FULL_WIDTH) return best
		await page.pause(500)
		const next = await widest()
		settled = next && next.width === best?.width ? settled + 1 : 0
		best = next ?? best
	}
	if (!best) return undefined
	await page.run(({ pictures, click }, url) => {
		const picture = pictures().find((picture) => (picture.currentSrc || picture.src) === url)
		if (picture) click(picture)
	}, best.url)
	await page.pause(1_500)
	const opened = await widest()
	return opened && opened.width >= best.width ? opened : best
}
