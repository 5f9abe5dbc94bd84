import type { ComponentProps } from 'react'
import { cn } from '#shared'
import { busyProps } from './busyProps'
import { Spinner } from './Spinner'

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'aria-label'> {
	/** The accessible name and the tooltip. */
	label: string
	/** Why the button is disabled. It becomes the tooltip and the accessible description. */
	reason?: string
	/** As people read it: "Ctrl+Z". */
	shortcut?: string
	/** Set it on buttons that switch something on and off. */
	pressed?: boolean
	/** Shows a spinner and takes no clicks. */
	busy?: boolean
	size?: 'sm' | 'md' | 'lg'
	look?: 'quiet' | 'primary'
}

const sizes = { sm: 'size-6 rounded-sm', md: 'size-[30px] rounded-md', lg: 'size-[34px] rounded-[10px]' }
const looks = {
	quiet:
		'text-muted-foreground not-disabled:hover:bg-accent not-disabled:hover:text-accent-foreground data-[state=open]:bg-accent data-[state=open]:text-accent-foreground',
	primary: 'bg-primary text-primary-foreground not-disabled:hover:bg-primary-hover',
}

export function IconButton(props: IconButtonProps) {
	const { label, reason, shortcut, pressed, busy, size = 'md', look = 'quiet', className, children, ...rest } = props
	return (
		<button
			type="button"
			aria-description={reason}
			{...rest}
			{...busyProps(busy, rest.onClick)}
			aria-label={label}
			aria-pressed={pressed}
			data-tooltip={reason ?? label}
			data-tooltip-keys={shortcut}
			className={cn(
				'inline-flex shrink-0 items-center justify-center transition not-disabled:active:scale-95 disabled:opacity-40',
				sizes[size],
				looks[look],
				pressed &&
					'bg-primary/15 text-primary-mark not-disabled:hover:bg-primary/20 not-disabled:hover:text-primary-mark',
				className,
			)}
		>
			{busy ? <Spinner /> : children}
		</button>
	)
}
