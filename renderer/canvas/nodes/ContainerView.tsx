import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { boardIndex, isContainer, useCanvas, useNode } from '../store'
import { FrameView } from './FrameView'
import { GroupView } from './GroupView'
import type { LodLevel } from './lodLevel'
import { PlainNode } from './PlainNode'

export interface ContainerProps {
	node: CanvasNode
	lodLevel: LodLevel
	/** The views of what it holds, each placed from its upper left corner. */
	children?: ReactNode
}

interface NodeListProps {
	nodes: readonly CanvasNode[]
	/** Ids of what is near enough to be drawn. */
	drawn: ReadonlySet<string>
	lodLevel: LodLevel
}

export const NodeList = ({ nodes, drawn, lodLevel }: NodeListProps) =>
	nodes
		.filter((node) => drawn.has(node.id))
		.map((node) =>
			isContainer(node) ? (
				<ContainerView key={node.id} id={node.id} drawn={drawn} lodLevel={lodLevel} />
			) : (
				<PlainNode key={node.id} id={node.id} lodLevel={lodLevel} />
			),
		)

function ContainerView({ id, drawn, lodLevel }: { id: string } & Omit<NodeListProps, 'nodes'>) {
	const node = useNode(id)
	const held = useCanvas((canvas) => boardIndex(canvas.nodes).inside.get(id))
	if (!node) return null
	const View = node.type === 'frame' ? FrameView : GroupView
	return (
		<View node={node} lodLevel={lodLevel}>
			{lodLevel < 2 && held && <NodeList nodes={held} drawn={drawn} lodLevel={lodLevel} />}
		</View>
	)
}
