import type { ReactNode } from 'react'

/** A field's label with a picture of what it is about. */
export const IconLabel = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
	<span className="inline-flex flex-wrap items-center gap-1.5">
		{icon}
		{children}
	</span>
)
