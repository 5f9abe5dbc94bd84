import type { ComponentProps, ReactNode } from 'react'
import { cn } from '#shared'
import { useFieldNames } from './Field'

/** The look of the frame around a field. */
export const fieldClass =
	'w-full min-w-0 rounded-md border border-input bg-background text-foreground text-sm outline-none transition-[border-color,box-shadow] focus-within:border-focus focus-within:shadow-[0_0_0_1px_var(--focus)] has-disabled:opacity-50 has-aria-invalid:border-destructive has-aria-invalid:shadow-none'

export interface InputProps extends Omit<ComponentProps<'input'>, 'size'> {
	/** Before the text, such as a magnifier. */
	icon?: ReactNode
	/** After the text, such as a small IconButton. */
	action?: ReactNode
}

/** `className` is for the whole field, not for the `<input>`. */
export function Input({ icon, action, className, ...rest }: InputProps) {
	const names = useFieldNames(rest['aria-label'])
	return (
		<div className={cn(fieldClass, 'flex h-8 items-center gap-2 px-2.5', action && 'pr-1', className)}>
			{icon && <span className="flex text-muted-foreground">{icon}</span>}
			<input
				autoComplete="off"
				{...names}
				{...rest}
				className="h-full min-w-0 flex-1 text-ellipsis bg-transparent outline-none"
			/>
			{action}
		</div>
	)
}

interface TextAreaProps extends ComponentProps<'textarea'> {
	/** The least height. With more text, the field grows. */
	minLines?: number
}

export function TextArea({ className, minLines, ...rest }: TextAreaProps) {
	const names = useFieldNames(rest['aria-label'])
	return (
		<textarea
			rows={3}
			style={minLines ? { minHeight: `calc(${minLines}lh + 14px)` } : undefined}
			{...names}
			{...rest}
			className={cn(
				fieldClass,
				'field-sizing-content max-h-80 resize-none px-2.5 py-1.5 text-base disabled:opacity-50 aria-invalid:border-destructive',
				className,
			)}
		/>
	)
}
