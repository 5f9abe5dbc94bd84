/** New asset URLs use the first scheme. Boards of earlier releases also hold the others. */
export const ASSET_SCHEMES = ['vellora-asset', 'tessaro-asset', 'halvenark-asset'] as const

export const isAssetUrl = (text: string): boolean => ASSET_SCHEMES.some((scheme) => text.startsWith(`${scheme}:`))

/** The `fileId` of the file in the assets folder that an asset URL names. */
export const fileIdOf = (assetUrl: string): string => assetUrl.slice(assetUrl.lastIndexOf('/') + 1).replace(/\..*$/, '')

/** A file in the assets folder, as pages see it. */
export interface ImportedAsset {
	/** The file's name without its extension. */
	fileId: string
	assetUrl: string
	path: string
	mimeType: string
	sizeBytes: number
}
