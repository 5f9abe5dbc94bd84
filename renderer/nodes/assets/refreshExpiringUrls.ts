import type { CanvasNode, NodeData } from '#shared'
import { useCanvas } from '../../canvas/store'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { textOf, textsOf } from '../nodeFields'

const REFRESH_WINDOW_MS = 3_600_000
const CHECK_INTERVAL_MS = 60_000
const MOST_KEYS_A_CALL = 200

const URL_KEYS = ['imageUrl', 'videoUrl', 'audioUrl'] as const
/** Library nodes keep addresses among their ids. */
const LIST_KEYS = ['assetUrls', 'fileIds', 'refFileIds'] as const

/** Does the address lead to that file of a bucket, whatever signs it and whichever host serves it? */
function leadsTo(address: unknown, key: string): boolean {
	if (typeof address !== 'string' || !/^https?:/i.test(address) || !URL.canParse(address)) return false
	try {
		return decodeURIComponent(new URL(address).pathname).endsWith(`/${key}`)
	} catch {
		return false
	}
}

const addressesOf = (data: NodeData): unknown[] => [
	...URL_KEYS.map((key) => data[key]),
	...LIST_KEYS.flatMap((key) => textsOf(data[key])),
]

/** The file in the bucket that the node came from, and those that were put into it before. */
function keysOf({ data = {} }: CanvasNode): string[] {
	const key = textOf(data.storageKey)
	if (!key) return []
	const addresses = addressesOf(data)
	const keys = new Set([key, ...textsOf(data.fileIds)])
	return [...keys].filter((key) => addresses.some((address) => leadsTo(address, key)))
}

const endsSoon = ({ data }: CanvasNode): boolean => {
	const end = data?.urlExpiresAt
	return end !== null && !(typeof end === 'number' && end > Date.now() + REFRESH_WINDOW_MS)
}

/** Everywhere in the node where the old address stands. What was generated since stays. */
function withUrl(node: CanvasNode, key: string, url: string, urlExpiresAt: number | null): CanvasNode {
	const data = { ...node.data, urlExpiresAt }
	const renewed = (address: unknown) => (leadsTo(address, key) ? url : address)
	for (const name of URL_KEYS) if (data[name]) data[name] = renewed(data[name])
	for (const name of LIST_KEYS) if (Array.isArray(data[name])) data[name] = data[name].map(renewed)
	return { ...node, data }
}

/** Has the addresses signed again that end within the hour, or of which nobody knows when. */
export async function refreshExpiringUrls(nodes: readonly CanvasNode[]): Promise<void> {
	const buckets = new Map<string, Map<string, string[]>>()
	for (const node of nodes) {
		if (!node.data?.storageKey || !endsSoon(node)) continue
		const configId = textOf(node.data.storageConfigId) ?? ''
		const nodesByKey = buckets.get(configId) ?? new Map<string, string[]>()
		buckets.set(configId, nodesByKey)
		for (const key of keysOf(node)) nodesByKey.set(key, [...(nodesByKey.get(key) ?? []), node.id])
	}
	for (const [configId, nodesByKey] of buckets) {
		const keys = [...nodesByKey.keys()]
		for (let first = 0; first < keys.length; first += MOST_KEYS_A_CALL) {
			const request = { keys: keys.slice(first, first + MOST_KEYS_A_CALL), ...(configId && { configId }) }
			// Without its bucket a node keeps what it has; it is tried again.
			const signed = await ipcClient.storage.signGetMany.invoke(request).catch(() => undefined)
			for (const [key, url] of Object.entries(signed?.urls ?? {})) {
				for (const id of nodesByKey.get(key) ?? []) amendNode(id, (node) => withUrl(node, key, url, signed!.expiresAt))
			}
		}
	}
}

/** Keeps the files of buckets in sight, as long as the canvas is open. The returned function ends that. */
export function followExpiringUrls(): () => void {
	let isRefreshing = false
	/** What was tried in vain waits for the clock. */
	let tried = new WeakSet<CanvasNode>()
	const refresh = async () => {
		if (isRefreshing) return
		const nodes = useCanvas
			.getState()
			.nodes.filter((node) => node.data?.storageKey && endsSoon(node) && !tried.has(node))
		if (nodes.length === 0) return
		isRefreshing = true
		for (const node of nodes) tried.add(node)
		await refreshExpiringUrls(nodes)
		isRefreshing = false
		void refresh()
	}
	void refresh()
	const stopWatching = useCanvas.subscribe((now, before) => now.nodes !== before.nodes && void refresh())
	const timer = setInterval(() => {
		tried = new WeakSet()
		void refresh()
	}, CHECK_INTERVAL_MS)
	return () => {
		stopWatching()
		clearInterval(timer)
	}
}
