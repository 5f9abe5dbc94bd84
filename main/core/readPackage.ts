import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import * as z from 'zod'

/** What a packaged build carries in `release.json`; a folder of source code has none and is never replaced. */
const Package = z.object({
	/** Holds `latest.json` and `beta.json`. */
	feedUrl: z.url(),
	/** The makers' Ed25519 key, in PEM form: nothing that it didn't sign is ever installed. */
	publicKey: z.string(),
})
export type Package = z.infer<typeof Package>

export function readPackage(appDir: string): Package | undefined {
	try {
		return Package.parse(JSON.parse(readFileSync(join(appDir, 'release.json'), 'utf8')))
	} catch {
		return undefined
	}
}
