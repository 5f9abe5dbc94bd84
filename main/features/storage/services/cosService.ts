import { findProxy } from '../../../core/findProxy'
import {
	type BucketService,
	type BucketServiceMaker,
	PART_BYTES,
	REQUEST_TIMEOUT_MS,
	requiredRegion,
	type SignRequest,
} from './bucketService'

export const makeCosService: BucketServiceMaker = async (context) => {
	const { default: Cos } = await import('cos-nodejs-sdk-v5')
	const { bucket: Bucket, mediaProcessing } = context
	const Region = requiredRegion(context.region)
	const client = new Cos({
		SecretId: context.accessKeyId,
		SecretKey: context.accessKeySecret,
		Timeout: REQUEST_TIMEOUT_MS,
		...(context.isLocal && { Domain: context.endpoint, Protocol: context.secure ? 'https:' : 'http:' }),
	})

	const signUrl = ({ key, expiresIn, query, method }: SignRequest, processing?: string) =>
		new Promise<string>((resolve, reject) => {
			const request = {
				Bucket,
				Region,
				Key: key,
				Method: method,
				Expires: expiresIn,
				Query: query,
				QueryString: processing,
			}
			client.getObjectUrl({ ...request, Sign: true }, (error, data) => (error ? reject(error) : resolve(data.Url)))
		})

	const service: BucketService = {
		wholeBelow: PART_BYTES + 1,
		thumbQuery: (w, h) => (mediaProcessing ? `imageMogr2/thumbnail/${w}x${h}` : undefined),
		posterQuery: (atMs, w) =>
			mediaProcessing ? `ci-process=snapshot&time=${(atMs / 1000).toFixed(1)}&format=jpg&width=${w}` : undefined,
		sign: (request) => signUrl(request),
		signProcessed: (key, query, expiresIn) => signUrl({ key, expiresIn }, query),

		async list({ prefix, cursor, limit, recursive }) {
			const page = await client.getBucket({
				Bucket,
				Region,
				Prefix: prefix,
				Delimiter: recursive ? '' : '/',
				MaxKeys: limit,
				...(cursor && { Marker: cursor }),
			})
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
		head: async (key) => ({ ...(await client.headObject({ Bucket, Region, Key: key })).headers }),
		async delete(keys) {
			const { Deleted, Error: failed } = await client.deleteMultipleObject({
				Bucket,
				Region,
				Objects: keys.map((Key) => ({ Key })),
			})
			return {
				deleted: Deleted.map(({ Key }) => Key),
				failed: failed.map(({ Key, Code, Message }) => ({ key: Key, message: `${Code}: ${Message}` })),
			}
		},

		beginParts: async (key, contentType) =>
			(await client.multipartInit({ Bucket, Region, Key: key, ContentType: contentType })).UploadId,
		async completeParts(key, UploadId, parts) {
			const Parts = parts.map(({ number, etag }) => ({ PartNumber: number, ETag: etag }))
			return (await client.multipartComplete({ Bucket, Region, Key: key, UploadId, Parts })).ETag
		},
		abortParts: (key, UploadId) => client.multipartAbort({ Bucket, Region, Key: key, UploadId }),
	}

	// The package would go by the variables alone, and by other rules than the app.
	const { origin } = new URL(await signUrl({ key: 'any', expiresIn: 1 }))
	const proxy = (await findProxy(origin))?.href ?? null
	client.on('before-send', (request: { proxy?: string | null }) => {
		request.proxy = proxy
	})
	return service
}
