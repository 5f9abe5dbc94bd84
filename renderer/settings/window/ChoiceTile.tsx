/*
 * Draws a button that looks pressed while `isChosen` is true; the caller keeps the choice.
 */
import type { ComponentProps } from 'react'
import { cn } from '#shared'

/**
 * Other button props are passed on and can replace `type` and `aria-pressed`.
 */
interface ChoiceTileProps extends ComponentProps<'button'> {
	isChosen: boolean
}

/** One of a few choices that stand side by side. */
export const ChoiceTile = ({ isChosen, className, ...rest }: ChoiceTileProps) => (
	<button
		type="button"
		aria-pressed={isChosen}
		{...rest}
		className={cn(
			'flex min-w-0 items-center gap-2 rounded-md border border-input px-2.5 py-2 text-left transition hover:bg-accent/50',
			isChosen && 'border-primary bg-primary/10 font-medium ring-1 ring-primary hover:bg-primary/10',
			className,
		)}
	/>
)
