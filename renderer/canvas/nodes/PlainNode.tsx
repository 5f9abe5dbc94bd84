/*
 * Draws a node at one of three levels of detail: 0 is the full body with ports, 1 a card and 2 a
 * chip. `PlainNode` picks the level, and all three end up in a `NodeElement`, which gives them
 * their place and size. Names edited in the tab go out through `onUpdateNode`.
 */
import { memo, useState } from 'react'
import type { CanvasNode } from '#shared'
import { isOfOwnKind } from '../registry/nodeRegistry'
import { useCallbacks } from '../view/CallbacksContext'
import { hasBody, NodeBody } from './NodeBody'
import { NodeCard } from './NodeCard'
import { NodeChip } from './NodeChip'
import { NodeElement } from './NodeElement'
import { NodeNameEditor } from './NodeNameEditor'
import type { NodeView } from './nodeViews'
import { Ports } from './Ports'
import { ResizeHandle } from './ResizeHandle'

interface PlainNodeProps {
	view: NodeView
	/**
	 * Not read while drawing. It is here for `isSame`, so that a new revision draws the node again
	 * with the bodies now registered.
	 */
	registry: number
}

/**
 * Compares the fields of the view instead of the view object, so a rebuilt view with the same
 * values doesn't draw the node again. `node` is compared by identity: a change made inside the
 * same object would go unnoticed.
 */
const isSame = (before: PlainNodeProps, now: PlainNodeProps): boolean =>
	before.registry === now.registry &&
	(Object.keys(now.view) as (keyof NodeView)[]).every((key) => before.view[key] === now.view[key])

/** A node that holds no others, in as much detail as the zoom allows. */
export const PlainNode = memo(function PlainNode({ view }: PlainNodeProps) {
	const { node, lodLevel, mark } = view
	if (lodLevel === 0) return <FullNode view={view} />
	return (
		<NodeElement view={view}>
			{lodLevel === 1 ? <NodeCard node={node} /> : <NodeChip node={node} />}
			{mark && <div className="node-mark node-sized-name" data-mark={mark} />}
		</NodeElement>
	)
}, isSame)

/**
 * The hover state lives here, so pointing at a node draws only that node again, and the state is
 * dropped when the node goes to another level of detail.
 */
function FullNode({ view }: { view: NodeView }) {
	const { node, mark, isSelected } = view
	const [isHovered, setHovered] = useState(false)
	const { imageUrl, videoUrl, bgColor } = (node.data ?? {}) as Record<string, string | undefined>
	// In the app's own bodies, pictures and films fill the whole box. What plugins draw lies on a card.
	const isBare = (imageUrl || videoUrl) && isOfOwnKind(node.type) && hasBody(node.type)
	// A name of blanks counts as none: its tab then appears only while the node is selected or
	// hovered, whereas a named node keeps its tab.
	const isNamed = Boolean(node.name?.trim())
	return (
		<NodeElement view={view} onPointerEnter={() => setHovered(true)} onPointerLeave={() => setHovered(false)}>
			{mark === 'working' && <div className="node-gen-halo" />}
			<div
				className={isBare ? 'node-box node-bare' : 'node-box node-card'}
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
		<div className="node-tab node-sized-name" data-named={isNamed || undefined}>
			<NodeNameEditor node={node} onRename={(id, name) => onUpdateNode(id, { name })} />
		</div>
	)
}
