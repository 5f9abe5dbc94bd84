import { Check, ChevronRight } from 'lucide-react'
import { DropdownMenu } from 'radix-ui'
import type { ComponentProps, PointerEvent, ReactNode } from 'react'
import { cn } from '#shared'
import { keepFocusIfMoved } from './keepFocusIfMoved'

type ContentProps = Pick<
	ComponentProps<typeof DropdownMenu.Content>,
	'side' | 'align' | 'className' | 'children' | 'onCloseAutoFocus'
>

const panelClass =
	'surface-floating z-50 max-h-(--radix-dropdown-menu-content-available-height) min-w-44 max-w-80 origin-(--radix-dropdown-menu-content-transform-origin) overflow-y-auto rounded-xl p-1.5 outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear'
const itemClass =
	'flex min-h-[30px] cursor-default select-none items-center gap-2.5 rounded-md px-2.5 py-1 text-sm outline-none data-[disabled]:opacity-45 data-[highlighted]:bg-accent data-[highlighted]:text-accent-foreground data-[state=open]:bg-accent'

export interface MenuProps extends ContentProps {
	/** The button that opens the menu. */
	trigger: ReactNode
	open?: boolean
	onOpenChange?: (open: boolean) => void
}

/** Holds MenuItem, MenuLabel, MenuSeparator and SubMenu. */
export function Menu({ trigger, open, onOpenChange, ...content }: MenuProps) {
	return (
		<DropdownMenu.Root open={open} onOpenChange={onOpenChange}>
			<DropdownMenu.Trigger asChild>{trigger}</DropdownMenu.Trigger>
			<MenuPanel {...content} />
		</DropdownMenu.Root>
	)
}

export interface ContextMenuProps extends Pick<ContentProps, 'className' | 'children'> {
	/** The accessible name. */
	label: string
	/** Where the menu opens, in window pixels (`clientX`, `clientY`). `undefined` closes it. */
	at: { x: number; y: number } | undefined
	onClose: () => void
}

export function ContextMenu({ label, at, onClose, ...content }: ContextMenuProps) {
	return (
		// Not modal: a right click elsewhere closes this menu and opens the next one.
		<DropdownMenu.Root modal={false} open={at !== undefined} onOpenChange={(open) => open || onClose()}>
			<DropdownMenu.Trigger asChild>
				<span aria-hidden tabIndex={-1} className="pointer-events-none fixed" style={{ left: at?.x, top: at?.y }} />
			</DropdownMenu.Trigger>
			<MenuPanel
				{...content}
				key={at && `${at.x},${at.y}`}
				sideOffset={0}
				aria-label={label}
				// Without this, the menu would be named after its trigger, which has no name.
				aria-labelledby={undefined}
			/>
		</DropdownMenu.Root>
	)
}

function MenuPanel({ className, ...rest }: ComponentProps<typeof DropdownMenu.Content>) {
	return (
		<DropdownMenu.Portal>
			<DropdownMenu.Content
				align="start"
				sideOffset={6}
				collisionPadding={8}
				loop
				onCloseAutoFocus={keepFocusIfMoved}
				{...rest}
				className={cn(panelClass, className)}
			/>
		</DropdownMenu.Portal>
	)
}

export interface MenuItemProps {
	icon?: ReactNode
	/** As people read it: "Ctrl+G". */
	shortcut?: string
	/** Turns the item into one that is on or off. */
	checked?: boolean
	danger?: boolean
	disabled?: boolean
	onSelect: () => void
	children: ReactNode
}

export function MenuItem({ icon, shortcut, checked, danger, disabled, onSelect, children }: MenuItemProps) {
	const inside = (
		<>
			{icon}
			<span className="min-w-0 flex-1 truncate">{children}</span>
			{shortcut && <kbd className="pl-4 font-sans text-muted-foreground text-xs">{shortcut}</kbd>}
			{checked !== undefined && <Check aria-hidden className={cn(!checked && 'invisible')} />}
		</>
	)
	const shared = {
		disabled,
		onSelect,
		// Near a window edge a context menu opens under the pointer, so releasing the right button must not pick an item.
		// On a Mac, a click with Ctrl is a right-click too.
		onPointerUp: (event: PointerEvent) => (event.button !== 0 || event.ctrlKey) && event.preventDefault(),
		className: cn(itemClass, danger && 'text-destructive-ink'),
	}
	return checked === undefined ? (
		<DropdownMenu.Item {...shared}>{inside}</DropdownMenu.Item>
	) : (
		<DropdownMenu.CheckboxItem {...shared} checked={checked}>
			{inside}
		</DropdownMenu.CheckboxItem>
	)
}

export function SubMenu({ label, icon, children }: { label: ReactNode; icon?: ReactNode; children: ReactNode }) {
	return (
		<DropdownMenu.Sub>
			<DropdownMenu.SubTrigger className={itemClass}>
				{icon}
				<span className="min-w-0 flex-1 truncate">{label}</span>
				<ChevronRight aria-hidden className="text-muted-foreground" />
			</DropdownMenu.SubTrigger>
			<DropdownMenu.Portal>
				<DropdownMenu.SubContent sideOffset={6} collisionPadding={8} loop className={panelClass}>
					{children}
				</DropdownMenu.SubContent>
			</DropdownMenu.Portal>
		</DropdownMenu.Sub>
	)
}

export const MenuLabel = ({ children }: { children: ReactNode }) => (
	<DropdownMenu.Label className="px-2.5 pt-1.5 pb-1 font-medium text-muted-foreground text-xs">
		{children}
	</DropdownMenu.Label>
)

export const MenuSeparator = () => <DropdownMenu.Separator className="mx-1.5 my-1.5 h-px bg-border" />
