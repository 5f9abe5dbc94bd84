import { readStoredLocale } from '../../core/locale'

const LEGACY_ENCODINGS = { 'zh-CN': 'gb18030', 'en-US': 'windows-1252' }

/** The text of a file, also of one that an older Windows program wrote. */
export function decodeText(bytes: Uint8Array): string {
	const [first, second] = bytes
	const isUtf16 = (first === 0xff && second === 0xfe) || (first === 0xfe && second === 0xff)
	const unicode = isUtf16 ? (first === 0xff ? 'utf-16le' : 'utf-16be') : 'utf-8'
	try {
		return new TextDecoder(unicode, { fatal: true }).decode(bytes)
	} catch {
		return new TextDecoder(LEGACY_ENCODINGS[readStoredLocale()]).decode(bytes)
	}
}
