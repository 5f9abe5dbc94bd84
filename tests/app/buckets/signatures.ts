/*
 * Recomputes the signature a storage client should have sent and compares it with the one in the
 * request. `checkSignature` picks a check by storage kind and adds the parsed URL and the
 * service's time. That check finds the signing fields in the Authorization header or the query,
 * rebuilds the signed text, derives a key from the secret and hands the result to `verdict`. `cos`
 * has its own check; `tos` and `oss` share `checkV4` and differ in a `Scheme`. Nothing is stored
 * between calls, so the answer depends on the arguments alone.
 */
import { createHash, createHmac } from 'node:crypto'
import type { StorageKind } from '../../../packages/shared'
import type { VendorRequest } from '../vendors/startVendor'

export interface Account {
	accessKeyId: string
	secret: string
	bucket: string
}

export interface Refusal {
	code: string
	message?: string
}

/** The reason why a service refuses the request. `undefined` if this account has signed it, and at the right time. */
export const checkSignature = (
	kind: StorageKind,
	request: VendorRequest,
	account: Account,
	now: number,
): Refusal | undefined => CHECKS[kind]({ ...request, url: new URL(request.path, 'http://bucket'), now }, account)

/** A request with the time of the service's own clock. */
type SignedRequest = VendorRequest & { url: URL; now: number }
type Check = (request: SignedRequest, account: Account) => Refusal | undefined

const hmac = (algorithm: string, key: string | Buffer, text: string) => createHmac(algorithm, key).update(text).digest()
const hash = (algorithm: string, text: string) => createHash(algorithm).update(text).digest('hex')
/**
 * `encodeURIComponent` leaves `!'()*` as they are, but the signed text needs them escaped too:
 * `a(1)` becomes `a%281%29`.
 */
const encode = (text: string) =>
	encodeURIComponent(text).replace(/[!'()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`)
const encodePath = (path: string) => path.split('/').map(encode).join('/')

const queryText = (entries: [string, string][]) =>
	entries
		.sort(([a], [b]) => (a < b ? -1 : 1))
		.map(([name, value]) => `${encode(name)}=${encode(value)}`)
		.join('&')

/** Parses a time such as `20261231T235959Z`. */
const parseTime = (text: string) =>
	Date.parse(text.replace(/^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/, '$1-$2-$3T$4:$5:$6Z'))

const MOST_SKEW_MS = 15 * 60_000

const TOO_SKEWED: Refusal = {
	code: 'RequestTimeTooSkewed',
	message: 'The difference between the request time and the current time is too large.',
}

interface Signed {
	signature: string | undefined
	expected: string
	from: number
	until: number
}

/**
 * The signature is compared first, so a wrong one is reported as such even when the time is off as
 * well. A request may start up to 15 minutes ahead of the service's clock, but gets no such grace
 * at its end.
 */
function verdict({ signature, expected, from, until }: Signed, now: number): Refusal | undefined {
	if (signature !== expected) return { code: 'SignatureDoesNotMatch' }
	if (from - MOST_SKEW_MS > now) return TOO_SKEWED
	return until < now ? { code: 'AccessDenied', message: 'Request has expired' } : undefined
}

const checkCos: Check = ({ method, url, headers, now }, { accessKeyId, secret }) => {
	const sent = headers.authorization ? new URLSearchParams(headers.authorization) : url.searchParams
	const listed = (name: string) => (sent.get(name) ?? '').split(';').filter(Boolean)
	if (sent.get('q-ak') !== accessKeyId) return { code: 'InvalidAccessKeyId' }
	const signTime = sent.get('q-sign-time') ?? ''
	const query = new Map([...url.searchParams].map(([name, value]) => [name.toLowerCase(), value]))
	const pairs = (names: string[], find: (name: string) => string | undefined) =>
		names.map((name) => `${name}=${encode(find(decodeURIComponent(name)) ?? '')}`).join('&')
	const signed = [
		method.toLowerCase(),
		decodeURIComponent(url.pathname),
		pairs(listed('q-url-param-list'), (name) => query.get(name)),
		pairs(listed('q-header-list'), (name) => headers[name] as string),
		'',
	].join('\n')
	// The secret doesn't sign the text itself: it signs the key time, and the hex text of that
	// result is the key for the second HMAC.
	const key = hmac('sha1', secret, sent.get('q-key-time') ?? '').toString('hex')
	const expected = hmac('sha1', key, `sha1\n${signTime}\n${hash('sha1', signed)}\n`).toString('hex')
	// `1000;2000` in seconds gives 1000000 and 2000000 in milliseconds.
	const [from = 0, until = 0] = signTime.split(';').map((seconds) => Number(seconds) * 1000)
	return verdict({ signature: sent.get('q-signature') ?? undefined, expected, from, until }, now)
}

/** What differs between the two services that sign in nearly the same way. */
interface Scheme {
	algorithm: string
	/** What is put before the secret. */
	prefix: string
	header: string
	canonicalPath(path: string, bucket: string): string
	/** The signed headers, one a line, followed by their names. */
	canonicalHeaders(request: SignedRequest, names: string[]): string
	/** What is written after the name of a query parameter without a value. */
	bare: string
	/** The service refuses a request if one of its own headers, such as `x-tos-date`, isn't signed. */
	signsEachHeader: boolean
}

const checkV4 =
	({ algorithm, prefix, header, canonicalPath, canonicalHeaders, bare, signsEachHeader }: Scheme): Check =>
	(request, { accessKeyId, secret, bucket }) => {
		const { method, url, headers, now } = request
		const query = new Map([...url.searchParams].map(([name, value]) => [name.toLowerCase(), value]))
		const stated = new Map(
			(headers.authorization ?? '')
				.replace(`${algorithm} `, '')
				.split(/,\s*/)
				.map((part) => [part.slice(0, part.indexOf('=')).toLowerCase(), part.slice(part.indexOf('=') + 1)]),
		)
		// Lets one check serve both forms: the header's `Signature=…` is stored as `signature`,
		// and a signed URL has it as `x-tos-signature` or `x-oss-signature`.
		const find = (name: string) => stated.get(name) ?? query.get(`${header}-${name}`) ?? ''
		const [id, day = '', region = '', product = '', end = ''] = find('credential').split('/')
		if (id !== accessKeyId) return { code: 'InvalidAccessKeyId' }
		const date = (headers[`${header}-date`] as string) ?? query.get(`${header}-date`) ?? ''
		// The signature can't cover itself, so it's left out of the text it's made from.
		const entries = [...url.searchParams].filter(([name]) => name.toLowerCase() !== `${header}-signature`)
		const names = find('signedheaders')
		const unsigned = Object.keys(headers).filter((name) => name.startsWith(`${header}-`) && !names.includes(name))
		if (signsEachHeader && unsigned.length > 0) return { code: 'AccessDenied', message: `${unsigned} must be signed` }
		// `encode` turns a `=` inside a value into `%3D`, so the pattern below meets just the `=`
		// of a parameter without a value: `uploads=` stays so for `tos` and becomes `uploads` for
		// `oss`.
		const canonical = [
			method,
			canonicalPath(decodeURIComponent(url.pathname), bucket),
			queryText(entries).replace(/=(?=&|$)/g, bare),
			canonicalHeaders(request, names.split(';')),
			names,
			'UNSIGNED-PAYLOAD',
		].join('\n')
		const scope = [day, region, product, end].join('/')
		const key = [day, region, product, end].reduce<string | Buffer>(
			(key, part) => hmac('sha256', key, part),
			prefix + secret,
		)
		const expected = hmac('sha256', key, [algorithm, date, scope, hash('sha256', canonical)].join('\n')).toString('hex')
		const from = parseTime(date)
		const lifetimeSec = query.get(`${header}-expires`)
		// Without a lifetime the date may be off by 15 minutes either way. With one, `verdict`
		// judges the start and the end: 900 seconds from 12:00:00 end at 12:15:00.
		if (!lifetimeSec && Math.abs(now - from) > MOST_SKEW_MS) return TOO_SKEWED
		const until = lifetimeSec ? from + Number(lifetimeSec) * 1000 : Number.POSITIVE_INFINITY
		return verdict({ signature: find('signature'), expected, from, until }, now)
	}

/**
 * A new `StorageKind` won't compile until it has a check here.
 */
const CHECKS: Record<StorageKind, Check> = {
	cos: checkCos,
	tos: checkV4({
		algorithm: 'TOS4-HMAC-SHA256',
		prefix: '',
		header: 'x-tos',
		canonicalPath: encodePath,
		canonicalHeaders: ({ headers, url }, names) =>
			`${names.map((name) => `${name}:${headers[name] ?? url.searchParams.get('X-Tos-Date')}`).join('\n')}\n`,
		bare: '=',
		signsEachHeader: true,
	}),
	oss: checkV4({
		algorithm: 'OSS4-HMAC-SHA256',
		prefix: 'aliyun_v4',
		header: 'x-oss',
		canonicalPath: (path, bucket) => encodePath(`/${bucket}${path}`),
		// Takes the headers from the request rather than from the list of names, so an extra
		// `x-oss-` header that the client didn't sign changes the text and the signature no longer
		// matches.
		canonicalHeaders: ({ headers }) =>
			Object.keys(headers)
				.filter((name) => /^(content-(type|md5)|x-oss-.*)$/.test(name))
				.sort()
				.map((name) => `${name}:${headers[name]}\n`)
				.join(''),
		bare: '',
		signsEachHeader: false,
	}),
}
