import type { CSSProperties } from 'react'
import type { CanvasNode } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { useView } from '../store'
import { useCallbacks } from '../view/CallbacksContext'
import { ChipFace } from './ChipFace'
import { InlineEditor } from './InlineEditor'
import { type ContainerProps, NodeElement } from './NodeElement'
import { ResizeHandle } from './ResizeHandle'
import { Strip } from './Strip'

/** Nodes that move together. */
export function GroupView({ view, children }: ContainerProps) {
	const { node, lodLevel } = view
	const bgColor = node.data?.bgColor as string | undefined
	const color = bgColor || node.color || DEFAULT_NODE_COLOR
	if (node.collapsed) {
		return (
			<NodeElement view={view} fit="content">
				<Strip color={color} label={node.label} />
			</NodeElement>
		)
	}
	if (lodLevel === 2) {
		return (
			<NodeElement view={view}>
				<ChipFace node={node} color={color}>
					<span className="truncate">{node.label}</span>
				</ChipFace>
			</NodeElement>
		)
	}
	return (
		<NodeElement
			view={view}
			level={0}
			className="group-node"
			data-coloured={bgColor ? true : undefined}
			style={bgColor ? ({ '--group-color': bgColor } as CSSProperties) : undefined}
		>
			<div className="group-box" />
			<GroupLabel node={node} hasNamesBelow={lodLevel === 0} />
			{children}
			<ResizeHandle view={view} kind="group" />
		</NodeElement>
	)
}

interface GroupLabelProps {
	node: CanvasNode
	/** The names of its nodes reach out of it. */
	hasNamesBelow: boolean
}

function GroupLabel({ node, hasNamesBelow }: GroupLabelProps) {
	const { onUpdateNode } = useCallbacks()
	const isRenaming = useView((view) => view.renamedGroupId === node.id)
	return (
		<div className="group-label node-sized-name" data-above-names={hasNamesBelow || undefined} data-group-label>
			{isRenaming ? (
				<InlineEditor
					value={node.label}
					onCommit={(text) => onUpdateNode(node.id, { label: text.trim() || node.label })}
					onClose={() => useView.setState({ renamedGroupId: undefined })}
				/>
			) : (
				node.label
			)}
		</div>
	)
}
