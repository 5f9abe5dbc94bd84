/*
 * Joins a Radix checkbox with a label and translates "mixed" to and from the library's
 * "indeterminate". The caller holds the state: a click only calls `onChange`, and the box changes
 * once the new `checked` arrives.
 */
import { Check, Minus } from 'lucide-react'
import { Checkbox as Primitive } from 'radix-ui'
import { type ReactNode, useId } from 'react'
import { cn } from '#shared'

export interface CheckboxProps {
	/** "mixed" if the box stands for several things and only some of them are on. */
	checked: boolean | 'mixed'
	/**
	 * Gets a plain boolean, never "mixed". A click on a mixed box gives `true`.
	 */
	onChange: (checked: boolean) => void
	disabled?: boolean
	className?: string
	children: ReactNode
}

export function Checkbox({ checked, onChange, disabled, className, children }: CheckboxProps) {
	// Ties the label to its box, so a click on the text switches it too, even with several
	// checkboxes on a page.
	const id = useId()
	return (
		<div className={cn('flex items-start gap-2', disabled && 'opacity-50', className)}>
			<Primitive.Root
				id={id}
				checked={checked === 'mixed' ? 'indeterminate' : checked}
				onCheckedChange={(next) => onChange(next === true)}
				disabled={disabled}
				className="mt-px inline-flex size-4 shrink-0 items-center justify-center rounded-xs border border-foreground/35 bg-background text-primary-foreground transition-colors data-[state=checked]:border-primary data-[state=indeterminate]:border-primary data-[state=checked]:bg-primary data-[state=indeterminate]:bg-primary"
			>
				<Primitive.Indicator>
					{checked === 'mixed' ? (
						<Minus aria-hidden className="size-3 stroke-3" />
					) : (
						<Check aria-hidden className="size-3 stroke-3" />
					)}
				</Primitive.Indicator>
			</Primitive.Root>
			<label htmlFor={id}>{children}</label>
		</div>
	)
}
