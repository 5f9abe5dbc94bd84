import { memo, useState } from 'react'
import type { CanvasNode } from '#shared'
import { useCamera, useNode } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { chipMetrics } from './chipMetrics'
import { DEFAULT_NODE_COLOR } from './colors'
import type { LodLevel } from './lodLevel'
import { NodeBody } from './NodeBody'
import { NodeCard } from './NodeCard'
import { NodeElement } from './NodeElement'
import { NodeNameEditor } from './NodeNameEditor'
import { useIsSelected } from './nodeState'
import { Ports } from './Ports'
import { ResizeHandle } from './ResizeHandle'

/** A node that holds no others, in as much detail as the zoom allows. */
export const PlainNode = memo(function PlainNode({ id, lodLevel }: { id: string; lodLevel: LodLevel }) {
	const node = useNode(id)
	if (!node) return null
	if (lodLevel === 0) return <FullNode node={node} />
	return <NodeElement node={node}>{lodLevel === 1 ? <NodeCard node={node} /> : <NodeChip node={node} />}</NodeElement>
})

function FullNode({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const [isHovered, setHovered] = useState(false)
	const isSelected = useIsSelected(node.id)
	const { imageUrl, videoUrl, bgColor, status } = (node.data ?? {}) as Record<string, string | undefined>
	const isNamed = Boolean(node.name?.trim())
	return (
		<NodeElement node={node} onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
			{status === 'active' && <div className="node-gen-halo" />}
			<div
				className={imageUrl || videoUrl ? 'node-box node-media' : 'node-box node-card'}
				style={{ backgroundColor: bgColor }}
			>
				<NodeBody node={node} />
			</div>
			{(isNamed || isSelected || isHovered) && (
				<div className="node-tab" data-named={isNamed || undefined}>
					<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
				</div>
			)}
			<Ports node={node} />
			<ResizeHandle node={node} kind="node" />
		</NodeElement>
	)
}

/** Stands where the others are painted as one picture, and looks like them. */
function NodeChip({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const { radius, left, labelLeft, fontSize } = chipMetrics(
		node,
		useCamera((view) => view.zoom),
	)
	return (
		<div className="node-box node-chip" style={{ fontSize, paddingLeft: left, gap: labelLeft - left - 2 * radius }}>
			<span
				className="node-dot"
				style={{ width: 2 * radius, height: 2 * radius, backgroundColor: node.color || DEFAULT_NODE_COLOR }}
			/>
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</div>
	)
}
