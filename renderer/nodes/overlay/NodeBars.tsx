import { type ReactNode, useEffect, useSyncExternalStore } from 'react'
import { cn } from '#shared'
import { useCanvas, useView } from '../../canvas/store'
import { focus } from '../../canvas/view/camera'
import { focusedPrompt } from '../../canvas/workspace/keyOwner'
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
 * Hides the bars while an order is being sent, closes them after it, and lets the pointer through them while a node is
 * pressed. The bars themselves aren't drawn again for that.
 */
function Yielding({ node, children }: NodeBarsProps & { children: ReactNode }) {
	const { makes } = promptKindOf(node)
	const isOrder = makes !== undefined && !('answer' in makes)
	// The bars are hidden while an order is sent, so that the working node is in view. If the order is refused, or the
	// user writes on, they come back. They stay while a text is being written, because the user may go on typing.
	const isHidden = usePrompts(({ [node.id]: prompt }) =>
		Boolean(prompt && !prompt.draft && (prompt.isClosing || (isOrder && prompt.isSending))),
	)
	const isPressed = useView((view) => view.draggedNodeId !== undefined)
	useClosing(node.id)
	return (
		<div
			inert={isHidden && !focusedPrompt()}
			// The bars may appear under the pointer that has just pressed the node. Its release and the click still have to
			// reach the node.
			className={cn(
				'contents *:*:transition-opacity',
				isHidden && '*:*:opacity-0 *:*:delay-100',
				(isHidden || isPressed) && '*:pointer-events-none',
			)}
		>
			{children}
		</div>
	)
}

const WRITE_ON_MS = 1000

/**
 * Closes the bars after an order. If the prompt has the caret, it keeps it for a second. Otherwise the first letters of
 * a user who writes on at once would be commands of the canvas.
 */
function useClosing(nodeId: string): void {
	const isClosing = usePrompts((prompts) => prompts[nodeId]?.isClosing === true)
	useEffect(() => {
		if (!isClosing) return
		const close = () => {
			if (useView.getState().focusedNodeId === nodeId) focus(undefined)
		}
		const prompt = focusedPrompt()
		const timer = setTimeout(close, prompt ? WRITE_ON_MS : 0)
		prompt?.addEventListener('blur', close)
		return () => {
			clearTimeout(timer)
			prompt?.removeEventListener('blur', close)
		}
	}, [isClosing, nodeId])
}
