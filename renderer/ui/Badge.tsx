import type { ReactNode } from 'react'
import { cn } from '#shared'

/** `plain` has no background. Use the others only if the badge tells a state, can be clicked or lies on a picture. */
const tones = {
	plain: 'text-muted-foreground',
	neutral: 'bg-secondary text-secondary-foreground',
	primary: 'bg-primary/15 text-primary-ink',
	success: 'bg-success/15 text-success-ink',
	warning: 'bg-warning/18 text-warning-ink',
	info: 'bg-info/15 text-info-ink',
	danger: 'bg-destructive/12 text-destructive-ink',
}

export interface BadgeProps {
	tone?: keyof typeof tones
	className?: string
	children: ReactNode
}

export const Badge = ({ tone = 'plain', className, children }: BadgeProps) => (
	<span
		className={cn(
			'inline-flex h-5 shrink-0 items-center gap-1 whitespace-nowrap rounded-sm text-xs tabular-nums',
			tone !== 'plain' && 'px-1.5 font-medium',
			tones[tone],
			className,
		)}
	>
		{children}
	</span>
)
