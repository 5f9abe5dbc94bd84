import { verify } from 'node:crypto'
import * as z from 'zod'
import { Failure, reason } from '#shared'
import type { Feed } from '../../core/readPackage'
import type { UpdateChannel } from '../../core/updateSettings'

const Release = z.object({
	version: z.string().regex(/^\d+\.\d+\.\d+(-[0-9A-Za-z.-]+)?$/),
	/** Of the archive: relative to the feed, or whole. */
	url: z.string(),
	size: z.number().int().positive(),
	sha512: z.string(),
})
export type Release = z.infer<typeof Release>

/** The release stays a text here, so that the signature covers exactly what is read. */
const SignedRelease = z.object({ release: z.string(), signature: z.string() })

const REQUEST_TIMEOUT_MS = 15_000

export async function fetchLatestRelease({ url, publicKey }: Feed, channel: UpdateChannel): Promise<Release> {
	const feed = new URL(channel === 'beta' ? 'beta.json' : 'latest.json', `${url.replace(/\/+$/, '')}/`)
	const response = await fetch(feed, { cache: 'no-store', signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) })
	if (!response.ok) throw new Failure(reason('feedRefused', { status: response.status }))
	const { release, signature } = SignedRelease.parse(await response.json())
	if (!verify(null, Buffer.from(release), publicKey, Buffer.from(signature, 'base64'))) {
		throw new Failure(reason('feedNotSigned'))
	}
	const { url: archive, ...rest } = Release.parse(JSON.parse(release))
	return { ...rest, url: new URL(archive, feed).href }
}

export const isPreRelease = (version: string): boolean => version.includes('-')

/** By the rules of semantic versions: 1.2.0-beta.2 < 1.2.0-beta.10 < 1.2.0. */
export function isNewerVersion(candidate: string, current: string): boolean {
	const [core = '', pre] = splitVersion(candidate)
	const [currentCore = '', currentPre] = splitVersion(current)
	const order = compareParts(core, currentCore)
	if (order !== 0) return order > 0
	if (pre === undefined || currentPre === undefined) return pre === undefined && currentPre !== undefined
	return compareParts(pre, currentPre) > 0
}

function splitVersion(version: string): [core: string, pre?: string] {
	const dash = version.indexOf('-')
	return dash < 0 ? [version] : [version.slice(0, dash), version.slice(dash + 1)]
}

const compareParts = (left: string, right: string): number =>
	left.localeCompare(right, 'en', { numeric: true, sensitivity: 'variant' })
