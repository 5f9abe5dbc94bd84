import type { CanvasNode, NodeData } from '#shared'
import { useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { onPush } from '../../core/pageBridge'
import { textOf, textsOf } from '../nodeFields'

const REFRESH_WINDOW_MS = 3_600_000
const CHECK_INTERVAL_MS = 60_000
const MOST_FILES_A_CALL = 200

const URL_KEYS = ['imageUrl', 'videoUrl', 'audioUrl'] as const
/** `refFileIds` holds URLs, and so does the `fileIds` of a library node. */
const LIST_KEYS = ['assetUrls', 'fileIds', 'refFileIds'] as const

type RenewedUrls = Awaited<ReturnType<typeof ipcClient.storage.renewUrls.invoke>>
type ShownFile = Parameters<typeof ipcClient.storage.renewUrls.invoke>[0][number]

const isWebAddress = (url: string): boolean => /^https?:\/\//i.test(url) && URL.canParse(url)

const endsSoon = ({ data }: Pick<CanvasNode, 'data'>): boolean => {
	const end = data?.urlExpiresAt
	return end !== null && !(typeof end === 'number' && end > Date.now() + REFRESH_WINDOW_MS)
}

function filesOf(node: Pick<CanvasNode, 'data'>): ShownFile[] {
	const data = node.data ?? {}
	const addresses = [...URL_KEYS.map((key) => textOf(data[key])), ...LIST_KEYS.flatMap((key) => textsOf(data[key]))]
	const source = { key: textOf(data.storageKey), configId: textOf(data.storageConfigId), endsSoon: endsSoon(node) }
	return [...new Set(addresses)].flatMap((url) => (url && isWebAddress(url) ? { url, ...source } : []))
}

/** Replaces the renewed URLs in `URL_KEYS` and `LIST_KEYS`. URLs that came into the node meanwhile stay. */
function withUrls(node: CanvasNode, renewed: RenewedUrls): CanvasNode {
	const files = filesOf(node).flatMap(({ url }) => renewed[url] ?? [])
	if (files.length === 0) return node
	const data: NodeData = { ...node.data }
	const renew = (address: unknown) => renewed[String(address)]?.url ?? address
	for (const name of URL_KEYS) if (data[name]) data[name] = renew(data[name])
	for (const name of LIST_KEYS) if (Array.isArray(data[name])) data[name] = data[name].map(renew)
	const ends = [...files.map(({ expiresAt }) => expiresAt), endsSoon(node) ? null : node.data?.urlExpiresAt]
	return { ...node, data: { ...data, urlExpiresAt: firstEnd(ends) } }
}

/** The earliest of several expiry times, because a node stores one for all its URLs. `null` if there is none. */
export function firstEnd(ends: readonly unknown[]): number | null {
	const known = ends.filter((end) => typeof end === 'number')
	return known.length > 0 ? Math.min(...known) : null
}

/**
 * Renews URLs of the user's buckets that expire within an hour or at an unknown time. URLs that stopped working because
 * the user changed the bucket's settings are renewed too.
 */
export async function refreshExpiringUrls(nodes: readonly CanvasNode[]): Promise<void> {
	/** Keyed by host. Each host has requests of its own, because one that doesn't answer would delay the others. */
	const hosts = new Map<string, { nodeId: string; file: ShownFile }[]>()
	for (const { id: nodeId, ...node } of nodes) {
		for (const file of filesOf(node)) {
			const { host } = new URL(file.url)
			const files = hosts.get(host) ?? []
			files.push({ nodeId, file })
			hosts.set(host, files)
		}
	}
	const renew = async (files: { nodeId: string; file: ShownFile }[]) => {
		for (let first = 0; first < files.length; first += MOST_FILES_A_CALL) {
			const some = files.slice(first, first + MOST_FILES_A_CALL)
			// If the bucket can't be reached, the nodes keep their URLs until the next try.
			const renewed = await ipcClient.storage.renewUrls.invoke(some.map(({ file }) => file)).catch(() => ({}))
			for (const id of new Set(some.map(({ nodeId }) => nodeId))) amendNode(id, (node) => withUrls(node, renewed))
		}
	}
	await Promise.all([...hosts.values()].map(renew))
}

/** Renews the URLs of files in buckets until the returned function is called. */
export function followExpiringUrls(): () => void {
	let isRefreshing = false
	/** The nodes that were tried. Emptied every `CHECK_INTERVAL_MS`, because renewing their URLs may have failed. */
	let tried = new WeakSet<CanvasNode>()
	/** The ids of nodes that were checked since the last `startOver`. */
	let checked = new Set<string>()
	const refresh = async () => {
		if (isRefreshing) return
		const nodes = useCanvas
			.getState()
			.nodes.filter((node) => node.data?.storageKey && (endsSoon(node) ? !tried.has(node) : !checked.has(node.id)))
		if (nodes.length === 0) return
		isRefreshing = true
		for (const node of nodes) {
			tried.add(node)
			checked.add(node.id)
		}
		await refreshExpiringUrls(nodes)
		isRefreshing = false
		void refresh()
	}
	const startOver = () => {
		tried = new WeakSet()
		checked = new Set()
		void refresh()
	}
	void refresh()
	const stops = [
		useCanvas.subscribe((now, before) => now.nodes !== before.nodes && void refresh()),
		onPush('storage:changed', startOver),
	]
	window.addEventListener('online', startOver)
	const timer = setInterval(() => {
		tried = new WeakSet()
		void refresh()
	}, CHECK_INTERVAL_MS)
	return () => {
		for (const stop of stops) stop()
		window.removeEventListener('online', startOver)
		clearInterval(timer)
	}
}
