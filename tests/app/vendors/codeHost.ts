import { createHash } from 'node:crypto'
import { Readable } from 'node:stream'
import type { PluginManifest, RegistryEntry } from '../../../packages/shared'
import { type ZipEntry, zipOf } from '../../zipOf'
import { startVendor, type VendorAnswer, type VendorRequest } from './startVendor'

interface Release {
	/** "owner/name" */
	repo: string
	manifest: PluginManifest
	files?: Record<string, string | Uint8Array | ZipEntry>
	/** The manifest in the archive, if it differs from the one that the app was shown before. */
	packedManifest?: PluginManifest
	downloads?: number
}

const text = (body: string, status = 200): VendorAnswer => ({
	status,
	headers: { 'content-type': 'text/plain; charset=utf-8' },
	body: Buffer.from(body),
})

const notFound = text('Not Found', 404)

/** A body that never ends. */
export const endless = (): Readable =>
	Readable.from(
		(function* () {
			for (;;) yield Buffer.alloc(64 * 1024, ' ')
		})(),
	)

/**
 * Starts a host for the repositories of plugins, and a market that lists them. An app that is started with `env` uses
 * both. `misbehave` makes their answers slow, wrong or hostile.
 */
export async function startCodeHost() {
	/** The releases of each repository, the newest one last. */
	const releases = new Map<string, { tag: string; files: Map<string, Uint8Array>; downloads: number }[]>()
	const readmes = new Map<string, string>()
	const catalog: RegistryEntry[] = []
	const tricks: { path: RegExp; answer(): VendorAnswer }[] = []
	let questionsLeft = 60

	function answerApi(repo: string, { headers }: VendorRequest): VendorAnswer {
		if (!headers['user-agent']) return { status: 403, body: { message: 'Request forbidden by administrative rules' } }
		const limits = {
			'x-ratelimit-limit': '60',
			'x-ratelimit-remaining': String(Math.max(0, questionsLeft - 1)),
			'x-ratelimit-reset': String(Math.ceil(Date.now() / 1000) + 3600),
		}
		if (questionsLeft-- <= 0) return { status: 403, headers: limits, body: { message: 'API rate limit exceeded' } }
		const latest = releases.get(repo)?.at(-1)
		if (!latest) return { status: 404, headers: limits, body: { message: 'Not Found' } }
		const assets = [...latest.files.keys()].map((name) => ({ name, download_count: latest.downloads }))
		return { headers: limits, body: { tag_name: latest.tag, assets } }
	}

	function answerAsHost(request: VendorRequest): VendorAnswer {
		const { method, path } = request
		if (method !== 'GET') return notFound
		if (path === '/registry.json') return { body: { schema_version: 2, plugins: catalog } }
		const api = /^\/repos\/([^/]+\/[^/]+)\/releases\/latest$/.exec(path)
		if (api) return answerApi(api[1]!, request)
		const readme = /^\/([^/]+\/[^/]+)\/HEAD\/README\.md$/.exec(path)
		if (readme) return readmes.has(readme[1]!) ? text(readmes.get(readme[1]!)!) : text('404: Not Found', 404)
		const latest = /^\/([^/]+\/[^/]+)\/releases\/latest\/download\/([^/]+)$/.exec(path)
		if (latest) {
			const [, repo, name] = latest
			const tag = releases.get(repo!)?.at(-1)?.tag
			return tag ? { status: 302, headers: { location: `/${repo}/releases/download/${tag}/${name}` } } : notFound
		}
		const [, repo, tag, name] = /^\/([^/]+\/[^/]+)\/releases\/download\/([^/]+)\/([^/]+)$/.exec(path) ?? []
		const body = releases
			.get(repo!)
			?.find((release) => release.tag === tag)
			?.files.get(decodeURIComponent(name!))
		return body ? { headers: { 'content-type': 'application/octet-stream' }, body } : notFound
	}

	const vendor = await startVendor((request) => {
		const trick = tricks.find(({ path }) => path.test(request.path))
		return { ...answerAsHost(request), ...trick?.answer() }
	})

	/** Adds a release without listing it in the market. */
	function release({ repo, manifest, files, packedManifest = manifest, downloads = 0 }: Release) {
		const tag = `v${manifest.version}`
		const archive = zipOf({ 'manifest.json': JSON.stringify(packedManifest), ...files })
		const { id, version } = manifest
		const assets: [string, Uint8Array][] = [
			['manifest.json', Buffer.from(JSON.stringify(manifest))],
			[`${id}.zip`, archive],
			[`${id}-${version}.zip`, archive],
		]
		const earlier = releases.get(repo) ?? []
		releases.set(repo, [...earlier, { tag, files: new Map(assets), downloads }])
		return { tag, sha256: createHash('sha256').update(archive).digest('hex') }
	}

	return {
		...vendor,
		/** The environment variables for an app that uses this host. */
		env: { VELLORA_CODE_HOST_URL: vendor.url, VELLORA_MARKET_REGISTRY_URL: `${vendor.url}/registry.json` },
		/** The plugins in the market. Tests may change the list. */
		catalog,
		readmes,
		release,
		/** Adds a release and lists it in the market. With `isPinned` the market names exactly this release. */
		publish({ isPinned = false, ...published }: Release & { isPinned?: boolean }): void {
			const { id, name, author = 'Mei', description } = published.manifest
			const review = release(published)
			catalog.push({ id, name, author, description, repo: published.repo, ...(isPinned && review) })
		},
		/**
		 * Changes the answers for some paths until `behave` is called, for example to `{ status: 500 }` or `{ body:
		 * endless() }`.
		 */
		misbehave: (path: RegExp, answer: () => VendorAnswer) => void tricks.unshift({ path, answer }),
		behave: () => void tricks.splice(0),
		/** After this many requests the API refuses all others. */
		allowQuestions(count: number): void {
			questionsLeft = count
		},
	}
}
