import { cn } from '#shared'

/** Shows a theme by a few of its colours. */
export const ColorStrip = ({ colors, className }: { colors: readonly string[]; className?: string }) => (
	<span aria-hidden className={cn('flex h-4 shrink-0 overflow-hidden rounded-xs border', className)}>
		{colors.map((color, place) => (
			<span key={place} className="h-full w-2 flex-1" style={{ background: color }} />
		))}
	</span>
)
