/*
 * Draws a tag as a rounded chip with its description as the tooltip and room for extra content
 * after the name.
 */
import type { ReactNode } from 'react'
import type { PublishTag } from '#shared'

interface TagChipProps {
	/**
	 * Only the name is required; without a colour the chip keeps its `bg-muted` background.
	 */
	tag: Pick<PublishTag, 'name'> & Partial<PublishTag>
	/** After the name. */
	children?: ReactNode
}

export const TagChip = ({ tag: { name, color, onColor, description }, children }: TagChipProps) => (
	<span
		data-tooltip={description}
		style={{ backgroundColor: color, color: onColor }}
		className="inline-flex h-5 max-w-48 items-center gap-1 rounded-full bg-muted px-2 text-xs"
	>
		<span className="truncate">{name}</span>
		{children}
	</span>
)
