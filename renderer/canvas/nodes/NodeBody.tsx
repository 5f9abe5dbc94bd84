import { memo, useState, useSyncExternalStore } from 'react'
import type { CanvasNode } from '#shared'
import { getNodeBody, getNodeUi, nodeRegistryChanges } from '../registry/nodeRegistry'
import type { CustomBodyProps } from '../registry/nodeUi'
import { setSelectedNodeIds, useCanvas } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { BodyBoundary } from './BodyBoundary'
import { useIsSelected } from './nodeState'

const PLACE_KEYS = new Set(['x', 'y', 'parentId', 'layerId', 'locked'])

/** Whether a body would look the same: where a node lies is its element's business. */
function sameContent({ node: before }: { node: CanvasNode }, { node: now }: { node: CanvasNode }): boolean {
	if (before === now) return true
	const keys = new Set([...Object.keys(before), ...Object.keys(now)]) as Set<keyof CanvasNode>
	return [...keys].every((key) => PLACE_KEYS.has(key) || before[key] === now[key])
}

export const NodeBody = memo(function NodeBody({ node }: { node: CanvasNode }) {
	const { onDeleteNode } = useCallbacks()
	const [attempt, setAttempt] = useState(0)
	return (
		<BodyBoundary key={attempt} onRetry={() => setAttempt(attempt + 1)} onRemove={() => onDeleteNode(node.id)}>
			<Body node={node} />
		</BodyBoundary>
	)
}, sameContent)

function Body({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	useSyncExternalStore(nodeRegistryChanges.subscribe, nodeRegistryChanges.revision)
	const onUpdate = (patch: Partial<CanvasNode>) => onUpdateNode(node.id, patch)

	const Registered = getNodeBody(node.type)
	if (Registered) return <Registered node={node} onUpdate={onUpdate} />
	const Custom = getNodeUi(node.type)?.body?.component
	if (Custom) return <BoardAwareBody body={Custom} node={node} onUpdate={onUpdate} />
	return (
		<>
			<div className="truncate font-semibold">{node.label}</div>
			{node.description && <div className="truncate text-muted-foreground text-xs">{node.description}</div>}
		</>
	)
}

/** Bodies that types bring along see the whole board, and are drawn again with all of it. */
function BoardAwareBody({ body: CustomBody, ...props }: { body: React.ComponentType<CustomBodyProps> } & BodyProps) {
	const { id } = props.node
	const nodes = useCanvas((canvas) => canvas.nodes)
	const edges = useCanvas((canvas) => canvas.edges)
	const isSelected = useIsSelected(id)
	return (
		<CustomBody
			{...props}
			selected={isSelected}
			nodes={nodes}
			edges={edges}
			onSelect={() => setSelectedNodeIds([id])}
		/>
	)
}

type BodyProps = Pick<CustomBodyProps, 'node' | 'onUpdate'>
