/** The text of a file, also of one that an older Windows program wrote. */
export function decodeText(bytes: Uint8Array): string {
	const [first, second] = bytes
	if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
	if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
	try {
		return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
	} catch {
		// Not "windows-1252", because some versions of Node.js read that without its quotes and apostrophes.
		return new TextDecoder(isWestern(bytes) ? 'windows-1254' : 'gb18030').decode(bytes)
	}
}

/**
 * Whether the text is in a Western encoding. There, a letter with an accent is one byte between plain letters, while a
 * Chinese character takes two bytes.
 */
function isWestern(bytes: Uint8Array): boolean {
	// 0xa0 is the non-breaking space that French puts inside its quotes.
	const isPlain = (byte = 0) => byte < 0x80 || byte === 0xa0
	const isApart = (byte?: number) => isPlain(byte) || MARKS.has(byte!)
	let alone = 0
	let all = 0
	for (const [at, byte] of bytes.entries()) {
		if (isPlain(byte)) continue
		all++
		if (isApart(bytes[at - 1]) && isApart(bytes[at + 1])) alone++
	}
	return alone > all / 2
}

/** The bytes of quotes, dashes and the ellipsis. These may follow each other, as in "she says—“I can’t". */
const MARKS = new Set([0x84, 0x85, 0x91, 0x92, 0x93, 0x94, 0x96, 0x97])
