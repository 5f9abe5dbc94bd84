/*
 * Makes the installable package for the system it runs on and, if an update feed is configured,
 * the files to upload for it. Setup comes first, then the checks of changelog and feed settings,
 * then the build. Feed and package both receive `makeApp`, and call it with the folder they want
 * filled.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { buildWhenStale, root, setUp } from './setup.mjs'

const { values } = parseArgs({
	options: {
		folder: { type: 'string', default: join(root, 'release') },
		/** Makes the package quicker, but larger. */
		quick: { type: 'boolean', default: false },
	},
})

await setUp()
const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const { folder, quick: isQuick } = values
const changelog = JSON.parse(readFileSync(join(root, 'main/local-web/changelog.json'), 'utf8'))
if (!changelog.some((entry) => entry.version === version)) {
	console.error(`People would not learn what is new: give ${version} its lines in main/local-web/changelog.json.`)
	process.exit(1)
}
mkdirSync(folder, { recursive: true })

/**
 * Imported only here, because static imports would load before `setUp()` has run, and these
 * modules load packages such as `sharp`, `tar` and `vite`.
 */
const { makeAppFolder } = await import('./release/appFolder.mjs')
const { makeMacArchive, makeWindowsArchive } = await import('./release/archives.mjs')
const { makeDebianPackage } = await import('./release/debian.mjs')
const { findFeed, writeFeed } = await import('./release/feed.mjs')
/**
 * Throws on a malformed address or unreadable key, so before the build.
 */
const feed = findFeed(process.env)
await buildWhenStale()
/**
 * The private key is left out, since this object is written to the app's `release.json`.
 */
const makeApp = (path) => makeAppFolder(path, feed ? { feed: { url: feed.url, publicKey: feed.publicKey } } : {})
const make = { darwin: makeMacArchive, win32: makeWindowsArchive }[process.platform] ?? makeDebianPackage
// The feed is written first, because that fails at once if the update address can't be reached.
if (feed) console.log(`To put at the feed's address: ${await writeFeed({ feed, version, folder, makeApp, isQuick })}`)
console.log(`To install: ${await make({ version, folder, makeApp, isQuick })}`)
if (!feed)
	console.log(
		'It does not update itself: that takes VELLORA_FEED_URL and VELLORA_RELEASE_KEY, as CONTRIBUTING.md says.',
	)
