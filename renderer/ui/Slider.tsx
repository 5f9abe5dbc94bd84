/*
 * Wraps the Radix slider, which works with a list of values, as a slider with one number and one
 * thumb. The number is packed into a list on the way in, and the first entry is taken out again
 * for both callbacks.
 */
import { Slider as Primitive } from 'radix-ui'
import { cn } from '#shared'

export interface SliderProps {
	/** The accessible name. */
	label: string
	/**
	 * The caller must store what `onChange` reports and pass it back here, or the thumb doesn't
	 * move.
	 */
	value: number
	min?: number
	max?: number
	step?: number
	/** At each move. */
	onChange: (value: number) => void
	/** When the pointer lets go, and at each key press. Save the value then. */
	onCommit?: (value: number) => void
	disabled?: boolean
	className?: string
}

export function Slider({ label, value, onChange, onCommit, className, ...range }: SliderProps) {
	return (
		<Primitive.Root
			{...range}
			value={[value]}
			onValueChange={([next = value]) => onChange(next)}
			onValueCommit={([next = value]) => onCommit?.(next)}
			className={cn('relative flex h-5 w-full touch-none items-center data-[disabled]:opacity-50', className)}
		>
			<Primitive.Track className="relative h-1 grow rounded-full bg-foreground/15 forced-colors:border">
				<Primitive.Range className="absolute h-full rounded-full bg-primary" />
			</Primitive.Track>
			<Primitive.Thumb
				aria-label={label}
				className="block size-4 rounded-full border border-black/10 bg-white shadow-sm transition-transform hover:scale-110"
			/>
		</Primitive.Root>
	)
}
