import type { ReactNode } from 'react'
import { cn } from '#shared'

export interface ListRowProps {
	/** A picture, an icon or a tile at the start. */
	media?: ReactNode
	title: ReactNode
	detail?: ReactNode
	/** Controls at the end; they keep their own clicks. */
	actions?: ReactNode
	selected?: boolean
	/** Makes the whole row one button. */
	onClick?: () => void
	className?: string
}

export function ListRow({ media, title, detail, actions, selected, onClick, className }: ListRowProps) {
	return (
		<div
			className={cn(
				'relative flex min-h-12 items-center gap-3 border-border border-b px-3.5 py-2.5 transition-colors last:border-b-0',
				onClick && 'hover:bg-accent/50',
				selected && 'bg-accent',
				className,
			)}
		>
			{media}
			<div className="grid min-w-0 flex-1 gap-px">
				{onClick ? (
					// The button's ::after covers the row. The row can't be a button, because it contains other buttons.
					<button
						type="button"
						aria-pressed={selected}
						onClick={onClick}
						className="truncate text-left font-medium outline-none after:absolute after:inset-0 focus-visible:after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
					>
						{title}
					</button>
				) : (
					<div className="truncate font-medium">{title}</div>
				)}
				{detail && <div className="truncate text-muted-foreground text-xs">{detail}</div>}
			</div>
			{actions && <div className="relative flex shrink-0 items-center gap-2">{actions}</div>}
		</div>
	)
}
