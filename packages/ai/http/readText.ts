import { tasksInTurn } from '#shared'

const SMALL_BYTES = 256 * 1024

/** Hundreds of pictures may come at once: a few are read at a time, the others wait on their way. */
export const inTurn = tasksInTurn(4)

/** The text of an answer. A large one holds pictures; any other is read at once. */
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
	if (!(await readUpTo(SMALL_BYTES))) await inTurn(() => readUpTo(Number.POSITIVE_INFINITY))
	return new TextDecoder().decode(Buffer.concat(chunks))
}
