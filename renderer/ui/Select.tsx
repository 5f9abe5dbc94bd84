/*
 * Draws a drop-down list on top of the Radix select, while the caller keeps the chosen value. Each
 * value goes in through `toItem`, which puts a mark in front, and a pick comes back through
 * `onValueChange`, which cuts off that one character before calling `onChange`. The current value
 * and the options must be marked in the same way, or the library finds no match and ticks no item.
 */
import { Check, ChevronDown } from 'lucide-react'
import { Select as Primitive } from 'radix-ui'
import type { ReactNode } from 'react'
import { cn } from '#shared'
import { fieldClass } from './Input'

export interface Option<Value extends string = string> {
	/**
	 * Also serves as the React key, so it must be unique among the options. `zh-CN` travels
	 * through the library as `=zh-CN`.
	 */
	value: Value
	label: string
	/** A second, quieter piece of text. */
	hint?: string
	/**
	 * Drawn inside the item's text, which Radix repeats in the closed field. The hint is outside
	 * that text, so it shows in the list alone.
	 */
	icon?: ReactNode
	disabled?: boolean
}

export interface SelectProps<Value extends string> {
	/** The accessible name. */
	label: string
	/**
	 * `undefined` means nothing is chosen yet, and the field then shows the placeholder.
	 */
	value: Value | undefined
	options: readonly Option<Value>[]
	onChange: (value: Value) => void
	placeholder?: string
	disabled?: boolean
	className?: string
}

// The library reserves the empty text for "nothing selected", but here it may be a value like any other.
const toItem = (value: string) => `=${value}`

export function Select<Value extends string>(props: SelectProps<Value>) {
	const { label, value, options, onChange, placeholder, disabled, className } = props
	return (
		<Primitive.Root
			value={value === undefined ? '' : toItem(value)}
			onValueChange={(item) => onChange(item.slice(1) as Value)}
			disabled={disabled}
		>
			<Primitive.Trigger
				aria-label={label}
				className={cn(
					fieldClass,
					'flex h-8 items-center justify-between gap-2 px-2.5 text-left hover:bg-accent disabled:opacity-50 data-placeholder:text-muted-foreground [&>span]:truncate',
					className,
				)}
			>
				<Primitive.Value placeholder={placeholder} />
				<ChevronDown aria-hidden className="text-muted-foreground" />
			</Primitive.Trigger>
			<Primitive.Portal>
				<Primitive.Content
					position="popper"
					sideOffset={6}
					collisionPadding={8}
					className="surface-floating z-50 max-h-(--radix-select-content-available-height) min-w-(--radix-select-trigger-width) origin-(--radix-select-content-transform-origin) overflow-hidden rounded-xl data-[state=closed]:animate-vanish data-[state=open]:animate-appear"
				>
					<Primitive.Viewport className="p-1.5">
						{options.map((option) => (
							<Primitive.Item
								key={option.value}
								value={toItem(option.value)}
								disabled={option.disabled}
								className={cn(optionClass, 'data-[highlighted]:bg-accent')}
							>
								<Primitive.ItemText>
									{option.icon ? (
										<span className="inline-flex items-center gap-2">
											{option.icon}
											{option.label}
										</span>
									) : (
										option.label
									)}
								</Primitive.ItemText>
								{option.hint && <span className="text-muted-foreground text-xs">{option.hint}</span>}
								<Primitive.ItemIndicator className="absolute right-2.5">
									<Check aria-hidden />
								</Primitive.ItemIndicator>
							</Primitive.Item>
						))}
					</Primitive.Viewport>
				</Primitive.Content>
			</Primitive.Portal>
		</Primitive.Root>
	)
}

/**
 * The wide right padding keeps long labels clear of the check mark, which is positioned absolutely
 * there.
 */
export const optionClass =
	'relative flex min-h-[30px] cursor-default select-none items-center gap-2 rounded-md py-1 pr-8 pl-2.5 text-sm outline-none data-[disabled]:opacity-45'
