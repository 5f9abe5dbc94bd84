import type { ReactNode } from 'react'
import type { CanvasNode } from '#shared'
import { isContainer } from '../store'
import { FrameView } from './FrameView'
import { GroupView } from './GroupView'
import type { LodLevel } from './lodLevel'
import { PlainNode } from './PlainNode'
import { type NodeView, useNodeView } from './useNodeView'

export interface ContainerProps {
	view: NodeView
	lodLevel: LodLevel
	/** The views of what it holds, each placed from its upper left corner. */
	children?: ReactNode
}

export interface DrawnNode {
	node: CanvasNode
	lodLevel: LodLevel
}

interface NodeListProps {
	nodes: readonly DrawnNode[]
	/** What is drawn in each container. */
	inside: ReadonlyMap<string, DrawnNode[]>
	/** Revision of the node registry: another one may have other bodies. */
	registry: number
}

export const NodeList = ({ nodes, inside, registry }: NodeListProps) =>
	nodes.map(({ node, lodLevel }) =>
		isContainer(node) ? (
			<ContainerView key={node.id} id={node.id} lodLevel={lodLevel} inside={inside} registry={registry} />
		) : (
			<PlainNode key={node.id} id={node.id} lodLevel={lodLevel} registry={registry} />
		),
	)

interface ContainerViewProps extends Omit<NodeListProps, 'nodes'> {
	id: string
	lodLevel: LodLevel
}

function ContainerView({ id, lodLevel, inside, registry }: ContainerViewProps) {
	const view = useNodeView(id)
	if (!view) return null
	const View = view.node.type === 'frame' ? FrameView : GroupView
	return (
		<View view={view} lodLevel={lodLevel}>
			{lodLevel < 2 && <NodeList nodes={inside.get(id) ?? []} inside={inside} registry={registry} />}
		</View>
	)
}
