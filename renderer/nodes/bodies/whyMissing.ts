import { isAssetUrl } from '#shared'
import { translateStored } from '../../core/locale'
import { readableUrl } from '../../core/pageBridge'

/** Why a file that was not shown isn't. Browsers say the same of one that is gone and one that they can't play. */
export async function whyNotShown(url: string): Promise<string> {
	const answer = await fetch(readableUrl(url), { headers: { Range: 'bytes=0-0' } }).catch(() => undefined)
	void answer?.body?.cancel()
	return answer?.ok ? translateStored('missingFile.unreadable') : whyMissing(url)
}

/** Why the file at this address can't be had, as far as that can be known. */
export function whyMissing(url: string): string {
	if (isAssetUrl(url)) return translateStored('missingFile.here')
	if (!navigator.onLine) return translateStored('missingFile.offline')
	return URL.canParse(url)
		? translateStored('missingFile.there', { host: new URL(url).host })
		: translateStored('missingFile.here')
}
