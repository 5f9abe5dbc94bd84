/*
 * Answers a request for a file with status 200, 206 for a part, 404 if the path is no regular
 * file, or 416 if the range lies outside it. The size read at the start decides the range and the
 * length headers, and only then is the content streamed.
 */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'

export interface FileAnswer {
	path: string
	type: string
	headers?: Record<string, string>
}

/** Sends a file, or the part of it that the request's `Range` asks for. */
export async function answerWithFile(
	request: IncomingMessage,
	response: ServerResponse,
	file: FileAnswer,
): Promise<void> {
	const info = await stat(file.path).catch(() => undefined)
	if (!info?.isFile()) {
		response.writeHead(404, file.headers).end()
		return
	}
	const headers = { 'Content-Type': file.type, 'Accept-Ranges': 'bytes', ...file.headers }
	const range = parseRange(request.headers.range, info.size)
	if (range === 'unsatisfiable') {
		response.writeHead(416, { ...file.headers, 'Content-Range': `bytes */${info.size}` }).end()
		return
	}
	// Both ends are inclusive, hence the `+ 1` in the length. An empty file gives 0 to -1, so
	// length 0.
	const { start, end } = range ?? { start: 0, end: info.size - 1 }
	response.writeHead(range ? 206 : 200, {
		...headers,
		'Content-Length': end - start + 1,
		...(range && { 'Content-Range': `bytes ${start}-${end}/${info.size}` }),
	})
	// A read stream refuses the end -1 of an empty file.
	if (request.method === 'HEAD' || info.size === 0) {
		response.end()
		return
	}
	const stream = createReadStream(file.path, { start, end })
	stream.on('error', () => response.destroy())
	// `pipe` doesn't close the file when the client leaves early.
	response.on('close', () => stream.destroy())
	stream.pipe(response)
}

/** Several ranges at once are answered with the whole file, as servers may. */
function parseRange(
	header: string | undefined,
	size: number,
): { start: number; end: number } | 'unsatisfiable' | undefined {
	const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
	if (from === undefined || to === undefined || (from === '' && to === '')) return undefined
	// With 1000 bytes, `bytes=-200` gives 800 to 999, `bytes=900-2000` is cut to 900 to 999, and
	// `bytes=1000-` is unsatisfiable because 1000 > 999.
	const start = from === '' ? Math.max(0, size - Number(to)) : Number(from)
	const end = from === '' || to === '' ? size - 1 : Math.min(Number(to), size - 1)
	return start > end ? 'unsatisfiable' : { start, end }
}
