/*
 * Draws the field for one control description by looking up its `type` in a table of small
 * components. They all take the same props, show `value` in the form their field needs and pass
 * what the user enters to `enter`. None of them keeps the value in state here, so the caller has
 * to hand the new value back as `value`. A type outside the table draws nothing, and callers can
 * find that out beforehand with `isKnownControl`.
 */
import type { ComponentType } from 'react'
import { cn } from '#shared'
import { Button, ColorWell, Input, Select, Slider, Switch, TextArea } from '../../ui'
import type { ControlSpec } from '../registries/nodeUiContributions'

export interface ControlInputProps {
	control: ControlSpec
	/** The accessible name. */
	label: string
	/**
	 * Can be of any type, so each widget converts or tests it before showing it.
	 */
	value: unknown
	enter(value: unknown): void
	disabled: boolean
}

/**
 * Only `undefined` and `null` become empty text; 0 and `false` show as "0" and "false".
 */
const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value))
const BLACK = '#000000'

const widgets: Record<string, ComponentType<ControlInputProps>> = {
	toggle: ({ label, value, enter, disabled }) => (
		<Switch label={label} checked={Boolean(value)} onChange={enter} disabled={disabled} />
	),
	text: ({ control, label, value, enter, disabled }) => (
		<Input
			aria-label={label}
			placeholder={control.placeholder}
			value={textOf(value)}
			disabled={disabled}
			onChange={({ target }) => enter(target.value)}
		/>
	),
	textarea: ({ control: { placeholder, rows = 3 }, label, value, enter, disabled }) => (
		<TextArea
			aria-label={label}
			placeholder={placeholder}
			minLines={rows}
			value={textOf(value)}
			disabled={disabled}
			onChange={({ target }) => enter(target.value)}
			className="resize-y"
		/>
	),
	// A value that isn't a number, even the string "5", shows as an empty field. Emptying the
	// field enters `undefined`, because `Number('')` would give 0.
	number: ({ control: { placeholder, min, max, step }, label, value, enter, disabled }) => (
		<Input
			type="number"
			aria-label={label}
			placeholder={placeholder}
			min={min}
			max={max}
			step={step}
			disabled={disabled}
			value={typeof value === 'number' ? value : ''}
			onChange={({ target }) => {
				// A mere minus sign is no number yet.
				if (!target.validity.badInput) enter(target.value === '' ? undefined : Number(target.value))
			}}
		/>
	),
	// The keys of `options` are the values, their texts the labels. Keys that look like whole
	// numbers come first in ascending order, as in any JavaScript object.
	dropdown: ({ control, label, value, enter, disabled }) => (
		<Select
			label={label}
			value={textOf(value)}
			options={Object.entries(control.options ?? {}).map(([value, label]) => ({ value, label }))}
			onChange={enter}
			disabled={disabled}
		/>
	),
	'radio-group': ({ control, label, value, enter, disabled }) => (
		<div role="radiogroup" aria-label={label} className="grid auto-cols-fr grid-flow-col gap-1.5">
			{Object.entries(control.options ?? {}).map(([key, text]) => {
				// Keys are strings, so the value is compared as text: a stored 2 marks the option
				// "2", but clicking that option enters the string.
				const isChosen = textOf(value) === key
				return (
					<Button
						key={key}
						role="radio"
						aria-checked={isChosen}
						data-tooltip={text}
						disabled={disabled}
						onClick={() => enter(key)}
						className={cn('min-w-0 shrink', isChosen && 'border-primary bg-primary/10')}
					>
						<span className="truncate">{text}</span>
					</Button>
				)
			})}
		</div>
	),
	slider: ({ control, label, value, enter, disabled }) => {
		const { min = 0, max = 100, step = 1, defaultValue } = control
		// Takes the first real number of value and default, else `min`. With the value "7" and the
		// default 20 it is 20; a value of 0 counts, because the type is tested, not truthiness.
		const number = [value, defaultValue].find((one) => typeof one === 'number') ?? min
		return (
			<div className="flex items-center gap-2.5">
				<Slider
					label={label}
					min={min}
					max={max}
					step={step}
					disabled={disabled}
					value={Number(number)}
					onChange={enter}
				/>
				<span className="min-w-8 text-right text-xs tabular-nums">{String(number)}</span>
			</div>
		)
	},
	// The fieldset disables the form controls inside it, as `ColorWell` isn't given `disabled`.
	// Previews are ignored, so only a picked colour is entered.
	color: ({ label, value, enter, disabled }) => (
		<fieldset disabled={disabled} className="flex">
			<ColorWell label={label} color={textOf(value) || BLACK} start={BLACK} onPreview={() => {}} onPick={enter} />
		</fieldset>
	),
}

/** Says whether `ControlInput` can draw controls of this type. */
export const isKnownControl = (type: string): boolean => Object.hasOwn(widgets, type)

/** The input for the value of a control. Draws nothing if the control's type is unknown. */
export function ControlInput(props: ControlInputProps) {
	// Looks at own keys only; a type such as "constructor" would otherwise find a member inherited
	// from `Object.prototype`.
	const Widget = isKnownControl(props.control.type) ? widgets[props.control.type] : undefined
	return Widget ? <Widget {...props} /> : null
}
