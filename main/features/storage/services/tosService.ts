import type { TosClient } from '@volcengine/tos-sdk'
import type { StorageContext } from '../storagePort'
import { type BucketServiceMaker, isOwnDomain, requiredRegion } from './bucketService'
import { sendRequest } from './sendRequest'

type Adapter = NonNullable<TosClient['opts']['requestAdapter']>

export const makeTosService: BucketServiceMaker = async (context) => {
	const { TosClient } = await import('@volcengine/tos-sdk')
	const options = clientOptions(context)
	const client = new TosClient({ ...options, maxRetryCount: 1 })
	// This has to happen before the client is handed out. Otherwise its first requests would miss
	// the proxy and the time limit of `sendRequest`.
	client.opts.requestAdapter = sendAsPackageExpects
	const { isCustomDomain } = options
	const sign = (key: string, expires: number, query: Record<string, string> = {}, method: 'GET' | 'PUT' = 'GET') =>
		client.getPreSignedUrl({ key, method, expires, query, isCustomDomain })

	return {
		wholeBelow: 20 * 1024 * 1024,
		thumbQuery: (w, h) => `x-tos-process=image/resize,w_${w},h_${h},m_lfit`,
		posterQuery: (atMs, w) => `x-tos-process=video/snapshot,t_${atMs},f_jpg,w_${w},m_fast`,
		sign: ({ key, expiresIn, query, method }) => sign(key, expiresIn, query, method),
		signProcessed: (key, query, expiresIn) => sign(key, expiresIn, Object.fromEntries(new URLSearchParams(query))),

		async list({ prefix, cursor, limit, recursive }) {
			const { data } = await client.listObjectsType2({
				prefix,
				delimiter: recursive ? '' : '/',
				maxKeys: limit,
				listOnlyOnce: true,
				...(cursor && { continuationToken: cursor }),
			})
			// Sizes are converted with `Number`, so that they can be added and compared. If a
			// cut-off page comes without a token, the listing ends with `null` rather than
			// `undefined`.
			return {
				folders: data.CommonPrefixes.map(({ Prefix }) => Prefix),
				files: data.Contents.map((file) => ({
					key: file.Key,
					size: Number(file.Size),
					lastModified: file.LastModified,
					etag: file.ETag,
				})),
				nextCursor: data.IsTruncated ? (data.NextContinuationToken ?? null) : null,
			}
		},
		head: async (key) => (await client.headObject({ key })).data as Record<string, string>,
		async delete(keys) {
			// `quiet: false` asks for the deleted keys as well, from which `deleted` is built.
			const { data } = await client.deleteMultiObjects({ objects: keys.map((key) => ({ key })), quiet: false })
			return {
				deleted: data.Deleted.map(({ Key }) => Key),
				failed: data.Error.map(({ Key, Code, Message }) => ({ key: Key, message: `${Code}: ${Message}` })),
			}
		},

		beginParts: async (key, contentType) => (await client.createMultipartUpload({ key, contentType })).data.UploadId,
		async completeParts(key, uploadId, parts, mustBeNew) {
			const sent = parts.map(({ number, etag }) => ({ partNumber: number, eTag: etag }))
			const request = { key, uploadId, parts: sent, forbidOverwrite: mustBeNew }
			return (await client.completeMultipartUpload(request)).data.ETag
		},
		abortParts: (key, uploadId) => client.abortMultipartUpload({ key, uploadId }),
	}
}

const SERVICE_HOSTS = /\.i?(volces|bytepluses)\.com(:\d+)?$/i

function clientOptions(context: StorageContext) {
	const { accessKeyId, accessKeySecret, region, endpoint, secure, bucket } = context
	// On the user's own domain, the region has to be entered. Otherwise it may come from the host:
	// `tos-cn-beijing.volces.com` gives `cn-beijing`.
	const isCustomDomain = isOwnDomain(context, SERVICE_HOSTS)
	return {
		accessKeyId,
		accessKeySecret,
		region: requiredRegion(region || (isCustomDomain ? '' : /^tos-(.+?)\./.exec(endpoint)?.[1])),
		endpoint: endpoint || undefined,
		secure,
		bucket,
		isCustomDomain,
	}
}

/** Sends the requests of `tos-sdk`, which expects answers and errors in the format of its own HTTP client. */
const sendAsPackageExpects: Adapter = async (config) => {
	// Undefined parameters are dropped, as they would be sent as the text `undefined`: `{ prefix:
	// 'a b/', delimiter: undefined }` becomes `prefix=a%20b%2F`.
	const query = Object.entries<unknown>(config.params ?? {})
		.filter(([, value]) => value !== undefined)
		.map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
	const { status, headers, text } = await sendRequest({
		method: String(config.method).toUpperCase(),
		url: `${config.baseURL}${config.url}?${query.join('&')}`,
		headers: config.headers,
		body: config.data,
	})
	const response = { data: text, status, statusText: '', headers, config }
	if (status >= 200 && status < 300) return response
	// Redirects end here too, because `sendRequest` doesn't follow them. The added fields give the
	// package the status and body of the refusal. If no answer came, the error of `sendRequest`
	// passes through without them.
	throw Object.assign(new Error(`HTTP ${status}`), { isAxiosError: true, config, response })
}
