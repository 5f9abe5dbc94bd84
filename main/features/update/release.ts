import { verify } from 'node:crypto'
import * as z from 'zod'
import { Failure, reason } from '#shared'
import type { Feed } from '../../core/readPackage'
import type { UpdateChannel } from '../../core/updateSettings'
import { VERSION } from './versions'

const Release = z.object({
	version: z.string().regex(VERSION),
	/** The address of the archive, which may be relative to the feed. */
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
	const { release, signature } = readSigned(await response.text())
	if (!verify(null, Buffer.from(release), publicKey, Buffer.from(signature, 'base64'))) {
		throw new Failure(reason('feedNotSigned'))
	}
	const { url: archive, ...rest } = Release.parse(JSON.parse(release))
	return { ...rest, url: new URL(archive, feed).href }
}

function readSigned(text: string): z.infer<typeof SignedRelease> {
	try {
		return SignedRelease.parse(JSON.parse(text))
	} catch (cause) {
		// The answer may be the sign-in page of a Wi-Fi network.
		throw new Failure(reason('feedNotSigned'), { cause })
	}
}
