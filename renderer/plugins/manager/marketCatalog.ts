import { create } from 'zustand'
import { errorText, fewAtOnce, isReason, type PluginManifest, type RegistryEntry, releaseZipUrl } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { refreshPlugins } from './installedPlugins'

const { installFromUrl } = ipcClient.plugins

interface Market {
	/** In the order of the catalog. */
	entries: readonly RegistryEntry[]
	isLoading: boolean
	/** The manifest of each entry's release, by entry id. `null` if it couldn't be read, missing until it has arrived. */
	releases: Readonly<Record<string, PluginManifest | null>>
	downloads: Readonly<Record<string, number>>
	/** The running installations, by entry id. A failed one stays here with its `error`. */
	installs: Readonly<Record<string, { error?: string }>>
}

/** Shared by the themes tab and the market tab. */
export const useMarket = create<Market>(() => ({
	entries: [],
	isLoading: false,
	releases: {},
	downloads: {},
	installs: {},
}))

/** Loads the market's entries, with their releases and download counts, as far as they aren't known yet. */
export async function loadMarket(): Promise<void> {
	const { list, releaseManifest, downloadCount } = ipcClient.marketplace
	if (useMarket.getState().isLoading) return
	if (useMarket.getState().entries.length === 0) {
		useMarket.setState({ isLoading: true })
		const entries = await list.invoke().catch((error) => {
			console.error('[market] list failed:', error)
			return []
		})
		useMarket.setState({ entries, isLoading: false })
	}
	const { entries, releases, downloads } = useMarket.getState()
	for (const { id, repo } of entries) {
		if (!releases[id]) void readInto('releases', id, async () => withFewCategories(await releaseManifest.invoke(repo)))
		if (!downloads[id]) void readInto('downloads', id, () => downloadCount.invoke(repo))
	}
}

const MAX_CATEGORIES = 5
const MAX_CATEGORY_LENGTH = 24

/** Removes overlong and surplus categories, because the categories of all entries share one row. */
function withFewCategories(release: PluginManifest | null): PluginManifest | null {
	const categories = release?.categories?.filter(({ length }) => length <= MAX_CATEGORY_LENGTH)
	return release && { ...release, categories: categories?.slice(0, MAX_CATEGORIES) }
}

const OTHERWISE = { releases: null, downloads: 0 }
type Fact = keyof typeof OTHERWISE

/** Only a few requests run at once, because a market may have thousands of entries. */
const inTurn = { releases: fewAtOnce(8), downloads: fewAtOnce(8) }
const underWay = new Set<string>()
const SHOW_DELAY_MS = 100
let arrived: Pick<Market, Fact> | undefined

async function readInto<Name extends Fact>(
	name: Name,
	id: string,
	ask: () => Promise<Market[Name][string]>,
): Promise<void> {
	const question = `${name} ${id}`
	if (underWay.has(question)) return
	underWay.add(question)
	const answer = await inTurn[name](ask).catch(() => OTHERWISE[name])
	underWay.delete(question)
	if (!arrived) {
		arrived = { releases: {}, downloads: {} }
		setTimeout(showArrived, SHOW_DELAY_MS)
	}
	Object.assign(arrived[name], { [id]: answer })
}

/**
 * Stores all answers that have arrived meanwhile in one step, because each change makes the page go through the whole
 * list.
 */
function showArrived(): void {
	const { releases, downloads } = useMarket.getState()
	useMarket.setState({
		releases: { ...releases, ...arrived?.releases },
		downloads: { ...downloads, ...arrived?.downloads },
	})
	arrived = undefined
}

const setInstall = (id: string, install: Market['installs'][string] | undefined): void =>
	useMarket.setState(({ installs: { [id]: _, ...others } }) => ({
		installs: install ? { ...others, [id]: install } : others,
	}))

export const isInstalling = (install: Market['installs'][string] | undefined): boolean =>
	install !== undefined && install.error === undefined

/**
 * Installs an entry. With `allowUpgrade` it may replace the installed plugin with the same id. `shown` is what the user
 * was told about the plugin.
 */
export async function installEntry(
	entry: RegistryEntry,
	{ shown, allowUpgrade }: Required<Pick<Parameters<typeof installFromUrl.invoke>[0], 'shown' | 'allowUpgrade'>>,
): Promise<void> {
	const { id, sha256 } = entry
	setInstall(id, {})
	try {
		const url = releaseZipUrl(entry)
		await installFromUrl.invoke({ url, allowUpgrade, verifySha256: sha256, shown })
		setInstall(id, undefined)
		refreshPlugins()
	} catch (error) {
		setInstall(id, isReason(error, 'installCancelled') ? undefined : { error: errorText(error) })
	}
}
