import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import * as z from 'zod'

/** The source of updates. All releases there are signed, and made for this operating system and processor. */
const Feed = z.object({
	/** Holds `latest.json` and `beta.json`. */
	url: z.url(),
	/** The public Ed25519 key of the releases, in PEM form. An update that is signed with another key isn't installed. */
	publicKey: z.string(),
})
export type Feed = z.infer<typeof Feed>

/** What a packaged build carries in `release.json`; a folder of source code has none and is never updated. */
const Package = z.object({
	/** Without it, people install new versions by hand. */
	feed: Feed.optional(),
})
export type Package = z.infer<typeof Package>

export function readPackage(appDir: string): Package | undefined {
	try {
		return Package.parse(JSON.parse(readFileSync(join(appDir, 'release.json'), 'utf8')))
	} catch {
		return undefined
	}
}
