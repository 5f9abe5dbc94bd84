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

/** That of a plugin takes the place of the kind's own, which comes back when it throws. */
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

/** Lets people see and reach what lies behind the bars while they don't need them, without drawing the bars again. */
function Yielding({ node, children }: NodeBarsProps & { children: ReactNode }) {
	const isSending = usePrompts((prompts) => prompts[node.id]?.isSending === true)
	const isPressed = useView((view) => view.draggedNodeId !== undefined)
	const { makes } = promptKindOf(node)
	const isOrdering = isSending && makes !== undefined && !('answer' in makes)
	return (
		// What is ordered leaves the view to the node that works on it; a refusal brings the bars back. While a text is
		// written people go on writing.
		<div
			inert={isOrdering}
			// The press that calls them may be where they appear: it is let go on the node all the same, and so is a click
			// on it.
			className={cn(
				'contents *:*:transition-opacity inert:*:*:opacity-0 inert:*:*:delay-100',
				isPressed && '*:pointer-events-none',
			)}
		>
			{children}
		</div>
	)
}
