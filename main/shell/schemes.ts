import type { IncomingMessage, ServerResponse } from 'node:http'
import { answerWithFile, type FileAnswer } from './fileAnswer'

export interface SchemeRequest {
	/** The address that the page asks for, without the fragment. */
	url: string
	method: string
}

/** Either a file, which is sent whole or in the part that the browser asks for, or a complete response. */
export type SchemeAnswer = FileAnswer | { status: number; headers?: Record<string, string>; body?: string | Uint8Array }

/** Answers the requests for one custom scheme. */
export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeAnswer> | SchemeAnswer

/** Answers a request for an address that `servedAddress` has made. `path` begins with the scheme's name. */
export async function answerScheme(
	handlers: Record<string, SchemeHandler>,
	path: string,
	request: IncomingMessage,
	response: ServerResponse,
): Promise<void> {
	const [, scheme = '', rest = ''] = /^([^/]+)\/(.*)$/.exec(path) ?? []
	const handler = Object.hasOwn(handlers, scheme) ? handlers[scheme] : undefined
	const answer: SchemeAnswer = (await handler?.({ url: `${scheme}://${rest}`, method: request.method ?? 'GET' })) ?? {
		status: 404,
	}
	const headers = {
		// Every page that knows the address may read the file, because the address contains a secret.
		'Access-Control-Allow-Origin': '*',
		// Keeps an uploaded HTML file from running scripts.
		'Content-Security-Policy': 'sandbox',
		'X-Content-Type-Options': 'nosniff',
		...answer.headers,
	}
	if ('path' in answer) await answerWithFile(request, response, { ...answer, headers })
	else response.writeHead(answer.status, headers).end(answer.body)
}
