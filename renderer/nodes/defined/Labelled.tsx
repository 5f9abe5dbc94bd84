import type { ReactNode } from 'react'

/** A control below its label, in bars and bodies. */
export const Labelled = ({ label, children }: { label: string; children: ReactNode }) => (
	<div className="grid min-w-0 gap-1.5">
		<span className="font-medium text-muted-foreground text-xs">{label}</span>
		{children}
	</div>
)
