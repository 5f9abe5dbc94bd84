import { X } from 'lucide-react'
import type { FocusEvent, ReactNode } from 'react'
import { cn } from '#shared'
import { IconButton } from '../../ui'

interface EditorRowProps {
	label: string
	/** The row stands beside another one, so its label takes no fixed width. */
	inline?: boolean
	onBlur?(event: FocusEvent): void
	children: ReactNode
}

/** One field of a shot, its name at the left. */
export const EditorRow = ({ label, inline, onBlur, children }: EditorRowProps) => (
	<div className="flex gap-2">
		<span className={cn('shrink-0 pt-2 text-muted-foreground text-xs', !inline && 'w-20')}>{label}</span>
		{/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a part of the row */}
		<div role="group" aria-label={label} onBlur={onBlur} className="min-w-0 flex-1">
			{children}
		</div>
	</div>
)

export const RemoveButton = ({ label, onClick }: { label: string; onClick(): void }) => (
	<IconButton size="sm" label={label} onClick={onClick}>
		<X />
	</IconButton>
)
