import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto'
import { createReadStream, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { create } from 'tar'
import { runnerImport } from 'vite'
import { root } from '../setup.mjs'
import { openToAll } from './appFolder.mjs'

/** A feed names one archive, so each kind of computer has its own. */
const SYSTEM = `${process.platform}-${process.arch}`

/** Where updates come from, and what signs them. Nothing where the makers haven't said. */
export function findFeed({ VELLORA_FEED_URL: address, VELLORA_RELEASE_KEY: keyFile }) {
	if (!address || !keyFile) return undefined
	// An app that can't read its address takes itself for source code.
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

/** Writes what belongs at the feed's address: the archive, and the files that offer it. */
export async function writeFeed({ feed, version, folder, makeApp, isQuick }) {
	const channels = await findChannels(feed, version)
	const files = join(folder, 'feed', SYSTEM)
	// Nobody may put an earlier release there again.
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

/** Whoever is on beta reads nothing else, so a stable version goes there too, unless a newer one stands there. */
async function findChannels({ url }, version) {
	const { module } = await runnerImport(join(root, 'main/features/update/versions.ts'))
	if (module.isPreRelease(version)) return ['beta']
	const response = await fetch(`${url}/beta.json`, { signal: AbortSignal.timeout(30_000) }).catch((cause) => {
		throw new Error(`${url}/beta.json can't be reached: it may hold a newer version`, { cause })
	})
	// Some servers call what is missing forbidden.
	if ([403, 404].includes(response.status)) return ['latest', 'beta']
	if (!response.ok) throw new Error(`${url}/beta.json can't be read (${response.status}): it may hold a newer version`)
	const there = JSON.parse((await response.json()).release).version
	return module.isNewerVersion(there, version) ? ['latest'] : ['latest', 'beta']
}
