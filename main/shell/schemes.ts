import type { IncomingMessage, ServerResponse } from 'node:http'
import { answerWithFile, type FileAnswer } from './fileAnswer'

export interface SchemeRequest {
	url: string
	method: string
}
export type SchemeAnswer = FileAnswer | { status: number; headers?: Record<string, string>; body?: string | Uint8Array }
/** Answers requests for a custom scheme; the URL arrives as the page wrote it. */
export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeAnswer> | SchemeAnswer

/** `vellora-asset://a/b?w=1` is asked for as `/vellora-asset/a/b?w=1` on the assets' host. */
export async function answerScheme(
	handlers: Map<string, SchemeHandler>,
	pagesOrigin: string,
	request: IncomingMessage,
	response: ServerResponse,
): Promise<void> {
	const [, scheme = '', rest = ''] = /^\/([^/]+)\/(.*)$/.exec(request.url ?? '') ?? []
	const answer = await handlers.get(scheme)?.({ url: `${scheme}://${rest}`, method: request.method ?? 'GET' })
	const headers = {
		// Pages read these files with `credentials: 'include'`: our cookie must come along.
		'Access-Control-Allow-Origin': pagesOrigin,
		'Access-Control-Allow-Credentials': 'true',
		// An uploaded page must stay a file: no scripts, no frames of its own.
		'Content-Security-Policy': 'sandbox',
		'X-Content-Type-Options': 'nosniff',
	}
	if (!answer) response.writeHead(404).end()
	else if ('path' in answer) {
		await answerWithFile(request, response, { ...answer, headers: { ...headers, ...answer.headers } })
	} else response.writeHead(answer.status, { ...headers, ...answer.headers }).end(answer.body)
}
