export class BodyTooLargeError extends Error {
	constructor(
		readonly maxBytes: number,
		/** The `content-length` header gave the size, so nothing was read. */
		readonly isAnnounced: boolean,
	) {
		super(`The answer is larger than ${maxBytes} bytes`)
	}
}

/** Reads a whole answer. Throws if it is larger than `maxBytes`, or if a part arrives after the signal has fired. */
export async function readBodyCapped(
	response: { headers: Pick<Headers, 'get'>; body: AsyncIterable<Uint8Array> | null },
	maxBytes: number,
	signal: AbortSignal,
): Promise<Buffer> {
	if (Number(response.headers.get('content-length')) > maxBytes) throw new BodyTooLargeError(maxBytes, true)
	const chunks: Uint8Array[] = []
	let size = 0
	for await (const chunk of response.body ?? []) {
		signal.throwIfAborted()
		size += chunk.length
		if (size > maxBytes) throw new BodyTooLargeError(maxBytes, false)
		chunks.push(chunk)
	}
	return Buffer.concat(chunks)
}
