/*
 * Carries out the requests of a `BucketService` with the package for COS buckets. Making the
 * service first builds a client for one bucket and region, then signs an address just to learn
 * which host the client uses, and finds the proxy for that host. After that, addresses are signed
 * with the client's `getObjectUrl`, and the other requests go through `answered`, which turns
 * failures into errors of the app.
 */
import { Failure } from '#shared'
import { findProxy, proxyRefusal } from '../../../core/findProxy'
import {
	type BucketServiceMaker,
	PART_BYTES,
	REQUEST_TIMEOUT_MS,
	requiredRegion,
	type SignRequest,
} from './bucketService'

export const makeCosService: BucketServiceMaker = async (context) => {
	const { default: Cos } = await import('cos-nodejs-sdk-v5')
	const { mediaProcessing, endpoint, secure } = context
	const place = { Bucket: context.bucket, Region: requiredRegion(context.region) }
	// An `endpoint` such as `localhost:9000` replaces the host. Any other is left out here, and
	// the package forms the host from the bucket and the region.
	const client = new Cos({
		SecretId: context.accessKeyId,
		SecretKey: context.accessKeySecret,
		Timeout: REQUEST_TIMEOUT_MS,
		// If the package corrected a wrong clock, the connection test would succeed, but uploads could still fail. A client
		// only uses the corrected time after one of its requests was refused.
		CorrectClockSkew: false,
		...(/^localhost(:\d+)?$/.test(endpoint) && { Domain: endpoint, Protocol: secure ? 'https:' : 'http:' }),
	})

	const signUrl = ({ key, expiresIn, query, method, headers }: SignRequest, processing?: string) =>
		new Promise<string>((resolve, reject) => {
			const request = { ...place, Key: key, Method: method, Expires: expiresIn, Query: query, QueryString: processing }
			// No `proxy` is passed to `toError`, because signing is needed to find it: the first
			// call runs before `proxy` has a value.
			client.getObjectUrl({ ...request, Headers: headers, Sign: true }, (failure, data) =>
				failure ? reject(toError(failure)) : resolve(data.Url),
			)
		})
	// The app sets the proxy, because the package only reads the proxy variables and follows other rules than the app.
	const { origin } = new URL(await signUrl({ key: 'any', expiresIn: 1 }))
	const proxy = await findProxy(origin)
	// The proxy is looked up once, when the service is made. Later changes of it only reach a
	// service made anew.
	client.on('before-send', (request: { proxy?: string | null }) => {
		request.proxy = proxy?.href ?? null
	})
	const answered = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
		answer.catch((failure) => {
			throw toError(failure, proxy)
		})

	const newOnly = { 'x-cos-forbid-overwrite': 'true' }

	// A file of exactly 8 MiB, 8388608 bytes, is still sent whole. One more byte makes two parts.
	return {
		wholeBelow: PART_BYTES + 1,
		newOnly,
		thumbQuery: (w, h) => (mediaProcessing ? `imageMogr2/thumbnail/${w}x${h}` : undefined),
		// A moment of 1500 ms becomes `time=1.5`.
		posterQuery: (atMs, w) =>
			mediaProcessing ? `ci-process=snapshot&time=${(atMs / 1000).toFixed(1)}&format=jpg&width=${w}` : undefined,
		sign: (request) => signUrl(request),
		signProcessed: (key, query, expiresIn) => signUrl({ key, expiresIn }, query),

		async list({ prefix, cursor, limit, recursive }) {
			const wanted = { Prefix: prefix, Delimiter: recursive ? '' : '/', MaxKeys: limit }
			const page = await answered(client.getBucket({ ...place, ...wanted, ...(cursor && { Marker: cursor }) }))
			return {
				folders: page.CommonPrefixes.map(({ Prefix }) => Prefix),
				files: page.Contents.map((file) => ({
					key: file.Key,
					size: Number(file.Size),
					lastModified: file.LastModified,
					etag: file.ETag,
				})),
				nextCursor: page.IsTruncated === 'true' ? (page.NextMarker ?? null) : null,
			}
		},
		head: async (key) => ({ ...(await answered(client.headObject({ ...place, Key: key }))).headers }),
		// Single keys that couldn't be deleted don't make the call fail. They come back in
		// `failed`, so the caller has to look there.
		async delete(keys) {
			const Objects = keys.map((Key) => ({ Key }))
			const { Deleted, Error: failed } = await answered(client.deleteMultipleObject({ ...place, Objects }))
			return {
				deleted: Deleted.map(({ Key }) => Key),
				failed: failed.map(({ Key, Code, Message }) => ({ key: Key, message: `${Code}: ${Message}` })),
			}
		},

		beginParts: async (key, contentType) =>
			(await answered(client.multipartInit({ ...place, Key: key, ContentType: contentType }))).UploadId,
		// Expects the parts in the order of their numbers, as `sendInParts` sorts them.
		async completeParts(key, UploadId, parts, mustBeNew) {
			const Parts = parts.map(({ number, etag }) => ({ PartNumber: number, ETag: etag }))
			const request = { ...place, Key: key, UploadId, Parts, Headers: { ...(mustBeNew && newOnly) } }
			return (await answered(client.multipartComplete(request))).ETag
		},
		abortParts: (key, UploadId) => answered(client.multipartAbort({ ...place, Key: key, UploadId })),
	}
}

/** Makes an `Error` of what the package throws, which is often a plain object. */
function toError(failure: { message?: string }, proxy?: URL): Error {
	const message = failure.message ?? String(failure)
	// If the message ends in `statusCode=407`, this is `407`, and `proxyRefusal` makes the text
	// from it and the proxy's host. Without `proxy` the package's own message stays.
	const status = proxy && /^tunneling socket could not be established, statusCode=(\d+)/.exec(message)?.[1]
	return new Failure(status ? proxyRefusal(proxy.host, status) : message, { cause: failure })
}
