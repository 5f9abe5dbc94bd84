/*
 * Turns two versions of a list into the events that lead from one to the other. Records are paired
 * by id, and each kind has its own test for whether a pair differs. Fields outside the lists
 * below, such as a node's `parentId`, cause no update event.
 */
import type { CanvasEdge, CanvasNode, Layer } from '#shared'
import type { CanvasEvent } from './eventBus'

export type EventWithValue = [event: CanvasEvent, value: unknown]

const NODE_FIELDS = ['x', 'y', 'width', 'height', 'label', 'description', 'color', 'type', 'icon', 'layerId'] as const
const EDGE_FIELDS = [
	...(['sourceId', 'targetId', 'sourcePort', 'targetPort'] as const),
	...(['label', 'color', 'style', 'animated', 'width'] as const),
]
const LAYER_FIELDS = ['name', 'visible', 'locked', 'color'] as const

const differIn =
	<Item>(fields: readonly (keyof Item)[]) =>
	(before: Item, after: Item): boolean =>
		fields.some((field) => before[field] !== after[field])

const nodeFieldsDiffer = differIn<CanvasNode>(NODE_FIELDS)
/**
 * `data` is compared by content, so a new object with equal values is no change. The identity
 * check comes first to spare most nodes the costly conversion to text.
 */
const nodesDiffer = (before: CanvasNode, after: CanvasNode): boolean =>
	nodeFieldsDiffer(before, after) ||
	(before.data !== after.data && JSON.stringify(before.data) !== JSON.stringify(after.data))

/**
 * Returns the events of created items in the order of the new list, then of deleted ones in that of the old list, then
 * of updated ones.
 */
const diffEvents =
	<Item extends { id: string }>(kind: 'node' | 'edge' | 'layer', differ: (before: Item, after: Item) => boolean) =>
	(listBefore: readonly Item[], listAfter: readonly Item[]): EventWithValue[] => {
		// Only compares records that were replaced or moved, because most changes leave thousands of others alone.
		const before = listBefore.filter((item, position) => item !== listAfter[position])
		const after = listAfter.filter((item, position) => item !== listBefore[position])
		// Removing `a` from `[a, b, c]` shifts the rest, so `b` and `c` pass both filters. They
		// are found here by id and dropped below, because `was !== item` is false for a record
		// that only moved.
		const old = new Map(before.map((item) => [item.id, item]))
		const left = new Set(after.map((item) => item.id))
		const updates = after.flatMap((item) => {
			const was = old.get(item.id)
			return was && was !== item && differ(was, item) ? [{ id: item.id, before: was, after: item }] : []
		})
		return [
			...after.filter((item) => !old.has(item.id)).map((item): EventWithValue => [`${kind}:created`, item]),
			...before.filter((item) => !left.has(item.id)).map((item): EventWithValue => [`${kind}:deleted`, item.id]),
			...updates.map((update): EventWithValue => [`${kind}:updated`, update]),
		]
	}

export const diffNodeEvents = diffEvents('node', nodesDiffer)
export const diffEdgeEvents = diffEvents('edge', differIn<CanvasEdge>(EDGE_FIELDS))
export const diffLayerEvents = diffEvents('layer', differIn<Layer>(LAYER_FIELDS))
