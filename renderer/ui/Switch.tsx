/*
 * Draws an on/off switch whose state belongs to the caller: a click reports the wanted state
 * through `onChange`, and the thumb moves once `checked` follows.
 */
import { Switch as Primitive } from 'radix-ui'
import { cn } from '#shared'
import { useFieldNames } from './Field'

export interface SwitchProps {
	/** The accessible name; give none in a Field. */
	label?: string
	checked: boolean
	onChange: (checked: boolean) => void
	disabled?: boolean
	className?: string
}

/**
 * The thumb's travel depends on the track's size: 34px less 2px padding on both sides and the 16px
 * thumb leaves 14px, which is `translate-x-3.5`. Change them together.
 */
export function Switch({ label, checked, onChange, disabled, className }: SwitchProps) {
	const names = useFieldNames(label)
	return (
		<Primitive.Root
			{...names}
			checked={checked}
			onCheckedChange={onChange}
			disabled={disabled}
			className={cn(
				'inline-flex h-5 w-[34px] shrink-0 items-center rounded-full bg-foreground/15 p-0.5 transition-colors data-[state=checked]:bg-primary disabled:opacity-50 dark:bg-foreground/20',
				className,
			)}
		>
			<Primitive.Thumb className="size-4 rounded-full bg-white shadow-sm transition-transform duration-160 data-[state=checked]:translate-x-3.5" />
		</Primitive.Root>
	)
}
