/*
 * Runs an object store in memory behind a local server. Each request passes through `answer`,
 * which lets a test's `misbehave` step in first, then checks the host, the signature and the rules
 * on overwriting, and at last reads or changes `objects` and `uploads`. Bodies are written and
 * read through `words`, JSON for `tos` and XML for the other kinds, so the rest of the code can
 * stay the same for them. The returned bucket shares its maps and its `service` settings with the
 * running server, so a test can change them between requests.
 */
import { createHash } from 'node:crypto'
import type { StorageKind } from '../../../packages/shared'
import { PICTURE } from '../vendors/pictures'
import { startVendor, type VendorAnswer, type VendorRequest } from '../vendors/startVendor'
import { type Account, checkSignature } from './signatures'

interface StoredObject {
	bytes: Uint8Array
	type: string
	storedAt?: Date
}

/**
 * An upload in parts that is still open. Its bytes stay here by part number and reach `objects`
 * when the upload is completed, so an unfinished file can't be read or listed.
 */
interface Upload {
	key: string
	type: string
	parts: Map<number, Uint8Array>
}

interface Service {
	/** How far the service's clock is ahead of this computer's. */
	clockAheadMs: number
	/** The user's own domain for the bucket. With one, the service's address doesn't serve files. */
	ownDomain?: string
}

export type Bucket = Awaited<ReturnType<typeof startBucket>>

/** Starts a stand-in for a bucket. It stores files and refuses requests that aren't signed. */
export async function startBucket(kind: StorageKind, given: Partial<Account> = {}) {
	const account = { accessKeyId: 'AKID-of-the-user', secret: 'the-secret', bucket: 'films-1250000000', ...given }
	const service: Service = { clockAheadMs: 0 }
	const objects = new Map<string, StoredObject>()
	const uploads = new Map<string, Upload>()
	const words = kind === 'tos' ? JSON_WORDS : XML_WORDS

	/** How tests make the bucket misbehave. */
	const manners: {
		misbehave(request: VendorRequest): VendorAnswer | undefined
		/** The bucket carries the request out, but its answer never arrives. */
		losesAnswer(request: VendorRequest): boolean
	} = { misbehave: () => undefined, losesAnswer: () => false }

	const refuse = (status: number, Code: string, Message = `${Code} of the bucket`): VendorAnswer => {
		const body = words.write('Error', { Code, Message })
		// The answer to a HEAD request has no body, so the error is in a header.
		const inHeader = body instanceof Uint8Array && { 'x-oss-err': Buffer.from(body).toString('base64') }
		// Dated by the service's clock, the same one that `checkSignature` is given, so a client
		// can learn from the refusal how far its own clock is off.
		const date = new Date(Date.now() + service.clockAheadMs).toUTCString()
		return { status, headers: { 'x-tos-request-id': '1', date, ...inHeader }, body }
	}

	/** Refuses requests to a host that doesn't belong to the bucket. */
	const refusePlace = ({ headers, path }: VendorRequest): VendorAnswer | undefined => {
		// Without an own domain the bucket answers at any host. With one, the bucket's usual
		// address still serves requests for the bucket itself, such as `/?prefix=a`, but not for a
		// file such as `/a.png`.
		const { ownDomain } = service
		const host = headers.host?.replace(/:\d+$/, '')
		if (!ownDomain || host === ownDomain) return undefined
		if (host !== `${account.bucket}.oss-cn-beijing.aliyuncs.com`) return refuse(404, 'NoSuchBucket')
		const isOfFile = !/^\/(\?|$)/.test(path)
		return isOfFile ? refuse(403, 'PublicEndpointForbidden', 'Not at this address') : undefined
	}

	const answer = (request: VendorRequest): VendorAnswer => {
		const misbehaviour = manners.misbehave(request)
		if (misbehaviour) return misbehaviour
		const misplaced = refusePlace(request)
		if (misplaced) return misplaced
		const refusal = checkSignature(kind, request, account, Date.now() + service.clockAheadMs)
		if (refusal) return refuse(403, refusal.code, refusal.message)
		const { pathname, searchParams: query } = new URL(request.path, 'http://bucket')
		const key = decodeURIComponent(pathname.slice(1))
		const says = (name: string, value: object) => ({ body: words.write(name, value) })
		const uploadId = query.get('uploadId')
		const upload = uploadId ? uploads.get(uploadId) : undefined
		// Parts replace nothing, so the header only counts for a whole file, and when an upload in parts begins or ends.
		const mayMakeFile = request.method === 'POST' || (request.method === 'PUT' && !uploadId)
		if (request.headers[`x-${kind}-forbid-overwrite`] === 'true' && mayMakeFile && objects.has(key))
			return refuse(409, 'FileAlreadyExists')
		// Completing and cancelling remove the upload, so a second try with the same id ends here.
		if (uploadId && !upload) return refuse(404, 'NoSuchUpload')
		const type = String(request.headers['content-type'] ?? '')

		if (request.method === 'PUT') {
			if (Number(request.headers['content-length'] ?? -1) !== request.body.length)
				return refuse(411, 'MissingContentLength')
			if (upload) upload.parts.set(Number(query.get('partNumber')), request.body)
			else objects.set(key, { bytes: request.body, type, storedAt: new Date() })
			return { headers: { etag: etagOf(request.body) } }
		}
		if (request.method === 'POST' && query.has('uploads')) {
			const id = `upload-${++lastUpload}`
			uploads.set(id, { key, type, parts: new Map() })
			return says('InitiateMultipartUploadResult', { UploadId: id })
		}
		if (request.method === 'POST' && upload) {
			const wanted = words.readParts(textOf(request))
			// A part counts if its number is known and its tag matches the stored bytes. The
			// quotes are stripped and put back, so a tag may come with or without them.
			const parts = wanted.map(({ number, etag }) => {
				const bytes = upload.parts.get(number)
				return bytes && etagOf(bytes) === `"${etag.replaceAll('"', '')}"` ? bytes : undefined
			})
			// Leaving out a stored part is refused as well: with parts 1, 2 and 3 stored, a list
			// of 1 and 2 has length 2 against 3.
			if (parts.includes(undefined) || parts.length !== upload.parts.size) return refuse(400, 'InvalidPart')
			// Joined in the order of the client's list, not by number.
			const bytes = Buffer.concat(parts as Uint8Array[])
			objects.set(upload.key, { bytes, type: upload.type, storedAt: new Date() })
			uploads.delete(uploadId!)
			return { ...says('CompleteMultipartUploadResult', { ETag: etagOf(bytes) }), headers: { etag: etagOf(bytes) } }
		}
		if (request.method === 'POST' && query.has('delete')) {
			const keys = words.readKeys(textOf(request))
			// A key that doesn't exist is reported as deleted too.
			for (const key of keys) objects.delete(key)
			return says('DeleteResult', { Deleted: keys.map((Key) => ({ Key })) })
		}
		if (request.method === 'DELETE' && upload) {
			uploads.delete(uploadId!)
			return { status: 204 }
		}
		if (key === '') return says('ListBucketResult', listPage([...objects], query))
		const object = objects.get(key)
		if (!object) return refuse(404, 'NoSuchKey')
		const isPoster = /snapshot/.test(request.path)
		return {
			headers: {
				'content-type': isPoster ? 'image/png' : object.type,
				'content-length': String(isPoster ? PICTURE.png.length : object.bytes.length),
				etag: etagOf(object.bytes),
				...(object.storedAt && { 'last-modified': object.storedAt.toUTCString() }),
			},
			body: request.method === 'HEAD' ? new Uint8Array() : isPoster ? PICTURE.png : object.bytes,
		}
	}

	// `answer` runs before `hangUp` is added, so a file whose answer gets lost is stored all the
	// same.
	const { url, ...server } = await startVendor((request) => ({
		...answer(request),
		...(manners.losesAnswer(request) && { hangUp: true }),
	}))
	const endpoint = url.replace('127.0.0.1', 'localhost')
	// Adds to `manners` itself rather than to a copy: `answer` reads `manners.misbehave` at each
	// request, so a function that a test sets on the returned bucket takes effect at once.
	return Object.assign(manners, {
		...server,
		refuse,
		service,
		objects,
		/** The uploads that were started, but neither finished nor cancelled. */
		uploads,
		/** The bucket's entry for the settings. */
		config: {
			kind,
			endpoint,
			region: kind === 'cos' ? 'ap-guangzhou' : 'cn-beijing',
			bucket: account.bucket,
			accessKeyId: account.accessKeyId,
			secretAccessKey: account.secret,
		},
	})
}

/**
 * Counts for the whole module, so two buckets started from it don't hand out the same id.
 */
let lastUpload = 0

const etagOf = (bytes: Uint8Array) => `"${createHash('md5').update(bytes).digest('hex')}"`

const textOf = ({ body }: VendorRequest) =>
	body instanceof Uint8Array ? Buffer.from(body).toString() : JSON.stringify(body)

/** Lists the objects after the cursor, sorted by key. With a delimiter only one level is listed, with its folders. */
function listPage(objects: [string, StoredObject][], query: URLSearchParams) {
	const prefix = query.get('prefix') ?? ''
	const after = query.get('marker') || query.get('continuation-token') || ''
	const limit = Number(query.get('max-keys') ?? 1000)
	const rows = new Map<string, object>()
	for (const [key, { bytes }] of objects.sort(([a], [b]) => (a < b ? -1 : 1))) {
		if (!key.startsWith(prefix)) continue
		const slash = query.get('delimiter') ? key.indexOf('/', prefix.length) : -1
		// With the prefix `a/` and a delimiter, `a/b/c.png` has its next slash at index 3 and
		// becomes the row `a/b/`.
		const row = slash < 0 ? key : key.slice(0, slash + 1)
		// Compares the row, not the key. After the cursor `a/b/`, the key `a/b/c.png` is greater
		// than the cursor, yet its folder was already on the last page.
		if (row <= after) continue
		// The map keeps one row for a folder, however many files it has, so a folder counts once
		// towards the limit.
		rows.set(
			row,
			slash < 0
				? { Key: key, Size: bytes.length, LastModified: '2026-01-02T03:04:05.000Z', ETag: etagOf(bytes) }
				: { Prefix: row },
		)
	}
	const page = [...rows].slice(0, limit)
	const isTruncated = rows.size > limit
	return {
		IsTruncated: isTruncated,
		...(isTruncated && { NextMarker: page.at(-1)![0], NextContinuationToken: page.at(-1)![0] }),
		Contents: page.map(([, row]) => row).filter((row) => 'Key' in row),
		CommonPrefixes: page.map(([, row]) => row).filter((row) => 'Prefix' in row),
	}
}

const escapeXml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
/**
 * One pass, so `&#38;lt;` becomes the text `&lt;` and isn't turned into `<`.
 */
const unescapeXml = (text: string) =>
	text.replace(/&(?:#(\d+)|(amp|lt|gt|quot|apos));/g, (_, code, name) =>
		code ? String.fromCharCode(code) : { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }[name as 'amp']!,
	)

/**
 * A list repeats its element: `Deleted` with the keys `a` and `b` becomes two `Deleted` elements,
 * each around one `Key`. An empty list writes nothing.
 */
function toXml(name: string, value: unknown): string {
	if (Array.isArray(value)) return value.map((one) => toXml(name, one)).join('')
	const inner =
		typeof value === 'object' && value !== null
			? Object.entries(value)
					.map(([name, one]) => toXml(name, one))
					.join('')
			: escapeXml(String(value))
	return `<${name}>${inner}</${name}>`
}

const XML_WORDS = {
	write: (name: string, value: object) => Buffer.from(`<?xml version="1.0" encoding="UTF-8"?>${toXml(name, value)}`),
	readKeys: (text: string) => [...text.matchAll(/<Key>(.*?)<\/Key>/gs)].map(([, key]) => unescapeXml(key!)),
	readParts: (text: string) =>
		[...text.matchAll(/<Part>(.*?)<\/Part>/gs)].map(([, part]) => ({
			number: Number(/<PartNumber>(\d+)</.exec(part!)?.[1]),
			etag: unescapeXml(/<ETag>(.*?)</s.exec(part!)?.[1] ?? ''),
		})),
}

const JSON_WORDS = {
	write: (_name: string, value: object) => value,
	readKeys: (text: string) => (JSON.parse(text).Objects as { Key: string }[]).map(({ Key }) => Key),
	readParts: (text: string) =>
		(JSON.parse(text).Parts as { PartNumber: number; ETag: string }[]).map((part) => ({
			number: part.PartNumber,
			etag: part.ETag,
		})),
}
