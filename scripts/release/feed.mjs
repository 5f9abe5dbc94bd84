import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto'
import { createReadStream, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { create } from 'tar'
import { runnerImport } from 'vite'
import { root } from '../setup.mjs'
import { openToAll } from './appFolder.mjs'

/** Each kind of computer has a feed of its own, because a feed offers only one archive. */
const SYSTEM = `${process.platform}-${process.arch}`

/** The update address and the key that signs releases. `undefined` if one of the two variables isn't set. */
export function findFeed({ VELLORA_FEED_URL: address, VELLORA_RELEASE_KEY: keyFile }) {
	if (!address || !keyFile) return undefined
	// With an invalid address the app can't read its `release.json`, and then behaves as if it ran from source code.
	if (!/^https?:/.test(address) || !URL.canParse(address)) {
		throw new Error(`VELLORA_FEED_URL has to begin with https://, and is “${address}”`)
	}
	const privateKey = readKey(keyFile)
	const publicKey = createPublicKey(privateKey).export({ type: 'spki', format: 'pem' })
	return { url: `${address.replace(/\/+$/, '')}/${SYSTEM}`, publicKey, privateKey }
}

function readKey(file) {
	try {
		const key = createPrivateKey(readFileSync(file))
		if (key.asymmetricKeyType === 'ed25519') return key
	} catch (cause) {
		throw new Error(`VELLORA_RELEASE_KEY: there is no private key to read in ${file}`, { cause })
	}
	throw new Error(`VELLORA_RELEASE_KEY: ${file} holds no Ed25519 key`)
}

/** Writes the files that have to be uploaded to the update address: the archive, and one file for each channel. */
export async function writeFeed({ feed, version, folder, makeApp, isQuick }) {
	const channels = await findChannels(feed, version)
	const files = join(folder, 'feed', SYSTEM)
	// Otherwise the files of an earlier release would be uploaded again.
	rmSync(files, { recursive: true, force: true })
	mkdirSync(files, { recursive: true })
	const name = `vellora-${version}.tar.gz`
	const archive = join(files, name)
	const stage = mkdtempSync(join(tmpdir(), 'vellora-feed-'))
	try {
		makeApp(stage)
		await create({ cwd: stage, file: archive, gzip: { level: isQuick ? 1 : 9 }, portable: true }, ['.'])
	} finally {
		rmSync(stage, { recursive: true })
	}
	const hash = createHash('sha512')
	await pipeline(createReadStream(archive), hash)
	const release = JSON.stringify({
		version,
		url: name,
		size: statSync(archive).size,
		sha512: hash.digest('base64'),
	})
	const signature = sign(null, Buffer.from(release), feed.privateKey).toString('base64')
	for (const channel of channels) writeFileSync(join(files, `${channel}.json`), JSON.stringify({ release, signature }))
	openToAll(join(folder, 'feed'))
	return join(folder, 'feed')
}

/**
 * The channels on which to offer the version. Apps on the beta channel read nothing else, so stable versions are
 * offered there too, unless a newer beta is there.
 */
async function findChannels({ url }, version) {
	const { module } = await runnerImport(join(root, 'main/features/update/versions.ts'))
	if (module.isPreRelease(version)) return ['beta']
	const response = await fetch(`${url}/beta.json`, { signal: AbortSignal.timeout(30_000) }).catch((cause) => {
		throw new Error(`${url}/beta.json can't be reached: it may hold a newer version`, { cause })
	})
	// Some servers answer with 403 if a file doesn't exist.
	if ([403, 404].includes(response.status)) return ['latest', 'beta']
	if (!response.ok) throw new Error(`${url}/beta.json can't be read (${response.status}): it may hold a newer version`)
	const there = JSON.parse((await response.json()).release).version
	return module.isNewerVersion(there, version) ? ['latest'] : ['latest', 'beta']
}
