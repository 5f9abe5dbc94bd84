import type { ReactNode } from 'react'
import { cn } from '#shared'

export interface FieldProps {
	label: ReactNode
	/** Under the label: what the setting does. */
	note?: ReactNode
	/** Beside the label, as in lists of settings; else the control stands below it. */
	inline?: boolean
	className?: string
	children: ReactNode
}

/** A label that belongs to the control inside it. */
export const Field = ({ label, note, inline, className, children }: FieldProps) => (
	// biome-ignore lint/a11y/noLabelWithoutControl: the control comes as children
	<label className={cn(inline ? 'flex items-center justify-between gap-6' : 'grid gap-1.5', className)}>
		<span className="grid gap-0.5">
			<span className="font-medium">{label}</span>
			{note && <span className="text-muted-foreground text-xs">{note}</span>}
		</span>
		{children}
	</label>
)
