import * as z from 'zod'
import type { RegistryEntry } from '#shared'
import { isPluginFolderId } from '../plugins/manifest'
import { askMarket, assertOk } from './askMarket'
import { keepAnswers } from './keepAnswers'

const MAX_MB = 20

const name = z.string().trim().min(1).max(100)

export const repository = z
	.string()
	.regex(/^(?!\.{1,2}\/)[\w.-]+\/(?!\.{1,2}$)[\w.-]+$/, 'repo must be owner/name')
	.max(200)

const registryEntry = z
	.object({
		id: z.string().max(64).refine(isPluginFolderId, 'id must be a safe single path segment'),
		name,
		author: name,
		repo: repository,
		description: z.string().trim().max(200).optional(),
		tag: z
			.string()
			.regex(/^v\d+\.\d+\.\d+$/, 'tag must be vX.Y.Z')
			.optional(),
		sha256: z
			.string()
			.regex(/^[\da-f]{64}$/, 'sha256 must be 64 lowercase hex chars')
			.optional(),
	})
	.refine(
		({ tag, sha256 }) => (tag === undefined) === (sha256 === undefined),
		'tag and sha256 must both be present (pinned) or both absent (latest)',
	)
const registry = z.object({ schema_version: z.literal(2), plugins: z.array(registryEntry) })

/** The last catalog that was loaded, even if it is old, because the user still sees its releases. */
let catalog: RegistryEntry[] | undefined

const fetchRegistry = keepAnswers(
	async (url): Promise<RegistryEntry[]> => {
		const { response, body } = await askMarket(url, { maxMb: MAX_MB, isUrgent: true })
		assertOk(response)
		catalog = registry.parse(JSON.parse(body.toString())).plugins
		return catalog
	},
	{ otherwise: [] },
)

/** The catalog is empty unless `VELLORA_MARKET_REGISTRY_URL` names one, because none is built in. */
export const fetchMarketplaceRegistry = async (): Promise<RegistryEntry[]> => {
	const url = process.env.VELLORA_MARKET_REGISTRY_URL
	return url ? await fetchRegistry(url) : []
}

/** The release that the catalog names for a repository; undefined for the latest one. */
export const reviewedTagOf = async (repo: string): Promise<string | undefined> =>
	(catalog ?? (await fetchMarketplaceRegistry())).find((entry) => entry.repo === repo)?.tag
