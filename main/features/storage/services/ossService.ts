/*
 * Turns the calls of a bucket service into requests of `ali-oss`. The maker loads the package,
 * builds one client from the user's settings and returns functions that share this client and
 * convert its answers to the common format. Requests leave through `sendAsPackageExpects`, which
 * passes them to `sendRequest` and gives back what the package reads. Plain links, thumbnails and
 * posters are signed by the same local `sign`.
 */
import type { StorageContext } from '../storagePort'
import { type BucketServiceMaker, isOwnDomain, PART_BYTES, requiredRegion } from './bucketService'
import { sendRequest } from './sendRequest'

export const makeOssService: BucketServiceMaker = async (context) => {
	const { default: Oss } = await import('ali-oss')
	const client = new Oss(clientOptions(context))
	const sign = (
		key: string,
		expiresIn: number,
		queries: Record<string, string> = {},
		method: 'GET' | 'PUT' = 'GET',
		headers = {},
	) => client.signatureUrlV4(method, expiresIn, { headers, queries }, key)

	// Makes the service refuse a key that exists already. `completeParts` sends this header only
	// if the upload must be new.
	const newOnly = { 'x-oss-forbid-overwrite': 'true' }

	return {
		wholeBelow: PART_BYTES + 1,
		newOnly,
		thumbQuery: (w, h) => `x-oss-process=image/resize,w_${w},h_${h},m_lfit`,
		posterQuery: (atMs, w) => `x-oss-process=video/snapshot,t_${atMs},f_jpg,w_${w},m_fast`,
		sign: ({ key, expiresIn, query, method, headers }) => sign(key, expiresIn, query, method, headers),
		// The query is split into names and values, because it has to be part of the signature:
		// `x-oss-process=image/resize,w_200,h_100,m_lfit` becomes one entry named `x-oss-process`.
		signProcessed: (key, query, expiresIn) => sign(key, expiresIn, Object.fromEntries(new URLSearchParams(query))),

		async list({ prefix, cursor, limit, recursive }) {
			const page = await client.listV2({
				// Empty members are left out, because the package signs them differently from how the service reads them.
				...(prefix && { prefix }),
				...(!recursive && { delimiter: '/' }),
				'max-keys': String(limit),
				...(cursor && { 'continuation-token': cursor }),
			})
			return {
				folders: page.prefixes ?? [],
				files: page.objects.map(({ name, size, lastModified, etag }) => ({ key: name, size, lastModified, etag })),
				nextCursor: page.isTruncated ? page.nextContinuationToken : null,
			}
		},
		head: async (key) => (await client.head(key)).res.headers as Record<string, string>,
		async delete(keys) {
			const { deleted = [] } = await client.deleteMulti(keys)
			return { deleted: deleted.map((one) => (typeof one === 'string' ? one : one.Key)), failed: [] }
		},

		beginParts: async (key, contentType) => (await client.initMultipartUpload(key, { mime: contentType })).uploadId,
		completeParts: async (key, uploadId, parts, mustBeNew) =>
			(await client.completeMultipartUpload(key, uploadId, parts, { headers: mustBeNew ? newOnly : {} })).etag,
		abortParts: (key, uploadId) => client.abortMultipartUpload(key, uploadId),
	}
}

const SERVICE_HOSTS = /\.aliyuncs\.com(:\d+)?$/i

function clientOptions(context: StorageContext) {
	const { region, endpoint, secure, accessKeyId, accessKeySecret, bucket } = context
	// A region that was entered wins. Otherwise `oss-cn-beijing-internal.aliyuncs.com` gives
	// `oss-cn-beijing`, while the user's own domain says nothing about the region. An entered
	// `cn-beijing` gets its prefix below.
	const cname = isOwnDomain(context, SERVICE_HOSTS)
	// Users may leave the region out if the endpoint contains it, or enter it without the prefix `oss-`.
	const place = requiredRegion(region || (cname ? '' : /^(oss-.+?)(-internal)?\./.exec(endpoint)?.[1]))
	return {
		accessKeyId,
		accessKeySecret,
		bucket,
		region: /^(oss|vpc100)-/.test(place) ? place : `oss-${place}`,
		secure,
		...(endpoint && { endpoint: `${secure ? 'https' : 'http'}://${endpoint}` }),
		cname,
		// New buckets refuse older versions of the signature.
		authorizationV4: true,
		urllib: { request: sendAsPackageExpects },
	}
}

interface PackageRequest {
	method: string
	headers: Record<string, string>
	content?: string
}

/** Sends the requests of `ali-oss`, which expects answers and errors in the format of its own HTTP client. */
async function sendAsPackageExpects(url: string, { method, headers, content }: PackageRequest) {
	try {
		const answer = await sendRequest({ method, url, headers, body: content })
		// `res` has to be the answer with its headers, because `head` reads `res.headers`.
		return { status: answer.status, headers: answer.headers, data: answer.text, res: answer }
	} catch (error) {
		// The same error object is thrown on, so its message and cause survive. The added status
		// tells the package that no HTTP answer came.
		throw Object.assign(error as Error, { status: NO_ANSWER })
	}
}

const NO_ANSWER = -1
