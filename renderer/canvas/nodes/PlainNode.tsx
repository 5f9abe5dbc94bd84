import { memo, useState } from 'react'
import type { CanvasNode } from '#shared'
import { useCallbacks } from '../view/CallbacksContext'
import type { LodLevel } from './lodLevel'
import { NodeBody } from './NodeBody'
import { NodeCard } from './NodeCard'
import { NodeChip } from './NodeChip'
import { NodeElement } from './NodeElement'
import { NodeNameEditor } from './NodeNameEditor'
import { Ports } from './Ports'
import { ResizeHandle } from './ResizeHandle'
import { type NodeView, useNodeView } from './useNodeView'

interface PlainNodeProps {
	id: string
	lodLevel: LodLevel
	/** Revision of the node registry: another one may have other bodies. */
	registry: number
}

/** A node that holds no others, in as much detail as the zoom allows. */
export const PlainNode = memo(function PlainNode({ id, lodLevel }: PlainNodeProps) {
	const view = useNodeView(id)
	if (!view) return null
	if (lodLevel === 0) return <FullNode view={view} />
	const { node } = view
	return <NodeElement view={view}>{lodLevel === 1 ? <NodeCard node={node} /> : <NodeChip node={node} />}</NodeElement>
})

function FullNode({ view }: { view: NodeView }) {
	const { node, isSelected } = view
	const [isHovered, setHovered] = useState(false)
	const { imageUrl, videoUrl, bgColor, status } = (node.data ?? {}) as Record<string, string | undefined>
	const isNamed = Boolean(node.name?.trim())
	return (
		<NodeElement view={view} onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
			{status === 'active' && <div className="node-gen-halo" />}
			<div
				className={imageUrl || videoUrl ? 'node-box node-media' : 'node-box node-card'}
				style={bgColor ? { backgroundColor: bgColor } : undefined}
			>
				<NodeBody node={node} />
			</div>
			{(isNamed || isSelected || isHovered) && <NameTab node={node} isNamed={isNamed} />}
			<Ports node={node} />
			{isSelected && <ResizeHandle view={view} kind="node" />}
		</NodeElement>
	)
}

function NameTab({ node, isNamed }: { node: CanvasNode; isNamed: boolean }) {
	const { onUpdateNode } = useCallbacks()
	return (
		<div className="node-tab" data-named={isNamed || undefined}>
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</div>
	)
}
