/*
 * Shows a text field with a list of options below it, where one piece of state, `typed`, says both
 * whether the list is open and what it is filtered by. Typing narrows the options to `shown`, and
 * the arrow keys or the pointer move `active` through those rows. Enter or a click picks a row,
 * Tab or a click elsewhere goes through `leave`, and Escape drops the typed text. The chosen value
 * belongs to the caller and is changed only through `onChange`.
 */
import { Check, ChevronsUpDown } from 'lucide-react'
import { Popover } from 'radix-ui'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { cn } from '#shared'
import { Input } from './Input'
import { type Option, optionClass, type SelectProps } from './Select'

/**
 * The values are strings because typed text can itself become the value.
 */
export interface ComboboxProps extends SelectProps<string> {
	/** Shown when no option fits what was typed. */
	emptyText: string
	/** Also accepts typed text that is none of the options. */
	allowOther?: boolean
	maxLength?: number
}

/**
 * Searches the value and the hint as well as the label. Blanks around the typed text and upper or
 * lower case don't matter.
 */
const fits = ({ label, value, hint = '' }: Option, typed: string): boolean =>
	`${label} ${value} ${hint}`.toLowerCase().includes(typed.trim().toLowerCase())

/** A field that searches its options; the keyboard stays in the field while the list is open. */
export function Combobox(props: ComboboxProps) {
	const { label, value, options, onChange, placeholder, emptyText, allowOther, maxLength, disabled, className } = props
	const listId = useId()
	const field = useRef<HTMLInputElement>(null)
	// `undefined` means closed, '' means open with nothing typed yet, and any other text is the
	// search.
	const [typed, setTyped] = useState<string>()
	// An index into `shown`, not into `options`, so it has to be set again when the filter
	// changes.
	const [active, setActive] = useState(0)
	const isOpen = typed !== undefined

	// Missing if the value is none of the options, as `allowOther` permits. The field then shows
	// the value itself.
	const picked = options.find((option) => option.value === value)
	// With nothing typed, disabled options are listed too. A search leaves them out.
	const found: readonly Option[] = typed ? options.filter((option) => !option.disabled && fits(option, typed)) : options
	const other = typed?.trim()
	// The typed text becomes an extra last row unless it equals the value of an option. Labels
	// aren't compared, so typing a label still adds the row.
	const shown =
		allowOther && other && !options.some(({ value }) => value === other)
			? [...found, { value: other, label: other }]
			: found

	const open = () => {
		setTyped('')
		// The index in `options` fits `shown` here, because an empty text filters nothing.
		setActive(picked ? options.indexOf(picked) : 0)
	}
	const close = () => setTyped(undefined)
	/** Closes the list. With `allowOther`, the typed text becomes the value even without Enter. */
	const leave = () => {
		// Takes the typed text and not the active row. If nothing was typed, `other` is empty and
		// the value stays.
		if (allowOther && other) onChange(other)
		close()
	}
	const pick = (option: Option | undefined) => {
		// Enter in an empty list gives `undefined`. A disabled row can be active, but picking it
		// does nothing and the list stays open.
		if (!option || option.disabled) return
		onChange(option.value)
		close()
	}
	const onKeyDown = (event: KeyboardEvent) => {
		// While an input method is composing, for example Chinese, these keys are for its own list of characters.
		if (event.nativeEvent.isComposing) return
		const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
		if (step) {
			event.preventDefault()
			// Wraps at both ends: with 5 rows, up from row 0 gives (0 - 1 + 5) % 5 = 4. Without
			// rows, `Math.max` prevents a remainder by 0, which would be NaN.
			if (isOpen) setActive((active + step + shown.length) % Math.max(1, shown.length))
			else open()
		} else if (event.key === 'Enter' && isOpen) {
			// Keeps Enter from also submitting a form around the field.
			event.preventDefault()
			pick(shown[active])
		} else if (event.key === 'Tab') leave()
	}

	return (
		<Popover.Root open={isOpen} onOpenChange={(next) => next || leave()}>
			<Popover.Anchor>
				<Input
					ref={field}
					role="combobox"
					aria-label={label}
					aria-expanded={isOpen}
					aria-controls={listId}
					aria-activedescendant={isOpen && shown[active] ? `${listId}-${active}` : undefined}
					disabled={disabled}
					maxLength={maxLength}
					placeholder={picked?.label ?? (value || placeholder)}
					value={typed ?? picked?.label ?? value ?? ''}
					onChange={(event) => {
						// Typing into a closed field opens the list as well, since `typed` is then
						// no longer `undefined`.
						setTyped(event.target.value)
						setActive(0)
					}}
					onFocus={(event) => event.target.select()}
					onClick={() => isOpen || open()}
					onKeyDown={onKeyDown}
					action={<ChevronsUpDown aria-hidden className="mr-1.5 text-muted-foreground" />}
					className={className}
				/>
			</Popover.Anchor>
			<Popover.Portal>
				<Popover.Content
					align="start"
					sideOffset={6}
					collisionPadding={8}
					onOpenAutoFocus={(event) => event.preventDefault()}
					onCloseAutoFocus={(event) => event.preventDefault()}
					onEscapeKeyDown={(event) => {
						// Otherwise the popover would close through `onOpenChange` and so `leave`,
						// which could store the typed text.
						event.preventDefault()
						close()
					}}
					onInteractOutside={(event) => {
						// The field lies outside the popover's content, so without this a click
						// into it would close the list.
						if (field.current?.contains(event.target as Node)) event.preventDefault()
					}}
					className="surface-floating z-50 max-h-[min(320px,var(--radix-popover-content-available-height))] w-(--radix-popover-trigger-width) overflow-y-auto rounded-xl p-1.5 outline-none data-[state=open]:animate-appear"
				>
					<div id={listId} role="listbox" aria-label={label}>
						{shown.map((option, index) => (
							<OptionRow
								key={option.value}
								id={`${listId}-${index}`}
								option={option}
								isActive={index === active}
								isPicked={option.value === value}
								onHover={() => setActive(index)}
								onPick={() => pick(option)}
							/>
						))}
					</div>
					{shown.length === 0 && <p className="px-2.5 py-1.5 text-muted-foreground">{emptyText}</p>}
				</Popover.Content>
			</Popover.Portal>
		</Popover.Root>
	)
}

interface OptionRowProps {
	id: string
	option: Option
	/**
	 * The row that Enter would pick, as opposed to `isPicked`, which marks the current value.
	 */
	isActive: boolean
	isPicked: boolean
	onHover: () => void
	onPick: () => void
}

const OptionRow = ({ id, option, isActive, isPicked, onHover, onPick }: OptionRowProps) => (
	// biome-ignore lint/a11y/useFocusableInteractive: focus stays in the field, which names the active option
	// biome-ignore lint/a11y/useKeyWithClickEvents: the field takes the keys
	<div
		id={id}
		role="option"
		aria-selected={isActive}
		aria-checked={isPicked}
		aria-disabled={option.disabled}
		data-disabled={option.disabled || undefined}
		ref={(row) => {
			// This function is new at each render, so React calls it again when the active row
			// moves. "nearest" doesn't scroll if the row is already in view.
			if (isActive) row?.scrollIntoView({ block: 'nearest' })
		}}
		onPointerMove={onHover}
		onPointerDown={(event) => event.preventDefault()}
		onClick={onPick}
		className={cn(optionClass, isActive && 'bg-accent')}
	>
		{option.icon}
		<span className="truncate">{option.label}</span>
		{option.hint && <span className="text-muted-foreground text-xs">{option.hint}</span>}
		{isPicked && <Check aria-hidden className="absolute right-2.5" />}
	</div>
)
