/*
 * Passes byte arrays in several encodings to `decodeText` and compares the text that comes back.
 * The rows reach its byte order mark checks, the strict UTF-8 attempt, and the guess between
 * Western and Chinese that follows when UTF-8 fails.
 */
import { expect, test } from 'vitest'
import { decodeText } from './decodeText'

/** A text in the encoding of old western programs. */
const western = (text: string) => Buffer.from(text, 'latin1')
const chinese = Buffer.from('c4dabeb020d7dfc0c8202d20d2b90ab3c2c4accbb5a3ba22c4e3c0b4c1cba1a322', 'hex')

// In "English that breaks off", marks stand side by side. If only plain neighbours counted, 2 of
// its 8 high bytes would be alone, and the text would be read as Chinese.
test.each<[what: string, bytes: Uint8Array, text: string]>([
	['UTF-8', Buffer.from('\ufeffShe doesn’t turn. 门。'), 'She doesn’t turn. 门。'],
	['UTF-16', Buffer.from('\ufeffINT. 门口', 'utf16le'), 'INT. 门口'],
	['UTF-16 of old Macs', Buffer.from('\ufeffINT. 门口', 'utf16le').swap16(), 'INT. 门口'],
	['UTF-8 with a stray zero', Buffer.from('She waited \0here'), 'She waited \0here'],
	['English', western('\x93She doesn\x92t turn.\x94'), '“She doesn’t turn.”'],
	[
		'English that breaks off',
		western('\x93I can\x92t\x85\x94 she says\x97\x93Wait\x85\x94'),
		'“I can’t…” she says—“Wait…”',
	],
	[
		'French',
		western('\xab\xa0O\xf9 est pass\xe9e l\x92\xe9l\xe8ve\xa0?\xa0\xbb'),
		'«\xa0Où est passée l’élève\xa0?\xa0»',
	],
	[
		'German',
		western('\x84Gr\xfc\xdfe!\x93, ruft sie \xfcber die Br\xfccke \x96 zu sp\xe4t.'),
		'„Grüße!“, ruft sie über die Brücke – zu spät.',
	],
	['Chinese', chinese, '内景 走廊 - 夜\n陈默说："你来了。"'],
])('a text in %s is read as it was written', (_, bytes, text) => {
	expect(decodeText(bytes)).toBe(text)
})
