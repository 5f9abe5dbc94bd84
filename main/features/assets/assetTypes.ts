/** The types that pages may bring in, each with the extension of its files. */
export const ASSET_EXT_BY_MIME: Readonly<Record<string, string>> = {
	'image/png': 'png',
	'image/jpeg': 'jpg',
	'image/webp': 'webp',
	'video/mp4': 'mp4',
	'audio/mpeg': 'mp3',
	'audio/wav': 'wav',
	'application/pdf': 'pdf',
	'application/epub+zip': 'epub',
	'application/msword': 'doc',
	'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
	'application/vnd.oasis.opendocument.text': 'odt',
	'application/rtf': 'rtf',
	'text/html': 'html',
	'text/plain': 'txt',
	'model/gltf-binary': 'glb',
	'model/gltf+json': 'gltf',
	'model/obj': 'obj',
	'model/fbx': 'fbx',
}

export const ACCEPTED_UPLOAD_MIME_TYPES = Object.keys(ASSET_EXT_BY_MIME)

/**
 * The extension for files of this type, `bin` if the type is unknown. `m4a` isn't in the list above, because some
 * vendors make such songs but pages can't upload them.
 */
export function assetExtOf(mimeType: string): string {
	if (mimeType === 'audio/mp4') return 'm4a'
	return (Object.hasOwn(ASSET_EXT_BY_MIME, mimeType) && ASSET_EXT_BY_MIME[mimeType]) || 'bin'
}
