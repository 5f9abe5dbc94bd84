/*
 * Draws a group as a strip when collapsed, as a chip at detail level 2, and otherwise as a box
 * with its name, its children and a resize handle. Being collapsed is tested first, so it wins at
 * every level.
 */
import type { CSSProperties } from 'react'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { ChipFace } from './ChipFace'
import { ContainerName } from './ContainerName'
import { type ContainerProps, NodeElement } from './NodeElement'
import { ResizeHandle } from './ResizeHandle'
import { Strip } from './Strip'

/** Nodes that move together. */
export function GroupView({ view, children }: ContainerProps) {
	const { node, lodLevel } = view
	const bgColor = node.data?.bgColor as string | undefined
	// The background colour comes first, then the node's own colour, then the default, and an
	// empty string counts as none. The full box below gets only the background colour, so a group
	// with just `color` shows it as a strip or chip alone.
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
			{/* In full detail, the names of the group's nodes may reach above its edge, so its own name has to be higher. */}
			<div className="group-label node-sized-name" data-above-names={lodLevel === 0 || undefined} data-group-label>
				<ContainerName node={node} />
			</div>
			{children}
			<ResizeHandle view={view} kind="group" />
		</NodeElement>
	)
}
