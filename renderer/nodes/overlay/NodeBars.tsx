import { type ReactNode, useEffect, useSyncExternalStore } from 'react'
import { cn } from '#shared'
import { useCanvas, useView } from '../../canvas/store'
import type { NodeBarsProps } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { getNodePromptBar, nodeUiChanges } from '../../contributions/registries/nodeUiContributions'
import { ContributedPromptBar } from '../defined/ContributedPromptBar'
import { promptKindOf } from '../kinds/nodeKinds'
import { shapeNode } from './outputPresets'
import { PromptBar } from './PromptBar'
import { usePrompts } from './promptState'
import { NodeToolbar } from './toolbar/NodeToolbar'

/** The floating bars of the one selected node. */
export function NodeBars({ node }: NodeBarsProps) {
	const isPanTool = useCanvas((canvas) => canvas.toolMode === 'pan')
	useEffect(() => shapeNode(node.id), [node.id])
	if (isPanTool) return null
	return (
		<Yielding node={node}>
			<NodeToolbar node={node} />
			<AnyPromptBar node={node} />
		</Yielding>
	)
}

/**
 * Shows a plugin's prompt bar in place of the app's own. If the plugin's bar throws, the app's own one is shown again.
 */
function AnyPromptBar({ node }: NodeBarsProps) {
	const revision = useSyncExternalStore(nodeUiChanges.subscribe, nodeUiChanges.revision)
	const contributed = getNodePromptBar(node.type)
	const own = <PromptBar node={node} />
	if (!contributed) return own
	return (
		<PluginErrorBoundary key={revision} source={`${contributed.pluginId}:promptBar`} fallback={own}>
			<ContributedPromptBar spec={contributed.spec} node={node} />
		</PluginErrorBoundary>
	)
}

/**
 * Hides the bars while an order is being sent, and lets the pointer through them while a node is pressed. The bars
 * themselves aren't drawn again for that.
 */
function Yielding({ node, children }: NodeBarsProps & { children: ReactNode }) {
	const isSending = usePrompts((prompts) => prompts[node.id]?.isSending === true)
	const isPressed = useView((view) => view.draggedNodeId !== undefined)
	const { makes } = promptKindOf(node)
	const isOrdering = isSending && makes !== undefined && !('answer' in makes)
	return (
		// The bars are hidden while an order is sent, so that the working node is in view. If the order is refused, they
		// come back. They stay while a text is being written, because the user may go on typing.
		<div
			inert={isOrdering}
			// The bars may appear under the pointer that has just pressed the node. Its release and the click still have to
			// reach the node.
			className={cn(
				'contents *:*:transition-opacity inert:*:*:opacity-0 inert:*:*:delay-100',
				isPressed && '*:pointer-events-none',
			)}
		>
			{children}
		</div>
	)
}
