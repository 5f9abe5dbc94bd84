import { Tabs as Primitive } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from '#shared'

export interface TabsProps<Value extends string> extends Pick<ComponentProps<'div'>, 'className' | 'children'> {
	value: Value
	onChange: (value: Value) => void
	/** `vertical` for SideTabs, so that the up and down arrow keys switch between them. */
	orientation?: 'horizontal' | 'vertical'
}

/** Contains a `TabList` and its `TabPanel`s. Shows the panel that has the same `value` as the chosen tab. */
export const Tabs = <Value extends string>({ onChange, ...rest }: TabsProps<Value>) => (
	<Primitive.Root {...rest} onValueChange={(value) => onChange(value as Value)} />
)

export const TabList = ({ className, ...rest }: ComponentProps<typeof Primitive.List>) => (
	<Primitive.List
		{...rest}
		className={cn(
			'flex data-[orientation=horizontal]:w-fit data-[orientation=vertical]:flex-col data-[orientation=horizontal]:rounded-[10px] data-[orientation=horizontal]:bg-muted data-[orientation=horizontal]:p-0.5',
			className,
		)}
	/>
)

export interface TabProps {
	value: string
	icon?: ReactNode
	children: ReactNode
}

export const Tab = ({ value, icon, children }: TabProps) => (
	<Primitive.Trigger
		value={value}
		className="flex h-[26px] items-center gap-1.5 whitespace-nowrap rounded-md px-2.5 text-muted-foreground text-sm transition-colors hover:text-foreground data-[state=active]:bg-card data-[state=active]:font-medium data-[state=active]:text-foreground data-[state=active]:shadow-sm dark:data-[state=active]:bg-accent"
	>
		{icon}
		{children}
	</Primitive.Trigger>
)

interface SideTabProps extends Omit<TabProps, 'children'> {
	label: string
	/** Shows the icon alone, for narrow windows; the label becomes its tip. */
	compact?: boolean
}

/** One entry of a window's navigation. */
export const SideTab = ({ value, icon, label, compact }: SideTabProps) => (
	<Primitive.Trigger
		value={value}
		data-tooltip={compact ? label : undefined}
		className="flex h-[31px] items-center gap-2.5 rounded-md px-2.5 text-left text-sidebar-foreground text-sm transition-colors hover:bg-sidebar-accent/60 data-[state=active]:bg-sidebar-accent data-[state=active]:font-medium data-[state=active]:text-sidebar-accent-foreground"
	>
		{icon}
		<span className={compact ? 'sr-only' : 'truncate'}>{label}</span>
	</Primitive.Trigger>
)

export const SideTabHeading = ({ children }: { children: ReactNode }) => (
	<h2 className="px-2.5 pt-4 pb-1.5 font-medium text-muted-foreground text-xs first:pt-0">{children}</h2>
)

export const TabPanel = ({ className, ...rest }: ComponentProps<typeof Primitive.Content>) => (
	// The Tab key skips the panel itself and goes to the first control in it.
	<Primitive.Content tabIndex={-1} {...rest} className={cn('outline-none', className)} />
)
