/*
 * Picks the controls for a node that is both the only selected one and the focused one. An overlay
 * registered for its type wins, then the group toolbar, then bars looked up by type. A registered
 * overlay runs inside an error boundary and gets the current view, canvas box and drag, while the
 * other controls get only the node.
 */
import { type ComponentType, useSyncExternalStore } from 'react'
import type { CanvasNode } from '#shared'
import type { NodeOverlayProps } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { hasNodeUi, nodeUiChanges } from '../../contributions/registries/nodeUiContributions'
import {
	getBuiltinUi,
	getDefinedBars,
	getDefinedUi,
	getNodeOverlay,
	nodeRegistryChanges,
} from '../registry/nodeRegistry'
import { boardIndex, liveBox, useCamera, useCanvas, useCanvasBox, useLive, useNode, useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { focus } from '../view/camera'
import { GroupToolbar } from './GroupToolbar'

/** The controls that float by the one selected node. */
export function NodeOverlay() {
	// `['a']` gives `a`, while `['a', 'b']` and an empty selection both give `undefined`.
	const selectedId = useCanvas(({ selectedNodeIds: [id, ...others] }) => (others.length === 0 ? id : undefined))
	const focusedId = useView((view) => view.focusedNodeId)
	const node = useNode(selectedId ?? '')
	// The lookups below are plain calls, so these two subscriptions are what draws the component
	// again when a registry changes. As hooks, they must run before the early return.
	useSyncExternalStore(nodeRegistryChanges.subscribe, nodeRegistryChanges.revision)
	useSyncExternalStore(nodeUiChanges.subscribe, nodeUiChanges.revision)
	if (!node || focusedId !== node.id) return null

	const Registered = getNodeOverlay(node.type)
	if (Registered) {
		return (
			<PluginErrorBoundary key={node.id} source={node.type} fallback={null}>
				<FollowingOverlay overlay={Registered} node={node} />
			</PluginErrorBoundary>
		)
	}
	if (node.type === 'group' || node.type === 'frame') return <GroupToolbar key={node.id} node={node} />
	const AddedBars = hasNodeUi(node.type) ? getDefinedUi()?.Bars : undefined
	// Bars added for nodes in general come last, so they never replace bars found for the type
	// itself.
	const Bars = getBuiltinUi(node.type)?.Bars ?? getDefinedBars(node.type) ?? AddedBars
	return Bars ? <Bars key={node.id} node={node} /> : null
}

/**
 * Draws an overlay that a plugin has registered. Such an overlay places itself, so it is drawn again whenever the view
 * moves.
 */
function FollowingOverlay({ overlay: Overlay, node }: { overlay: ComponentType<NodeOverlayProps>; node: CanvasNode }) {
	const { onUpdateNodeInPlace } = useCallbacks()
	const viewport = useCamera()
	const canvasBox = useCanvasBox()
	// Subscribing to the drag redraws the overlay with a new `worldBox` while the node's stored
	// box is still unchanged.
	const drag = useLive((live) => live.drag)
	const box = boardIndex().boxes.get(node.id)
	if (!box) return null
	return (
		<Overlay
			node={node}
			selected
			viewport={viewport}
			canvasBox={canvasBox}
			worldBox={liveBox(node.id, box, drag)}
			onUpdate={(patch) => onUpdateNodeInPlace(node.id, patch)}
			onClose={() => focus(undefined)}
		/>
	)
}
