/*
 * Draws a frame in a form chosen by its level of detail and by whether it is collapsed. At level 2
 * it is a strip or a chip, without children. At finer levels it has a header, a backdrop and a
 * resize handle, and shows its children only while open. The collapse button keeps no state of its
 * own: it sends the change through `onUpdateNode`, and the form follows from the node.
 */
import { ChevronDown, ChevronRight } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useLocale } from '../../core/locale'
import { DEFAULT_FRAME_COLOR } from '../defaultColors'
import { useCallbacks } from '../view/CallbacksContext'
import { ChipFace } from './ChipFace'
import { ContainerName } from './ContainerName'
import { type ContainerProps, NodeElement } from './NodeElement'
import { ResizeHandle } from './ResizeHandle'
import { Strip } from './Strip'

/** A titled backdrop that grows with what lies on it. */
export function FrameView({ view, children }: ContainerProps) {
	const { node, lodLevel } = view
	const { t } = useLocale()
	const { onUpdateNode } = useCallbacks()
	// An empty colour also gives way to the default, which `??` would not do.
	const color = node.color || DEFAULT_FRAME_COLOR
	const isCollapsed = Boolean(node.collapsed)
	if (lodLevel === 2) {
		// A collapsed frame takes the size of its strip, because `content` leaves out both width
		// and height. An open one keeps the node's own size.
		return (
			<NodeElement view={view} fit={isCollapsed ? 'content' : undefined}>
				{isCollapsed ? (
					<Strip color={color} label={node.label} />
				) : (
					<ChipFace node={node} color={color}>
						<span className="truncate">{node.label}</span>
					</ChipFace>
				)}
			</NodeElement>
		)
	}
	// From here on, a collapsed frame keeps the node's width and lets its contents set the height.
	// It lies at level 1 like plain nodes, while an open frame lies at 0, beneath them. Selection
	// or focus overrides both levels.
	const Chevron = isCollapsed ? ChevronRight : ChevronDown
	return (
		<NodeElement
			view={view}
			level={isCollapsed ? 1 : 0}
			fit={isCollapsed ? 'height' : undefined}
			className="frame"
			data-collapsed={isCollapsed || undefined}
		>
			<div className="frame-box" style={{ backgroundColor: node.data?.bgColor as string | undefined }} />
			{/* A collapsed frame doesn't enlarge its name when the board is zoomed out. */}
			<div className={isCollapsed ? 'frame-header' : 'frame-header node-sized-name'}>
				<span className="frame-badge" style={{ '--frame-color': color } as CSSProperties}>
					F
				</span>
				<div className="frame-label" data-frame-label>
					<ContainerName node={node} />
				</div>
				<button
					type="button"
					className="frame-collapse"
					aria-label={t(isCollapsed ? 'frameNode.expand' : 'frameNode.collapse')}
					title={t(isCollapsed ? 'common.expand' : 'common.collapse')}
					onPointerDown={(event) => event.stopPropagation()}
					onDoubleClick={(event) => event.stopPropagation()}
					onClick={(event) => {
						// Keeps the click from React handlers further out, as the handlers above
						// do for the press and the double click.
						event.stopPropagation()
						onUpdateNode(node.id, { collapsed: !isCollapsed })
					}}
				>
					<Chevron />
				</button>
			</div>
			{!isCollapsed && children}
			<ResizeHandle view={view} kind="frame" />
		</NodeElement>
	)
}
