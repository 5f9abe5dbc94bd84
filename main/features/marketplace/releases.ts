import { fewAtOnce, type PluginManifest, releaseManifestUrl } from '#shared'
import { parsePluginManifest } from '../plugins/manifest'
import { askMarket, assertOk } from './askMarket'
import { keepAnswers } from './keepAnswers'
import { reviewedTagOf } from './registry'

const MAX_MB = 1
/** Without an account, the API answers only 60 requests an hour. */
const API = 'https://api.github.com'
const RAW_FILES = 'https://raw.githubusercontent.com'
const PAUSE_MS = 60_000

/** These two limit how many requests run at once, because pages ask for all entries of a catalog together. */
const manifestInTurn = fewAtOnce(8)
const countInTurn = fewAtOnce(3)

const fetchManifest = keepAnswers(
	(url): Promise<PluginManifest | null> =>
		manifestInTurn(async () => {
			const { response, body } = await askMarket(url, { maxMb: MAX_MB })
			assertOk(response)
			return parsePluginManifest(JSON.parse(body.toString()))
		}),
	{ otherwise: null },
)

/** The manifest of the release that the user would install. */
export const fetchReleaseManifest = async (repo: string): Promise<PluginManifest | null> =>
	await fetchManifest(releaseManifestUrl({ repo, tag: await reviewedTagOf(repo) }))

export const fetchReadme = keepAnswers(
	async (repo): Promise<string | null> => {
		const { response, body } = await askMarket(`${RAW_FILES}/${repo}/HEAD/README.md`, { maxMb: MAX_MB })
		if (response.status === 404) return null
		assertOk(response)
		return body.toString()
	},
	{ otherwise: null },
)

let apiOpensAt = 0

/** How often the archives of the latest release were downloaded. */
export const fetchDownloadCount = keepAnswers(
	(repo) =>
		countInTurn(async () => {
			if (Date.now() < apiOpensAt) throw new Error('the code host answers again later')
			const url = `${API}/repos/${repo}/releases/latest`
			const headers = { Accept: 'application/vnd.github+json' }
			const { response, body } = await askMarket(url, { maxMb: MAX_MB, headers })
			if (response.status === 403 || response.status === 429) apiOpensAt = timeNamedBy(response)
			assertOk(response)
			return sumDownloads(JSON.parse(body.toString()))
		}),
	{ otherwise: 0 },
)

/** The time from which the API may be asked again after it has refused a request. */
function timeNamedBy({ headers }: Response): number {
	const seconds = Number(headers.get('retry-after'))
	if (seconds > 0) return Date.now() + seconds * 1000
	const reset = headers.get('x-ratelimit-remaining') === '0' && Number(headers.get('x-ratelimit-reset'))
	return reset ? reset * 1000 : Date.now() + PAUSE_MS
}

function sumDownloads(release: { assets?: { name?: unknown; download_count?: unknown }[] }): number {
	const counts = (release.assets ?? [])
		.filter(({ name }) => typeof name === 'string' && name.endsWith('.zip'))
		.map(({ download_count: count }) => (typeof count === 'number' && count > 0 ? count : 0))
	return counts.reduce((sum, count) => sum + count, 0)
}
