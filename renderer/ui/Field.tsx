import { createContext, type ReactNode, use, useId } from 'react'
import { cn } from '#shared'

export interface FieldProps {
	label: ReactNode
	/** Under the label: what the setting does. */
	note?: ReactNode
	/** Puts the control beside the label, as in lists of settings, instead of below it. */
	inline?: boolean
	className?: string
	children: ReactNode
}

const FieldNames = createContext<{ 'aria-labelledby'?: string; 'aria-describedby'?: string }>({})

/**
 * The accessible name of a control: `ownName`, else the label of the Field around it. Without this, the name would be
 * the whole text inside the Field, including notes and buttons.
 */
export function useFieldNames(ownName: string | undefined) {
	const names = use(FieldNames)
	return ownName ? { 'aria-label': ownName } : names
}

/** A label that belongs to the control inside it. */
export function Field({ label, note, inline, className, children }: FieldProps) {
	const id = useId()
	const noteId = note ? `${id}note` : undefined
	return (
		// biome-ignore lint/a11y/noLabelWithoutControl: the control comes as children
		<label className={cn(inline ? 'flex items-center justify-between gap-6' : 'grid gap-1.5', className)}>
			<span className="grid gap-0.5">
				<span id={id} className="font-medium">
					{label}
				</span>
				{note && (
					<span id={noteId} className="text-muted-foreground text-xs">
						{note}
					</span>
				)}
			</span>
			<FieldNames value={{ 'aria-labelledby': id, 'aria-describedby': noteId }}>{children}</FieldNames>
		</label>
	)
}
