import type { ReactNode } from 'react'
import type { SkillOptionField } from '#skills'
import { useLocale } from '../../app/locale'
import { Button, Checkbox, Input, Select } from '../../ui'

interface SkillOptionInputProps {
	name: string
	field: SkillOptionField
	value: unknown
	/** Nothing: the skill decides. */
	onChange(value: unknown): void
}

export function SkillOptionInput({ name, field, value, onChange }: SkillOptionInputProps) {
	switch (field.kind) {
		case 'enum':
		case 'enum-number':
			return (
				<Labelled name={name} field={field}>
					<EnumSelect name={name} field={field} value={value} onChange={onChange} />
				</Labelled>
			)
		case 'enum-array': {
			const chosen = Array.isArray(value) ? value : []
			const toggled = (item: string) =>
				chosen.includes(item) ? chosen.filter((other) => other !== item) : [...chosen, item]
			return (
				<Labelled name={name} field={field}>
					<span className="flex flex-wrap gap-1">
						{field.values.map((item) => (
							<Button
								key={item}
								size="sm"
								aria-pressed={chosen.includes(item)}
								onClick={() => onChange(toggled(item))}
								className="aria-pressed:border-primary aria-pressed:bg-primary/15"
							>
								{item}
							</Button>
						))}
					</span>
				</Labelled>
			)
		}
		case 'number': {
			const { min = -Infinity, max = Infinity } = field
			const toNumber = (text: string) => (text === '' ? undefined : Math.min(Math.max(Number(text), min), max))
			return (
				<Labelled name={name} field={field}>
					<TextInput
						type="number"
						min={field.min}
						max={field.max}
						placeholder={field.default?.toString()}
						value={value}
						onChange={(text) => onChange(toNumber(text))}
					/>
				</Labelled>
			)
		}
		case 'string':
			return (
				<Labelled name={name} field={field}>
					<TextInput placeholder={field.default} value={value} onChange={onChange} />
				</Labelled>
			)
		case 'boolean':
			return (
				<Checkbox checked={Boolean(value ?? field.default)} onChange={onChange}>
					<span data-tooltip={field.description}>{name}</span>
				</Checkbox>
			)
	}
}

const Labelled = ({ name, field, children }: { name: string; field: SkillOptionField; children: ReactNode }) => (
	<div className="grid gap-1">
		<span data-tooltip={field.description} className="justify-self-start text-xs">
			{name}
		</span>
		{children}
	</div>
)

type EnumField = Extract<SkillOptionField, { kind: 'enum' | 'enum-number' }>

function EnumSelect({ name, field, value, onChange }: SkillOptionInputProps & { field: EnumField }) {
	const { t } = useLocale()
	const values: readonly (string | number)[] = field.values
	const byDefault =
		field.default === undefined ? t('skillPicker.default') : t('skillPicker.defaultIs', { value: field.default })
	return (
		<Select
			label={name}
			value={String(value ?? '')}
			options={[{ value: '', label: byDefault }, ...values.map((item) => ({ value: `${item}`, label: `${item}` }))]}
			onChange={(picked) => onChange(values.find((item) => String(item) === picked))}
		/>
	)
}

interface TextInputProps extends Omit<React.ComponentProps<typeof Input>, 'value' | 'onChange'> {
	value: unknown
	onChange(text: string): void
}

/** One change for all that was typed, once the field is left. */
const TextInput = ({ value, onChange, ...rest }: TextInputProps) => (
	<Input
		{...rest}
		key={String(value)}
		defaultValue={value === undefined ? '' : String(value)}
		onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
		onBlur={({ target }) => target.value !== String(value ?? '') && onChange(target.value)}
	/>
)
