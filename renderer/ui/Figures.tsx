import { cn } from '#shared'

interface FiguresProps {
	/** Each in a card of its own. */
	figures: [name: string, value: string | number, isAlarming?: boolean, note?: string][]
	/** Sets the number of columns. */
	className: string
}

/** The key figures of a list, such as its totals. */
export const Figures = ({ figures, className }: FiguresProps) => (
	<dl className={cn('grid gap-2', className)}>
		{figures.map(([name, value, isAlarming, note]) => (
			<div key={name} className="surface-card flex flex-col-reverse justify-end rounded-lg px-3 py-2">
				<dt className="truncate text-muted-foreground text-xs">
					{name}
					{note && <span className="block whitespace-normal">{note}</span>}
				</dt>
				<dd className={cn('font-semibold text-lg tabular-nums tracking-tight', isAlarming && 'text-destructive-ink')}>
					{value}
				</dd>
			</div>
		))}
	</dl>
)
