/*
 * Draws the name of a key as a small framed box, with the caller's `className` passed last to
 * `cn`.
 */
import type { ComponentProps } from 'react'
import { cn } from '#shared'

export function Kbd({ className, ...rest }: ComponentProps<'kbd'>) {
	return (
		<kbd
			{...rest}
			className={cn(
				'inline-flex h-5 min-w-5 items-center justify-center rounded-xs border border-input bg-muted px-1.5 font-sans text-muted-foreground text-xs',
				className,
			)}
		/>
	)
}
