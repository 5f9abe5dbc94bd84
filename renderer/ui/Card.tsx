/*
 * Builds a panel from thin `div` wrappers that the caller nests. Each spreads the caller's props
 * first and sets its own className after them, so a passed class is merged with the built-in ones
 * instead of replacing them.
 */
import type { ComponentProps } from 'react'
import { cn } from '#shared'

/** A flat panel. ListRows inside it are parted by hairlines. */
export const Card = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div {...rest} data-slot="card" className={cn('surface-card overflow-hidden rounded-lg', className)} />
)

/**
 * Finds a CardAction by its `data-slot` and only then makes a second column, so renaming that slot
 * would break the layout.
 */
export const CardHeader = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div
		{...rest}
		data-slot="card-header"
		className={cn(
			'grid auto-rows-min items-start gap-1 px-4 pt-3.5 pb-3 has-data-[slot=card-action]:grid-cols-[1fr_auto]',
			className,
		)}
	/>
)

export const CardTitle = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div {...rest} data-slot="card-title" className={cn('font-semibold text-sm', className)} />
)

/** Stands at the right of the header. */
export const CardAction = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div
		{...rest}
		data-slot="card-action"
		className={cn('col-start-2 row-span-2 row-start-1 self-start justify-self-end', className)}
	/>
)

export const CardContent = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div {...rest} className={cn('px-4 pb-4', className)} />
)
