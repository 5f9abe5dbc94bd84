import { Slot } from 'radix-ui'
import type { ReactNode } from 'react'

/**
 * Says more about its child on hover and keyboard focus. It only marks the element: one `TooltipHost` a window shows
 * the tips, so a board with thousands of buttons carries no tooltip machinery.
 */
export function Tooltip({ text, shortcut, children }: { text: string; shortcut?: string; children: ReactNode }) {
	return (
		<Slot.Root data-tooltip={text} data-tooltip-keys={shortcut} aria-description={text}>
			{children}
		</Slot.Root>
	)
}
