/*
 * Draws the control for one option of a skill, picked by the kind of its field. The stored value
 * comes in untyped, so the branches first bring it into a form that their control can show, and
 * turn what the user does back into a value of the field's own type before they report it. Choices
 * and switches report at once, while texts and numbers go through an input that waits until typing
 * is over. The value itself is kept by the parent, so what is shown follows the parent's state.
 */
import type { ReactNode } from 'react'
import type { SkillOptionField } from '#skills'
import { useLocale } from '../../core/locale'
import { Button, Checkbox, Input, Select, useTypedText } from '../../ui'
import type { OptionLook } from './useSkillTexts'

interface SkillOptionInputProps {
	look: OptionLook
	field: SkillOptionField
	value: unknown
	/** `undefined` leaves the choice to the skill. */
	onChange(value: unknown): void
}

export function SkillOptionInput({ look, field, value, onChange }: SkillOptionInputProps) {
	switch (field.kind) {
		case 'enum':
		case 'enum-number':
			return (
				<Labelled look={look}>
					<EnumSelect look={look} field={field} value={value} onChange={onChange} />
				</Labelled>
			)
		case 'enum-array': {
			// Anything but an array counts as nothing chosen, so the first click reports an array
			// of one item.
			const chosen = Array.isArray(value) ? value : []
			// The array keeps the order of the clicks: with ['a', 'b'], clicking 'a' gives ['b'],
			// and clicking it again gives ['b', 'a'].
			const toggled = (item: string) =>
				chosen.includes(item) ? chosen.filter((other) => other !== item) : [...chosen, item]
			return (
				<Labelled look={look}>
					<span className="flex flex-wrap gap-1">
						{field.values.map((item) => (
							<Button
								key={item}
								size="sm"
								aria-pressed={chosen.includes(item)}
								onClick={() => onChange(toggled(item))}
								className="aria-pressed:border-primary aria-pressed:bg-primary/15"
							>
								{look.nameOf(item)}
							</Button>
						))}
					</span>
				</Labelled>
			)
		}
		case 'number': {
			const { min = -Infinity, max = Infinity } = field
			// The empty text is handled first because Number('') is 0, which would turn a cleared
			// field into a choice. With a min of 1 and a max of 10, '25' gives 10 and '0' gives 1.
			const toNumber = (text: string) => (text === '' ? undefined : Math.min(Math.max(Number(text), min), max))
			return (
				<Labelled look={look}>
					<TextInput
						aria-label={look.name}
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
				<Labelled look={look}>
					<TextInput aria-label={look.name} placeholder={field.default} value={value} onChange={onChange} />
				</Labelled>
			)
		// `??` lets a stored false win over a default of true; with `||` the box couldn't be
		// unticked.
		case 'boolean':
			return (
				<Checkbox checked={Boolean(value ?? field.default)} onChange={onChange}>
					<span data-tooltip={look.description}>{look.name}</span>
				</Checkbox>
			)
	}
}

const Labelled = ({ look, children }: { look: OptionLook; children: ReactNode }) => (
	<div className="grid gap-1">
		<span data-tooltip={look.description} className="justify-self-start text-xs">
			{look.name}
		</span>
		{children}
	</div>
)

type EnumField = Extract<SkillOptionField, { kind: 'enum' | 'enum-number' }>

function EnumSelect({ look, field, value, onChange }: SkillOptionInputProps & { field: EnumField }) {
	const { t } = useLocale()
	const values: readonly (string | number)[] = field.values
	const byDefault =
		field.default === undefined
			? t('skillPicker.default')
			: t('skillPicker.defaultIs', { value: look.nameOf(field.default) })
	// The select works with strings, so the picked one is looked up among the values to get its
	// type back: 24 is listed as '24' and reported as 24. The empty entry finds no such item and
	// reports `undefined`.
	return (
		<Select
			label={look.name}
			value={String(value ?? '')}
			options={[
				{ value: '', label: byDefault },
				...values.map((item) => ({ value: `${item}`, label: look.nameOf(item) })),
			]}
			onChange={(picked) => onChange(values.find((item) => String(item) === picked))}
		/>
	)
}

interface TextInputProps extends Omit<React.ComponentProps<typeof Input>, 'value' | 'onChange'> {
	value: unknown
	onChange(text: string): void
}

/** Reports all that was typed as one change, when the field loses the focus or its popover closes. */
function TextInput({ value, onChange, ...rest }: TextInputProps) {
	// The stored text is also the key of the input. The input is uncontrolled, so a value that
	// changes outside, or is clamped to another one, shows up because the new key mounts a fresh
	// input.
	const stored = String(value ?? '')
	const { save, note } = useTypedText(stored, onChange)
	return (
		<Input
			{...rest}
			key={stored}
			defaultValue={stored}
			onChange={({ target }) => note(target.value)}
			onKeyDown={({ key, nativeEvent, currentTarget }) => {
				// Enter saves by way of the blur. While an input method is composing, Enter
				// confirms the composed word and must not end the typing.
				if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur()
			}}
			onBlur={save}
		/>
	)
}
