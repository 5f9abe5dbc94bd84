import type { IncomingMessage, ServerResponse } from 'node:http'

interface ModelListOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	modelIds: string[]
}

interface ListStyle {
	path: string
	/** A status and a body for a request that the vendor refuses. */
	refuse(request: IncomingMessage, url: URL, apiKey: string): [status: number, body: object] | undefined
	list(modelIds: string[]): object
}

const bearerOf = ({ headers }: IncomingMessage) => headers.authorization?.replace(/^Bearer\s*/, '')
const error = (message: string, type = 'invalid_request_error') => ({ error: { message, type } })

const LIST_STYLES = {
	openai: {
		path: '/v1/models',
		refuse: (request, _url, apiKey) =>
			bearerOf(request) === apiKey
				? undefined
				: [401, error(`Incorrect API key provided: ${bearerOf(request)}. You can find your API key in your account.`)],
		list: (ids) => ({ object: 'list', data: ids.map((id) => ({ id, object: 'model', owned_by: 'system' })) }),
	},
	anthropic: {
		path: '/v1/models',
		refuse: ({ headers }, _url, apiKey) => {
			if (headers['x-api-key'] !== apiKey) return [401, error('invalid x-api-key', 'authentication_error')]
			if (!headers['anthropic-version']) return [400, error('anthropic-version: header is required')]
			return undefined
		},
		list: (ids) => ({
			data: ids.map((id) => ({ type: 'model', id, display_name: id.toUpperCase() })),
			has_more: false,
		}),
	},
	gemini: {
		path: '/v1beta/models',
		refuse: ({ headers }, url, apiKey) =>
			(url.searchParams.get('key') ?? headers['x-goog-api-key']) === apiKey
				? undefined
				: [400, { error: { code: 400, message: 'API key not valid. Please pass a valid API key.' } }],
		list: (ids) => ({ models: ids.map((id) => ({ name: `models/${id}`, displayName: id.toUpperCase() })) }),
	},
	ollama: {
		path: '/api/tags',
		refuse: () => undefined,
		list: (ids) => ({ models: ids.map((name) => ({ name, model: name, size: 4_920_753_328 })) }),
	},
} satisfies Record<string, ListStyle>

export type ModelListStyle = keyof typeof LIST_STYLES

/** Answers a request for the model list as vendors of this style do; false when it asks for something else. */
export function answerModelList(
	style: ModelListStyle,
	{ apiKey, modelIds }: ModelListOptions,
	request: IncomingMessage,
	response: ServerResponse,
): boolean {
	const { path, refuse, list }: ListStyle = LIST_STYLES[style]
	const url = new URL(request.url ?? '/', 'http://vendor')
	if (request.method !== 'GET' || url.pathname !== path) return false
	const [status, body] = refuse(request, url, apiKey) ?? [200, list(modelIds)]
	response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
	return true
}
