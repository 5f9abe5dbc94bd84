import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '#shared'
import { Spinner } from './Spinner'

export interface ButtonProps extends ComponentProps<'button'> {
	/** `primary` marks the one next step of a screen. */
	look?: 'primary' | 'outline' | 'quiet' | 'danger'
	size?: 'sm' | 'md' | 'lg'
	/** Shows a spinner and takes no clicks; the button keeps its focus. */
	busy?: boolean
	/** Gives look and behaviour to the one child, such as a link. */
	asChild?: boolean
}

const looks = {
	primary: 'bg-primary font-medium text-primary-foreground enabled:hover:bg-primary-hover',
	outline: 'border text-foreground border-input enabled:hover:bg-accent enabled:hover:text-accent-foreground',
	quiet: 'text-foreground enabled:hover:bg-accent enabled:hover:text-accent-foreground',
	danger: 'bg-destructive font-medium text-destructive-foreground enabled:hover:brightness-[1.06]',
}

const sizes = {
	sm: 'h-[26px] gap-1.5 px-2 text-xs rounded-sm',
	md: 'h-[30px] gap-1.5 px-2.5 text-sm rounded-md',
	lg: 'h-[34px] gap-2 px-3.5 text-sm rounded-md',
}

export function Button({ look = 'outline', size = 'md', busy, asChild, className, children, ...rest }: ButtonProps) {
	const classes = cn(
		'inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap transition',
		'enabled:active:scale-[0.98] disabled:opacity-50',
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
		<button
			type="button"
			{...rest}
			className={classes}
			aria-busy={busy || undefined}
			aria-disabled={busy || undefined}
			onClick={busy ? (event) => event.preventDefault() : rest.onClick}
		>
			{busy && <Spinner />}
			{children}
		</button>
	)
}
