import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '#shared'
import { busyProps } from './busyProps'
import { Spinner } from './Spinner'

export interface ButtonProps extends ComponentProps<'button'> {
	/** Use `primary` only for the main button of a screen. */
	look?: 'primary' | 'outline' | 'quiet' | 'danger'
	size?: 'sm' | 'md' | 'lg'
	/** Shows a spinner and takes no clicks; the button keeps its focus. */
	busy?: boolean
	/** Gives its look to the one child, such as a link, instead of making a button. */
	asChild?: boolean
}

const looks = {
	primary: 'bg-primary font-medium text-primary-foreground not-disabled:hover:bg-primary-hover',
	outline: 'border text-foreground border-input not-disabled:hover:bg-accent not-disabled:hover:text-accent-foreground',
	quiet: 'text-foreground not-disabled:hover:bg-accent not-disabled:hover:text-accent-foreground',
	danger: 'bg-destructive font-medium text-destructive-foreground not-disabled:hover:brightness-[1.06]',
}

const sizes = {
	sm: 'h-[26px] gap-1.5 px-2 text-xs rounded-sm',
	md: 'h-[30px] gap-1.5 px-2.5 text-sm rounded-md',
	lg: 'h-[34px] gap-2 px-3.5 text-sm rounded-md',
}

export function Button({ look = 'outline', size = 'md', busy, asChild, className, children, ...rest }: ButtonProps) {
	const classes = cn(
		'inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap transition',
		'not-disabled:active:scale-[0.98] disabled:opacity-50',
		looks[look],
		sizes[size],
		className,
	)
	if (asChild) {
		return (
			<Slot.Root className={classes} {...(rest as object)}>
				{children}
			</Slot.Root>
		)
	}
	return (
		<button type="button" {...rest} className={classes} {...busyProps(busy, rest.onClick)}>
			{busy && <Spinner />}
			{children}
		</button>
	)
}
