import { type ComponentType, memo, useState } from 'react'
import { type CanvasNode, nodeDisplayName } from '#shared'
import type { CustomBodyProps, NodeBodyProps } from '../../contributions/nodeUi'
import { PluginErrorBoundary } from '../../contributions/PluginErrorBoundary'
import { getBuiltinUi, getNodeBody, getNodeDef, getNodeUi } from '../registry/nodeRegistry'
import { setSelectedNodeIds, useCanvas } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { FailedBody } from './FailedBody'
import { UnknownBody } from './UnknownBody'

export const hasBody = (type: string): boolean =>
	Boolean(getNodeBody(type) || getNodeUi(type)?.body?.component || getBuiltinUi(type)?.Body)

/** The body of a node's type; a type without one shows its label and description. */
export function NodeBody({ node }: { node: CanvasNode }) {
	const Custom = getNodeUi(node.type)?.body?.component
	const Registered = getNodeBody(node.type) ?? (Custom ? undefined : getBuiltinUi(node.type)?.Body)
	if (Registered || Custom) return <IsolatedBody node={node} registered={Registered} custom={Custom} />
	if (!getNodeDef(node.type)) return <UnknownBody node={node} />
	return (
		<>
			<div className="truncate font-semibold">{nodeDisplayName(node)}</div>
			{node.description && <div className="truncate text-muted-foreground text-xs">{node.description}</div>}
		</>
	)
}

interface IsolatedBodyProps {
	node: CanvasNode
	registered?: ComponentType<NodeBodyProps>
	custom?: ComponentType<CustomBodyProps>
}

const IsolatedBody = memo(function IsolatedBody({ node, registered: Registered, custom }: IsolatedBodyProps) {
	const { onDeleteNode, onUpdateNodeInPlace } = useCallbacks()
	const [attempt, setAttempt] = useState(0)
	const props = { node, onUpdate: (patch: Partial<CanvasNode>) => onUpdateNodeInPlace(node.id, patch) }
	return (
		<PluginErrorBoundary
			key={attempt}
			source={node.type}
			fallback={<FailedBody onRetry={() => setAttempt(attempt + 1)} onRemove={() => onDeleteNode(node.id)} />}
		>
			{Registered ? <Registered {...props} /> : custom && <BoardAwareBody {...props} body={custom} />}
		</PluginErrorBoundary>
	)
}, looksTheSame)

const PLACE_KEYS = new Set(['x', 'y', 'parentId', 'layerId', 'locked'])

/**
 * Ignores a node's place, because the body doesn't show it. So `IsolatedBody` isn't drawn again when its node moves.
 */
function looksTheSame(before: IsolatedBodyProps, now: IsolatedBodyProps): boolean {
	if (before.registered !== now.registered || before.custom !== now.custom) return false
	const keys = new Set([...Object.keys(before.node), ...Object.keys(now.node)]) as Set<keyof CanvasNode>
	return [...keys].every((key) => PLACE_KEYS.has(key) || before.node[key] === now.node[key])
}

/**
 * Draws a body that comes with the definition of a node type. Such a body gets the whole board, so each change of the
 * board draws it again.
 */
function BoardAwareBody({ body: Body, ...props }: NodeBodyProps & { body: ComponentType<CustomBodyProps> }) {
	const { id } = props.node
	const { nodes, edges, selectedNodeIds } = useCanvas()
	const onSelect = () => setSelectedNodeIds([id])
	return <Body {...props} selected={selectedNodeIds.includes(id)} nodes={nodes} edges={edges} onSelect={onSelect} />
}
