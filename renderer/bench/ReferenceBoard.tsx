import {
	type Edge,
	Handle,
	type Node,
	type NodeProps,
	Position,
	ReactFlow,
	useEdgesState,
	useNodesState,
} from '@xyflow/react'
import { memo } from 'react'
import '@xyflow/react/dist/style.css'
import { seededBoard } from './seededBoard'

type Scene = Node<{ label: string; description: string }>

const SceneNode = memo(function SceneNode({ data }: NodeProps<Scene>) {
	return (
		<div className="surface-card h-[100px] w-[200px] rounded-lg p-3">
			<Handle type="target" position={Position.Left} />
			<div className="truncate font-semibold">{data.label}</div>
			<div className="truncate text-muted-foreground text-xs">{data.description}</div>
			<Handle type="source" position={Position.Right} />
		</div>
	)
})
const nodeTypes = { scene: SceneNode }

/** The same board drawn by a widely used library, as a measure that shares the machine's mood. */
export function ReferenceBoard({ count }: { count: number }) {
	const board = seededBoard(count)
	const [nodes, , onNodesChange] = useNodesState<Scene>(
		board.nodes.map(({ id, x, y, width, height, label, description = '' }) => ({
			id,
			type: 'scene',
			position: { x, y },
			width,
			height,
			data: { label, description },
		})),
	)
	const [edges, , onEdgesChange] = useEdgesState<Edge>(
		board.edges.map(({ id, sourceId, targetId }) => ({ id, source: sourceId, target: targetId })),
	)
	return (
		<ReactFlow
			nodes={nodes}
			edges={edges}
			nodeTypes={nodeTypes}
			onNodesChange={onNodesChange}
			onEdgesChange={onEdgesChange}
			defaultViewport={{ x: 0, y: 0, zoom: 1 }}
			onlyRenderVisibleElements
			minZoom={0.1}
			maxZoom={5}
		/>
	)
}
