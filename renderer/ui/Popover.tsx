import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '#shared'
import { leaveNewFocus } from './leaveNewFocus'

export const Popover = Primitive.Root
export const PopoverAnchor = Primitive.Anchor
export const PopoverClose = Primitive.Close

/** Opens and closes the popover; the one child is the button. */
export const PopoverTrigger = (props: ComponentProps<typeof Primitive.Trigger>) => (
	<Primitive.Trigger asChild {...props} />
)

export function PopoverContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
	return (
		<Primitive.Portal>
			<Primitive.Content
				align="start"
				sideOffset={6}
				collisionPadding={8}
				onCloseAutoFocus={leaveNewFocus}
				{...rest}
				className={cn(
					'surface-floating z-50 max-h-(--radix-popover-content-available-height) min-w-48 origin-(--radix-popover-content-transform-origin) overflow-y-auto rounded-xl p-3 outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear',
					className,
				)}
			/>
		</Primitive.Portal>
	)
}
