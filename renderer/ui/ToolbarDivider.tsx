/*
 * Draws a thin vertical line between controls, hidden from screen readers.
 */
import { cn } from '#shared'

export const ToolbarDivider = ({ className }: { className?: string }) => (
	<span aria-hidden className={cn('mx-1 h-4 w-px shrink-0 bg-border', className)} />
)
