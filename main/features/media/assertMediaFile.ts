import { open } from 'node:fs/promises'
import { Failure, reason } from '#shared'

/** How files of pictures, films and sounds begin, one character a byte. */
const SIGNATURES = [
	/^.{4}(ftyp|moov|mdat|free|skip|wide|pnot)/s, // MP4, QuickTime
	/^.E\xdf\xa3/s, // Matroska, WebM
	/^RIFF.{4}(WAVE|AVI |WEBP)/s,
	/^FORM.{4}AIF/s,
	/^(OggS|fLaC|ID3|FLV|caff|#!AMR)/,
	/^\xff[\xd8\xe0-\xff]/, // JPEG, MP3, AAC
	/^\x89PNG/,
	/^GIF8[79]a/,
	/^BM.{4}\0{4}/s,
	/^(II\*\0|MM\0\*)/,
	/^\0\0.[\xb3\xba]/s, // MPEG
	/^G.{187}G/s, // MPEG-TS
	/^0&\xb2u/, // WMV, WMA
]
const HEAD_LENGTH = 189

/**
 * Throws unless the file is a picture, film or sound. ffmpeg would also read lists, which may name any file on the
 * disk.
 */
export async function assertMediaFile(path: string): Promise<string> {
	const file = await open(path)
	try {
		const { bytesRead, buffer } = await file.read(Buffer.alloc(HEAD_LENGTH), 0, HEAD_LENGTH, 0)
		const head = buffer.toString('latin1', 0, bytesRead)
		if (!SIGNATURES.some((signature) => signature.test(head))) throw new Failure(reason('noMedia'))
	} finally {
		await file.close()
	}
	return path
}
