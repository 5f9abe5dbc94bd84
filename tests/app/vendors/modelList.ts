/*
 * Answers requests for a vendor's model list in one of three styles. A style in `STYLES` brings
 * the path, the check of the request and the shape of the list, and `modelList` ties them
 * together: it matches method and path, lets the style refuse, and otherwise lists the models.
 */
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'

interface ListStyle {
	path: string
	/** The error for a wrong key or an incomplete request. */
	refuse(request: VendorRequest, apiKey: string): VendorAnswer | undefined
	list(modelIds: string[]): object
}

const bearerOf = ({ headers }: VendorRequest) => headers.authorization?.replace(/^Bearer\s*/, '')

const STYLES = {
	openai: {
		path: '/v1/models',
		refuse: (request, apiKey) => {
			const key = bearerOf(request)
			if (key === apiKey) return undefined
			return {
				status: 401,
				body: { error: { message: `Incorrect API key provided: ${key}.`, code: 'invalid_api_key' } },
			}
		},
		list: (ids) => ({ object: 'list', data: ids.map((id) => ({ id, object: 'model', owned_by: 'system' })) }),
	},
	anthropic: {
		path: '/v1/models',
		refuse: ({ headers }, apiKey) => {
			// The key is checked before the version, so a request that lacks both gets 401 and not
			// 400.
			if (headers['x-api-key'] !== apiKey) return { status: 401, body: { error: { message: 'invalid x-api-key' } } }
			if (headers['anthropic-version']) return undefined
			return { status: 400, body: { error: { message: 'anthropic-version: header is required' } } }
		},
		list: (ids) => ({
			data: ids.map((id) => ({ type: 'model', id, display_name: id.toUpperCase() })),
			has_more: false,
		}),
	},
	gemini: {
		path: '/v1beta/models',
		refuse: ({ path, headers }, apiKey) => {
			// The path is relative, so URL needs a base, whose host plays no part. A key in the
			// query wins over the header.
			const key = new URL(path, 'http://vendor').searchParams.get('key') ?? headers['x-goog-api-key']
			if (key === apiKey) return undefined
			return { status: 400, body: { error: { code: 400, message: 'API key not valid. Please pass a valid API key.' } } }
		},
		list: (ids) => ({ models: ids.map((id) => ({ name: `models/${id}`, displayName: id.toUpperCase() })) }),
	},
} satisfies Record<string, ListStyle>

export type ModelListStyle = keyof typeof STYLES

/** A vendor's list of models in one of these styles. */
export function modelList(style: ModelListStyle, apiKey: string, modelIds: string[]): VendorApi {
	const { path, refuse, list }: ListStyle = STYLES[style]
	return (request) => {
		// The query is cut off first, so '/v1beta/models?key=k' still matches '/v1beta/models'.
		if (request.method !== 'GET' || request.path.replace(/\?.*/, '') !== path) return undefined
		return refuse(request, apiKey) ?? { body: list(modelIds) }
	}
}
