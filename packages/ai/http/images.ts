type ImageType = 'jpeg' | 'png' | 'webp'

const startsWith = (bytes: Uint8Array, signature: number[], at = 0) =>
	signature.every((byte, index) => bytes[at + index] === byte)

const HAS_SIGNATURE: Record<ImageType, (bytes: Uint8Array) => boolean> = {
	jpeg: (bytes) => startsWith(bytes, [0xff, 0xd8, 0xff]),
	png: (bytes) => startsWith(bytes, [0x89, 0x50, 0x4e, 0x47]),
	webp: (bytes) => startsWith(bytes, [0x52, 0x49, 0x46, 0x46]) && startsWith(bytes, [0x57, 0x45, 0x42, 0x50], 8),
}

/** The MIME type that the first bytes tell, among the types that a vendor knows; else the fallback. */
export function sniffImageMime(bytes: Uint8Array, known: ImageType[], fallback: ImageType): string {
	return `image/${known.find((type) => HAS_SIGNATURE[type](bytes)) ?? fallback}`
}

/** The MIME type of a reference, for vendors that accept JPEG, PNG and WebP. */
export const referenceMime = (bytes: Uint8Array): string => sniffImageMime(bytes, ['jpeg', 'png', 'webp'], 'jpeg')

export const imageDataUrl = (bytes: Uint8Array, mimeType: string): string =>
	`data:${mimeType};base64,${toBase64(bytes)}`

// Adapters run in the main process only, where `Buffer` does this much faster than `btoa`.
export const toBase64 = (bytes: Uint8Array): string =>
	Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')

export const fromBase64 = (text: string): Uint8Array => new Uint8Array(Buffer.from(text, 'base64'))
