/*
 * Draws a popover of round colour buttons behind a trigger that the caller supplies. A click hands
 * the entry's colour to `onPick` and closes the popover, since each button is also a
 * `PopoverClose`. No choice is kept here: the marked entry follows from `current` at each drawing.
 */
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '#shared'
import { Popover, PopoverClose, PopoverContent, PopoverTrigger } from '../../../ui'

interface ColorPopoverProps
	extends Pick<ComponentProps<typeof PopoverContent>, 'onOpenAutoFocus' | 'onCloseAutoFocus'> {
	/** The button that opens it. */
	trigger: ReactNode
	/** An entry without a colour removes the present one. */
	colors: readonly (readonly [label: string, color?: string])[]
	/**
	 * Compared with `===`, so `#FFF` and `#fff` count as different. If it is left out, the entry
	 * without a colour is marked.
	 */
	current?: string
	onPick(color: string | undefined): void
}

export function ColorPopover({ trigger, colors, current, onPick, ...focus }: ColorPopoverProps) {
	return (
		<Popover>
			<PopoverTrigger>{trigger}</PopoverTrigger>
			<PopoverContent {...focus} updatePositionStrategy="always" className="flex min-w-0 gap-2 p-2.5">
				{colors.map(([label, color]) => (
					<PopoverClose key={label} asChild>
						<button
							type="button"
							aria-label={label}
							aria-current={color === current}
							data-tooltip={label}
							onClick={() => onPick(color)}
							className={cn(
								'size-5 rounded-full border transition hover:scale-110',
								color === current && 'ring-2 ring-primary ring-offset-2 ring-offset-popover',
								!color && 'bg-card',
							)}
							style={{ backgroundColor: color }}
						/>
					</PopoverClose>
				))}
			</PopoverContent>
		</Popover>
	)
}
