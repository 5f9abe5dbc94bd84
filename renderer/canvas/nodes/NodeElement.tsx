import type { ComponentProps } from 'react'
import { type CanvasNode, cn } from '#shared'
import { nodeElements, useElementOf } from '../store'
import { useIsFocused, useIsLocked, useIsSearchHit, useIsSelected, usePlace } from './nodeState'

interface NodeElementProps extends Omit<ComponentProps<'div'>, 'ref'> {
	node: CanvasNode
	/** Where it lies among others while it is not selected. */
	level?: 0 | 1
	/** Its contents decide the size, or only the height. */
	fit?: 'content' | 'height'
}

/** The element that every node, group and frame stands on: its place, size and marks. */
export function NodeElement({ node, level = 1, fit, className, style, ...rest }: NodeElementProps) {
	const isSelected = useIsSelected(node.id)
	const isFocused = useIsFocused(node.id)
	return (
		<div
			{...rest}
			ref={useElementOf(nodeElements, node.id)}
			className={cn('node', className)}
			data-node-id={node.id}
			data-selected={isSelected || undefined}
			data-search-hit={useIsSearchHit(node.id) ? 'true' : undefined}
			data-locked={useIsLocked(node) || undefined}
			style={{
				...style,
				transform: usePlace(node.id),
				width: fit === 'content' ? undefined : node.width,
				height: fit ? undefined : node.height,
				zIndex: isSelected || isFocused ? 50 : level,
			}}
		/>
	)
}
