import { cn } from '#shared'
import { type ModelRef, usePayers } from '../models'

interface MakerNameProps {
	/** The model's name on the screen. */
	name: string
	model: Partial<ModelRef> | undefined
	className?: string
}

/** The name of a model. The provider's name follows if several providers offer the model. */
export function MakerName({ name, model, className }: MakerNameProps) {
	const [payer] = usePayers(model ? [model] : [])
	if (!payer) return <span className={cn('truncate', className)}>{name}</span>
	return (
		// If both names are long, each gets half of the room.
		<span
			data-tooltip={`${name} · ${payer}`}
			className={cn('grid min-w-0 grid-cols-[minmax(0,auto)_minmax(0,auto)]', className)}
		>
			<span className="truncate">{name}</span>
			<span className="truncate whitespace-pre text-muted-foreground">{` · ${payer}`}</span>
		</span>
	)
}
