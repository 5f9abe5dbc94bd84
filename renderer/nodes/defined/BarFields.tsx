import type { ReactNode } from 'react'

/** However much a bar asks for, its node stays in sight, and the button below the fields at hand. */
export const BarFields = ({ children }: { children: ReactNode }) => (
	<div className="-m-1 grid max-h-[38vh] gap-2.5 overflow-y-auto p-1 empty:hidden">{children}</div>
)
