import { Failure, type Why } from '#shared'
import type { MediaBytes } from '../contract'
import { downloadPicture, fromBase64, textOf } from '../http'

/** An image of an answer: inline, or by its address. */
export interface ListedImage {
	b64_json?: string
	url?: string
}

interface FailureTexts {
	/** When the first entry holds no image; later ones are passed over. */
	missing: Why
	download: (status: number) => Why
}

export async function readImageList(list: ListedImage[], failures: FailureTexts): Promise<MediaBytes[]> {
	const images: MediaBytes[] = []
	for (const entry of list) {
		const inline = textOf(entry.b64_json)
		const url = textOf(entry.url)
		if (inline || url) {
			const bytes = inline ? fromBase64(inline) : (await downloadPicture(url, failures.download)).bytes
			images.push({ bytes, mimeType: 'image/png' })
		} else if (images.length === 0) throw new Failure(failures.missing)
	}
	return images
}
