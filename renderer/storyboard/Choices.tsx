import { Chip } from '../ui'

interface ChoicesProps<Value extends string | number> {
	label: string
	values: readonly Value[]
	value: Value
	onChange(value: NoInfer<Value>): void
}

/** A label and a few values, of which the user chooses one. */
export const Choices = <Value extends string | number>({ label, values, value, onChange }: ChoicesProps<Value>) => (
	// biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a row
	<div role="group" aria-label={label} className="flex items-center gap-1">
		<span className="text-muted-foreground text-xs">{label}</span>
		{values.map((choice) => (
			<Chip key={choice} pressed={choice === value} onClick={() => onChange(choice)}>
				{choice}
			</Chip>
		))}
	</div>
)
