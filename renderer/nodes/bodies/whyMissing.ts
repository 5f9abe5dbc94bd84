import { isAssetUrl } from '#shared'
import { translateStored } from '../../core/locale'

/** Why the file at this address can't be shown, as far as that can be known. */
export function whyMissing(url: string): string {
	if (isAssetUrl(url)) return translateStored('missingFile.here')
	if (!navigator.onLine) return translateStored('missingFile.offline')
	return URL.canParse(url)
		? translateStored('missingFile.there', { host: new URL(url).host })
		: translateStored('missingFile.here')
}
