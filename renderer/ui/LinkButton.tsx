import type { ComponentProps } from 'react'
import { cn } from '#shared'

/** A button inside a text. It looks like a link. */
export const LinkButton = ({ className, ...rest }: ComponentProps<'button'>) => (
	<button
		type="button"
		{...rest}
		className={cn('rounded-xs text-primary-ink text-xs underline-offset-2 hover:underline', className)}
	/>
)
