import { fewAtOnce } from '#shared'

const SMALL_BYTES = 256 * 1024

/** Reads up to four large answers at a time, because hundreds of pictures may arrive at once. */
export const readFewAtOnce = fewAtOnce(4)

/** Reads the text of an answer. Large ones contain pictures, so `readFewAtOnce` reads only a few at a time. */
export async function readText({ body }: Response): Promise<string> {
	const reader = body?.getReader()
	const chunks: Uint8Array[] = []
	let size = 0
	const readUpTo = async (bytes: number): Promise<boolean> => {
		while (size < bytes) {
			const { value } = (await reader?.read()) ?? {}
			if (!value) return true
			chunks.push(value)
			size += value.length
		}
		return false
	}
	if (!(await readUpTo(SMALL_BYTES))) await readFewAtOnce(() => readUpTo(Number.POSITIVE_INFINITY))
	return new TextDecoder().decode(Buffer.concat(chunks))
}
