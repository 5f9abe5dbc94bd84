import { Failure, type Why } from '#shared'
import type { AdapterCallOptions, MediaResult } from '../contract'
import { downloadPicture, fromBase64, stringOf } from '../http'
import { joinAnswers } from '../joinAnswers'

/** An image of an answer: inline, or by its address. */
export interface ListedImage {
	b64_json?: string
	url?: string
}

interface FailureTexts {
	/** The error if the first entry has no image. Later entries without one are skipped. */
	missing: Why
	download: (status: number) => Why
}

const isImage = ({ b64_json, url }: ListedImage = {}): boolean => Boolean(stringOf(b64_json) || stringOf(url))

/** Reads or downloads the images of an answer. Those that can't be downloaded don't affect the others. */
export async function readImageList(
	list: ListedImage[],
	options: AdapterCallOptions | undefined,
	{ missing, download }: FailureTexts,
	typeOf: (bytes: Uint8Array) => string = () => 'image/png',
): Promise<MediaResult> {
	if (!isImage(list[0])) throw new Failure(missing)
	const read = async ({ b64_json, url }: ListedImage) => {
		const inline = stringOf(b64_json)
		const bytes = inline ? fromBase64(inline) : (await downloadPicture(stringOf(url), download, options)).bytes
		return { bytes, mimeType: typeOf(bytes) }
	}
	return joinAnswers(await Promise.allSettled(list.filter(isImage).map(read)))
}
