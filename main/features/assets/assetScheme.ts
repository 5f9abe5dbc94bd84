import { ASSET_SCHEMES, mimeForName } from '#shared'
import { assetPathOf } from '../../core/assetPath'
import type { SchemeAnswer, SchemeHandler } from '../../shell'
import { resizedAssetPath } from './resizedAsset'
import { restoreIfLost } from './restoreIfLost'

const MIN_WIDTH = 32
const MAX_WIDTH = 2048

/**
 * Answers the requests of pages for assets. `?w=320` asks for a picture that is at most 320 pixels wide. `?record=1`,
 * which the list of job records uses, keeps a lost file from being restored from the user's bucket.
 */
export async function answerAssetRequest({ url }: { url: string }): Promise<SchemeAnswer> {
	const path = assetPathOf(url)
	if (path === undefined) return { status: 404 }
	const { searchParams } = new URL(url)
	if (!searchParams.has('record')) await restoreIfLost(path)
	const width = parseThumbWidth(searchParams.get('w'))
	const served = (width && (await resizedAssetPath(path, width))) || path
	return { path: served, type: mimeForName(served) }
}

export const assetSchemes: Record<string, SchemeHandler> = Object.fromEntries(
	ASSET_SCHEMES.map((scheme) => [scheme, answerAssetRequest]),
)

function parseThumbWidth(text: string | null): number | undefined {
	const width = Number.parseInt(text ?? '', 10)
	return width >= MIN_WIDTH && width <= MAX_WIDTH ? width : undefined
}
