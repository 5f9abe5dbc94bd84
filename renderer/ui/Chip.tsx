import type { ComponentProps } from 'react'
import { cn } from '#shared'

interface ChipProps extends ComponentProps<'button'> {
	pressed: boolean
	/** Says more on hover. */
	tooltip?: string
	size?: 'sm' | 'md'
}

const sizes = { sm: 'h-5 px-1.5', md: 'h-[26px] px-2.5' }

/** A small text button that is switched on and off, such as a filter. */
export const Chip = ({ pressed, tooltip, size = 'md', className, ...rest }: ChipProps) => (
	<button
		type="button"
		aria-pressed={pressed}
		data-tooltip={tooltip}
		{...rest}
		className={cn(
			'inline-flex shrink-0 items-center whitespace-nowrap rounded-full border text-xs transition',
			pressed
				? 'border-primary/40 bg-primary/15 font-medium text-primary-ink hover:bg-primary/20'
				: 'border-input text-muted-foreground hover:bg-accent hover:text-accent-foreground',
			sizes[size],
			className,
		)}
	/>
)
