import type { ComponentProps, ReactNode } from 'react'
import { useLocale } from '../../core/locale'
import { nodeElements, useElementOf } from '../store'
import type { NodeView } from './nodeViews'
import { spokenName } from './spokenName'

export interface ContainerProps {
	view: NodeView
	/** The elements of the nodes in the container, placed from its upper left corner. */
	children: ReactNode
}

interface NodeElementProps extends Omit<ComponentProps<'div'>, 'ref'> {
	view: NodeView
	/** The `z-index` of a node that is neither selected nor focused. */
	level?: 0 | 1
	/** The contents decide the size, or only the height. */
	fit?: 'content' | 'height'
}

/**
 * The outer element of each node, group and frame. It has the place, the size and the state, such as `data-selected`.
 */
export function NodeElement({ view, level = 1, fit, className, style, ...rest }: NodeElementProps) {
	const { node, x, y, isSelected, isFocused, isLocked, isSearchHit } = view
	const { t } = useLocale()
	return (
		// biome-ignore lint/a11y/useSemanticElements: a fieldset has a border and a size of its own
		<div
			role="group"
			aria-label={spokenName(node, t)}
			tabIndex={-1}
			{...rest}
			ref={useElementOf(nodeElements, node.id)}
			className={className ? `node ${className}` : 'node'}
			data-node-id={node.id}
			data-selected={isSelected || undefined}
			data-search-hit={isSearchHit ? 'true' : undefined}
			data-locked={isLocked || undefined}
			style={{
				...style,
				left: x,
				top: y,
				width: fit === 'content' ? undefined : node.width,
				height: fit ? undefined : node.height,
				zIndex: isSelected || isFocused ? 50 : level,
			}}
		/>
	)
}
