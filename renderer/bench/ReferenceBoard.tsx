/*
 * Draws a seeded board with React Flow, to compare the app's own canvas with it. Nodes and edges
 * are turned into the library's form, and each node carries its `CanvasNode` along in `data`, from
 * which `SceneBody` picks what to show. The id of the open model is in a store of its own, set by
 * the global `openModel` and read by the bodies.
 */
import {
	type Edge,
	Handle,
	type Node,
	type NodeProps,
	NodeToolbar,
	Position,
	ReactFlow,
	useEdgesState,
	useNodesState,
} from '@xyflow/react'
import { memo, useEffect, useState } from 'react'
import '@xyflow/react/dist/style.css'
import { create } from 'zustand'
import type { CanvasNode } from '#shared'
import { Model3DViewer } from '../nodes/model3d/Model3DViewer'
import type { SeededBoard } from './seededBoard'

type Scene = Node<{ node: CanvasNode }>

/**
 * `memo` spares a node the render when the flow renders again with the same props for it.
 */
const SceneNode = memo(function SceneNode({ data: { node }, selected }: NodeProps<Scene>) {
	return (
		<div className="surface-card size-full overflow-hidden rounded-lg p-3">
			<Handle type="target" position={Position.Left} />
			{selected && <Bars />}
			<SceneBody node={node} />
			<Handle type="source" position={Position.Right} />
		</div>
	)
})
/**
 * Outside the component, because React Flow wants the same object at each render.
 */
const nodeTypes = { scene: SceneNode }

/**
 * Each body selects only whether it is the open one, so opening a model renders just the bodies
 * for which that changes.
 */
const useOpenModel = create<{ openId?: string }>(() => ({}))

/** Opens the first model that is in view, as on our board. */
function openModel(board: SeededBoard): boolean {
	// A node that isn't rendered has no box and counts as out of view. Partly visible is enough: a
	// box from x = -50 to 10 passes, one from -50 to 0 doesn't.
	const isInView = ({ id }: CanvasNode) => {
		const box = document.querySelector(`.react-flow__node[data-id="${id}"]`)?.getBoundingClientRect()
		return box && box.right > 0 && box.left < innerWidth && box.bottom > 0 && box.top < innerHeight
	}
	const openId = board.nodes.find((node) => node.type === 'model3d' && isInView(node))?.id
	// Set even if no model was found; `undefined` then closes the one that was open.
	useOpenModel.setState({ openId })
	return openId !== undefined
}

/** The bars of a selected node. Those on our board contain more, but follow the node in the same way. */
const Bars = () => (
	<>
		<NodeToolbar className="surface-floating">
			<button type="button">Info</button>
		</NodeToolbar>
		<NodeToolbar position={Position.Bottom} className="surface-floating">
			<textarea />
		</NodeToolbar>
	</>
)

function SceneBody({ node: { id, label, description, data } }: { node: CanvasNode }) {
	// The cast checks nothing at run time. Nodes without `data` get an empty object and show their
	// texts.
	const { imageUrl, videoUrl, audioUrl, modelUrl, text, jobId } = (data ?? {}) as Record<string, string | undefined>
	const isOpen = useOpenModel(({ openId }) => openId === id)
	// The first match wins, so a node with an image and a job shows the image. A model that isn't
	// open falls through to the job or the texts.
	if (imageUrl) return <img src={imageUrl} alt="" draggable={false} className="size-full object-cover" />
	if (videoUrl) return <video src={videoUrl} preload="metadata" muted className="size-full object-contain" />
	// biome-ignore lint/a11y/useMediaCaption: nobody listens
	if (audioUrl) return <audio src={audioUrl} preload="metadata" controls className="w-full" />
	if (modelUrl && isOpen) return <Model3DViewer url={modelUrl} />
	if (jobId) return <Running />
	return (
		<>
			<div className="truncate font-semibold">{label}</div>
			<div className="text-muted-foreground text-xs">{text ?? description}</div>
		</>
	)
}

function Running() {
	const [progress, setProgress] = useState(0)
	useEffect(() => {
		// Counts from 0 to 99 and starts over, which takes 100 × 1.2 s, or two minutes. The update
		// builds on the value before, so one timer is enough.
		const timer = setInterval(() => setProgress((before) => (before + 1) % 100), 1200)
		return () => clearInterval(timer)
	}, [])
	return <progress value={progress} max={100} />
}

/**
 * Draws the same board with a widely used library. Both are measured in the same run, because a machine's speed varies.
 */
export function ReferenceBoard({ board, isWhole }: { board: SeededBoard; isWhole: boolean }) {
	// `void` drops what `assign` returns, because an effect may return only a cleanup function.
	useEffect(() => void Object.assign(globalThis, { openModel: () => openModel(board) }), [board])
	// The hook takes the nodes as its initial state. To show another board, the component has to
	// be mounted anew.
	const [nodes, , onNodesChange] = useNodesState<Scene>(
		board.nodes.map((node) => ({
			id: node.id,
			type: 'scene',
			position: { x: node.x, y: node.y },
			width: node.width,
			height: node.height,
			data: { node },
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
			onlyRenderVisibleElements={!isWhole}
			minZoom={0.1}
			maxZoom={5}
		/>
	)
}
