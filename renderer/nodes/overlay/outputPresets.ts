import { aspectHeightRatio, type CanvasNode, resultCount } from '#shared'
import { type OutputPresets, presetsOf } from '#vendors'
import { getNodeBody } from '../../canvas/registry/nodeRegistry'
import { nodeById } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { amendNode } from '../../canvas/workspace/steps'
import { kindOfNode } from '../kinds/nodeKinds'

/** The output settings that the node stores, with defaults for those that are missing. */
const storedPresets = (node: CanvasNode): OutputPresets => presetsOf(node.data, kindOfNode(node).capability)

interface Size {
	width: number
	height: number
}

/** The size of an image or video node that has nothing to show yet. */
const ASPECT_NODE_SIZES = new Map<string, Size>([
	['16:9', { width: 320, height: 180 }],
	['9:16', { width: 180, height: 320 }],
	['1:1', { width: 240, height: 240 }],
	['4:3', { width: 280, height: 210 }],
	['3:4', { width: 210, height: 280 }],
	['3:2', { width: 285, height: 190 }],
	['2:3', { width: 190, height: 285 }],
])
const LONG_SIDE = 320

function emptyNodeSize(ratio: string): Size {
	const height = aspectHeightRatio(ratio)
	const scale = LONG_SIDE / Math.max(1, height)
	return ASPECT_NODE_SIZES.get(ratio) ?? { width: Math.round(scale), height: Math.round(scale * height) }
}

const isSizedByRatio = (node: CanvasNode): boolean => resultCount(node.data) === 0 && !node.data?.userSized

function nodeSizeForAspect(node: CanvasNode, ratio: string): Size {
	const { type, width, height, data } = node
	// Results keep their size until the next ones arrive. A body with controls of its own keeps the room that these need.
	if (resultCount(data) > 0 || getNodeBody(type)) return { width, height }
	return isSizedByRatio(node) ? emptyNodeSize(ratio) : { width, height: Math.round(width * aspectHeightRatio(ratio)) }
}

/**
 * Stores the chosen settings. `presetLabel` sums them up in a short text, for plugins and agents that read the node's
 * data.
 */
export function changePresets(nodeId: string, change: Partial<OutputPresets>, presetLabel: string): void {
	const node = nodeById(nodeId)
	if (!node) return
	const { aspectRatio: chosenRatio, ...others } = change
	// A value without a colon leaves the ratio to the model, so the node keeps its own.
	const shape = chosenRatio?.includes(':') ? { aspectRatio: chosenRatio } : {}
	const presets = { ...storedPresets(node), ...others, ...shape }
	const chosen = Object.fromEntries(kindOfNode(node).presets.map((name) => [name, presets[name]]))
	changeNode(nodeId, {
		...nodeSizeForAspect(node, presets.aspectRatio),
		// `chosenRatio` tells a chosen ratio from the default that every node has. The default must not replace the ratio
		// of an order's references, because vendors would crop these.
		data: { ...node.data, ...chosen, ...(chosenRatio !== undefined && { chosenRatio }), presetLabel },
	})
}

/**
 * Gives a node the size that its kind prescribes, or an empty picture or film node the size for its stored aspect
 * ratio. Nodes that the user has resized stay as they are.
 */
export function shapeNode(nodeId: string): void {
	amendNode(nodeId, (node) => {
		const { isShapedByRatio, size: ownSize } = kindOfNode(node)
		const takesRatio = isShapedByRatio && isSizedByRatio(node)
		if (getNodeBody(node.type) || !(takesRatio || (ownSize && !node.data?.userSized))) return node
		const { aspectRatio } = storedPresets(node)
		const size = ownSize ?? emptyNodeSize(aspectRatio)
		if (node.width === size.width && node.height === size.height) return node
		return { ...node, ...size, ...(takesRatio && { data: { ...node.data, aspectRatio } }) }
	})
}
