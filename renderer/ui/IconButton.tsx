import type { ComponentProps } from 'react'
import { cn } from '#shared'
import { Spinner } from './Spinner'

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'aria-label'> {
	/** The accessible name and the tooltip. */
	label: string
	/** As people read it: "Ctrl+Z". */
	shortcut?: string
	/** Set it on buttons that switch something on and off. */
	pressed?: boolean
	busy?: boolean
	size?: 'sm' | 'md' | 'lg'
	look?: 'quiet' | 'primary'
}

const sizes = { sm: 'size-6 rounded-sm', md: 'size-[30px] rounded-md', lg: 'size-[34px] rounded-[10px]' }
const looks = {
	quiet:
		'text-muted-foreground enabled:hover:bg-accent enabled:hover:text-accent-foreground data-[state=open]:bg-accent data-[state=open]:text-accent-foreground',
	primary: 'bg-primary text-primary-foreground enabled:hover:bg-primary-hover',
}

export function IconButton(props: IconButtonProps) {
	const { label, shortcut, pressed, busy, size = 'md', look = 'quiet', className, children, ...rest } = props
	return (
		<button
			type="button"
			{...rest}
			aria-label={label}
			aria-pressed={pressed}
			aria-busy={busy || undefined}
			disabled={rest.disabled || busy}
			data-tooltip={label}
			data-tooltip-keys={shortcut}
			className={cn(
				'inline-flex shrink-0 items-center justify-center transition enabled:active:scale-95 disabled:opacity-40',
				sizes[size],
				looks[look],
				pressed && 'bg-primary/15 text-primary-ink enabled:hover:bg-primary/20 enabled:hover:text-primary-ink',
				className,
			)}
		>
			{busy ? <Spinner /> : children}
		</button>
	)
}
