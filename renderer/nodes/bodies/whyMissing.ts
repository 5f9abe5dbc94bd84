import { isAssetUrl, mimeForName } from '#shared'
import { translateStored } from '../../core/locale'
import { readableUrl } from '../../core/pageBridge'

/**
 * Why the browser can't show a file. Browsers report the same error for a deleted file and for one that they can't
 * play, so the file is requested once more.
 */
export async function whyNotShown(url: string): Promise<string> {
	const answer = await fetch(readableUrl(url), { headers: { Range: 'bytes=0-0' } }).catch(() => undefined)
	void answer?.body?.cancel()
	const isThere = answer ? answer.ok : navigator.onLine && isNeverShown(url)
	return isThere ? translateStored('missingFile.unreadable') : whyMissing(url)
}

/**
 * Whether the file's name says that browsers can't show its format. Only the name can tell this for a file in a bucket,
 * because the browser doesn't let pages fetch it.
 */
const isNeverShown = (url: string): boolean =>
	URL.canParse(url) && ['image/tiff', 'image/heic'].includes(mimeForName(new URL(url).pathname))

/** Why the file can't be loaded, as far as its URL and the connection tell. */
export function whyMissing(url: string): string {
	if (isAssetUrl(url)) return translateStored('missingFile.here')
	if (!navigator.onLine) return translateStored('missingFile.offline')
	return URL.canParse(url)
		? translateStored('missingFile.there', { host: new URL(url).host })
		: translateStored('missingFile.here')
}
