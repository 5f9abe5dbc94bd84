/*
 * Lays out a titled block of the form, with an optional action opposite the title and the content
 * in a grid below.
 */
import type { ReactNode } from 'react'

interface SectionProps {
	title: ReactNode
	/** At the end of the title's line. */
	action?: ReactNode
	children?: ReactNode
}

export const Section = ({ title, action, children }: SectionProps) => (
	<section className="grid grid-cols-1 gap-1.5">
		<div className="flex min-h-5 items-center justify-between gap-2">
			<h3 className="font-medium text-sm">{title}</h3>
			{action}
		</div>
		{children}
	</section>
)
