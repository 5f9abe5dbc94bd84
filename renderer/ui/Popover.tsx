import { Popover as Primitive } from 'radix-ui'
import { type ComponentProps, createContext, useContext, useId } from 'react'
import { cn } from '#shared'
import { keepFocusIfMoved } from './keepFocusIfMoved'

/** The id of the button that opens the popover. Screen readers also use the button's text as the popover's name. */
const ButtonId = createContext<string | undefined>(undefined)

export const Popover = (props: ComponentProps<typeof Primitive.Root>) => (
	<ButtonId value={useId()}>
		<Primitive.Root {...props} />
	</ButtonId>
)
export const PopoverAnchor = Primitive.Anchor
export const PopoverClose = Primitive.Close

/** Opens and closes the popover; the one child is the button. */
export const PopoverTrigger = (props: ComponentProps<typeof Primitive.Trigger>) => (
	<Primitive.Trigger asChild id={useContext(ButtonId)} {...props} />
)

export function PopoverContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
	return (
		<Primitive.Portal>
			<Primitive.Content
				aria-labelledby={useContext(ButtonId)}
				align="start"
				sideOffset={6}
				collisionPadding={8}
				onCloseAutoFocus={keepFocusIfMoved}
				{...rest}
				className={cn(
					'surface-floating z-50 max-h-(--radix-popover-content-available-height) min-w-48 origin-(--radix-popover-content-transform-origin) overflow-y-auto rounded-xl p-3 outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear',
					className,
				)}
			/>
		</Primitive.Portal>
	)
}
