import { CircleAlert } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '#shared'
import { translateReason, useLocale } from '../core/locale'

/** A notice that stays: an icon, a title and an AlertDescription. */
export const Alert = ({ icon, className, children, ...rest }: ComponentProps<'div'> & { icon?: ReactNode }) => (
	<div
		role="alert"
		{...rest}
		className={cn(
			'grid grid-cols-[auto_1fr] gap-x-2.5 gap-y-0.5 rounded-lg border border-border bg-card px-3.5 py-3 font-medium [&>:not(svg)]:col-start-2 [&>svg]:mt-px',
			className,
		)}
	>
		{icon}
		{children}
	</div>
)

export const AlertDescription = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div
		{...rest}
		data-slot="alert-description"
		className={cn('col-start-2 font-normal text-muted-foreground text-sm', className)}
	/>
)

export interface ErrorLineProps {
	/** A tinted box, for errors that need more than a line. */
	boxed?: boolean
	/** Screen readers have announced this error already, so it isn't announced again. */
	isAnnounced?: boolean
	/** A button that may solve the problem, such as "Retry". */
	action?: ReactNode
	className?: string
	children: ReactNode
}

/** Shows an error beside the control that failed. Pass the error's own message, because it is translated here. */
export function ErrorLine({ boxed, isAnnounced, action, className, children }: ErrorLineProps) {
	const { locale } = useLocale()
	return (
		<div
			role={isAnnounced ? undefined : 'alert'}
			className={cn(
				'flex select-text gap-2 text-destructive-ink text-sm',
				action ? 'items-center' : 'items-start',
				boxed && 'rounded-md bg-destructive/12 px-2.5 py-2',
				className,
			)}
		>
			{!boxed && <CircleAlert aria-hidden className="mt-px" />}
			<div className="min-w-0 flex-1 break-words">
				{typeof children === 'string' ? translateReason(children, locale) : children}
			</div>
			{action}
		</div>
	)
}
