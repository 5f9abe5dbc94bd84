import { createContext, type ReactNode, useContext, useState } from 'react'
import { createPortal } from 'react-dom'

const Foot = createContext<HTMLElement | null>(null)

/** The scrolling part of a drawer. What a `DrawerFoot` in `children` contains is shown below this part. */
export function AboveFoot({ children }: { children: ReactNode }) {
	const [foot, setFoot] = useState<HTMLElement | null>(null)
	return (
		<Foot value={foot}>
			<div className="min-h-0 flex-1 overflow-y-auto p-3">{children}</div>
			<div ref={setFoot} className="shrink-0 space-y-2 border-t px-3 py-2.5 empty:hidden" />
		</Foot>
	)
}

/** The lower part of a drawer. It stays in place while the rest scrolls. */
export function DrawerFoot({ children }: { children: ReactNode }) {
	const foot = useContext(Foot)
	return foot && createPortal(children, foot)
}
