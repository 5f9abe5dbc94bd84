import { type CanvasEdge, type CanvasNode, nodeDisplayName, type Point } from '#shared'
import { translateStored } from '../../../core/locale'
import { hasWiredStyle, validateConnection } from '../../connections/validateConnection'
import { whyOnlyLine } from '../../connections/wires'
import { seenNodeAt } from '../../pointer/dropTargets'
import { getNodeDef } from '../../registry/nodeRegistry'
import { moveBelow } from '../../schemas/findFreeSlot'
import { boardIndex, nodeById, setEdges, setSelectedNodeIds, useCanvas, useView } from '../../store'
import { newStyleNode } from '../../styles/newStyleNode'
import { decodeStyleDrag, type StyleChoice, styleNodeData } from '../../styles/stylePreset'
import { playSound, showToast } from '../feedback'
import { edit } from '../steps'
import { useWorkspace } from '../useWorkspace'
import { closeLibrary } from './openPanels'
import { freeCentre, layerForNewNodes, newEdge } from './place'

const GAP = 60

/** A preset dropped on the canvas becomes a style node. If the node under it can take the style, the two are wired. */
export function dropStylePreset(text: string, x: number, y: number): void {
	const preset = decodeStyleDrag(text)
	if (!preset) return
	const target = seenNodeAt({ x, y }, (node) => node.type === 'style')
	setSelectedNodeIds([addStyleNode(preset, target, { x, y })])
	closeLibrary()
	playSound('drop')
}

/** Gives a style to the node that the library was opened for, or else to the one selected node. */
export function applyStylePreset(preset: StyleChoice, openedForId = useWorkspace.getState().library?.nodeId): void {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const selectedId = selectedNodeIds.length === 1 ? selectedNodeIds[0] : undefined
	const target = nodeById(openedForId ?? selectedId ?? '')
	const isItsStyle = ({ sourceId, targetId }: CanvasEdge) =>
		targetId === target?.id && nodeById(sourceId)?.type === 'style'
	const wiredId = edges.find(isItsStyle)?.sourceId
	const isShared = edges.some(({ sourceId, targetId }) => sourceId === wiredId && targetId !== target?.id)
	const styleNode = target?.type === 'style' ? target : isShared ? undefined : nodeById(wiredId ?? '')
	if (target && styleNode) {
		edit({ nodes: nodes.map((node) => (node === styleNode ? withStyle(node, preset) : node)) })
		const { name } = preset
		const message =
			styleNode === target
				? translateStored('canvas.toast.styleSwapped', { name })
				: translateStored('canvas.toast.styleTargetSwapped', { target: nodeDisplayName(target), name })
		showToast(message, 'success')
	} else {
		// Unwires the old style node instead of changing it, because other nodes use it too.
		if (isShared) setEdges((edges) => edges.filter((edge) => !isItsStyle(edge)))
		const id = addStyleNode(preset, target)
		if (!openedForId) setSelectedNodeIds([id])
	}
	closeLibrary()
	if (target && openedForId && target !== styleNode) {
		// The user has opened the library from the node's prompt, so the prompt gets the focus again.
		setSelectedNodeIds([target.id])
		useView.setState({ writingNodeId: target.id })
	}
}

/** The style node with another preset. Its label and description change too, unless the user has edited them. */
function withStyle(node: CanvasNode, preset: StyleChoice): CanvasNode {
	const { label, description, data = {} } = node
	const { styleName = label, styleDescription = description } = data
	return {
		...node,
		label: label === styleName ? preset.name : label,
		description: description === styleDescription ? descriptionOf(preset) : description,
		data: { ...data, ...styleNodeData(preset) },
	}
}

const descriptionOf = ({ description }: StyleChoice): string => description || getNodeDef('style')!.description

/** Adds a style node left of its target, around a point, or where `freeCentre` finds room. */
function addStyleNode(preset: StyleChoice, target?: CanvasNode, point?: Point): string {
	const { nodes, edges } = useCanvas.getState()
	const made = newStyleNode(preset, target?.layerId || layerForNewNodes())
	const box = target && boardIndex().boxes.get(target.id)
	const { width, height } = made
	const place = point && { x: point.x - width / 2, y: point.y - height / 2 }
	const besideTarget = box && moveBelow({ x: box.x - width - GAP, y: box.y, width, height }, box, nodes)
	const node = { ...made, ...(besideTarget ?? place ?? freeCentre(made)) }
	const wiring = wire(preset, node, target)
	edit({ nodes: [...nodes, node], edges: wiring.edge ? [...edges, wiring.edge] : edges })
	showToast(wiring.message, wiring.works ? 'success' : 'warning')
	return node.id
}

interface Wiring {
	edge?: CanvasEdge
	/** The target uses the style, or there is no target. */
	works?: boolean
	message: string
}

function wire(preset: StyleChoice, node: CanvasNode, target?: CanvasNode): Wiring {
	const names = { preset: preset.name, target: target?.label ?? '' }
	if (!target) return { works: true, message: translateStored('canvas.toast.styleAdded', { preset: preset.name }) }
	const { nodes, edges } = useCanvas.getState()
	if (hasWiredStyle(target.id, nodes, edges)) return { message: translateStored('canvas.toast.styleBlocked', names) }
	const check = validateConnection(node, target, edges)
	if (!check.valid) {
		return { message: check.reason || translateStored('canvas.toast.styleAddedFallback', { preset: preset.name }) }
	}
	const line = whyOnlyLine(node, target)
	return {
		edge: newEdge({ sourceId: node.id, targetId: target.id, color: node.color || '#ec4899' }),
		works: !line,
		message: line ?? translateStored('canvas.toast.styleWired', names),
	}
}
