import { Progress as Primitive } from 'radix-ui'
import { cn } from '#shared'

export interface ProgressProps {
	/** The accessible name. */
	label: string
	/** 0 to 100; without it the bar shows that work goes on, but not how far it is. */
	value?: number
	className?: string
}

export const Progress = ({ label, value, className }: ProgressProps) => (
	<Primitive.Root
		aria-label={label}
		value={value ?? null}
		className={cn('h-1 w-full overflow-hidden rounded-full bg-foreground/12', className)}
	>
		<Primitive.Indicator
			className={cn(
				'h-full rounded-full bg-primary',
				value === undefined ? 'w-2/5 animate-sweep' : 'transition-[width] duration-300',
			)}
			style={{ width: value === undefined ? undefined : `${Math.min(100, Math.max(0, value))}%` }}
		/>
	</Primitive.Root>
)
