import type { ComponentProps } from 'react'
import { cn } from '#shared'

/** An action among words: it looks like a link. */
export const LinkButton = ({ className, ...rest }: ComponentProps<'button'>) => (
	<button
		type="button"
		{...rest}
		className={cn('rounded-xs text-primary-ink text-xs underline-offset-2 hover:underline', className)}
	/>
)
