import type { ReactNode } from 'react'
import { cn } from '#shared'

export interface EmptyStateProps {
	icon: ReactNode
	title: ReactNode
	detail?: ReactNode
	/** A button that helps the user on, such as one that adds the first entry. */
	action?: ReactNode
	className?: string
}

export const EmptyState = ({ icon, title, detail, action, className }: EmptyStateProps) => (
	<div className={cn('flex flex-col items-center justify-center gap-1 px-6 py-10 text-center', className)}>
		<div className="mb-2 flex size-11 items-center justify-center rounded-lg bg-muted text-muted-foreground [&_svg]:size-5">
			{icon}
		</div>
		<div className="font-medium">{title}</div>
		{detail && <div className="max-w-80 text-balance text-muted-foreground">{detail}</div>}
		{action && <div className="mt-3 flex gap-2">{action}</div>}
	</div>
)
