import type { ReactNode } from 'react'

/** Scrolls the fields of a bar if there are many, so that the node and the button below the fields stay visible. */
export const BarFields = ({ children }: { children: ReactNode }) => (
	<div className="-m-1 grid max-h-[38vh] gap-2.5 overflow-y-auto p-1 empty:hidden">{children}</div>
)
