import type { ReactNode } from 'react'
import { Card, Field, Switch } from '.'

interface SettingsPageProps {
	title?: string
	/** Under the title: what the tab is for. */
	note?: string
	/** At the end of the title's line. */
	action?: ReactNode
	children: ReactNode
}

/** Lays out the content of one tab in the settings window. */
export const SettingsPage = ({ title, note, action, children }: SettingsPageProps) => (
	<div className="mx-auto grid max-w-[720px] gap-6">
		{title && (
			<header className="grid gap-1">
				<div className="flex flex-wrap items-center justify-between gap-2">
					<h1 className="font-semibold text-xl tracking-tight">{title}</h1>
					{action}
				</div>
				{note && <p className="text-muted-foreground">{note}</p>}
			</header>
		)}
		{children}
	</div>
)

/** Settings that belong together: rows in one card. */
export const SettingsGroup = ({ heading, children }: { heading?: string; children: ReactNode }) => (
	<section className="grid gap-2">
		{heading && <h2 className="font-medium text-muted-foreground text-xs">{heading}</h2>}
		<Card className="divide-y">{children}</Card>
	</section>
)

interface SettingRowProps {
	label: ReactNode
	note?: ReactNode
	/** The control at the end of the row, with an accessible name of its own. */
	children?: ReactNode
}

export const SettingRow = ({ label, note, children }: SettingRowProps) => (
	<div className="flex items-center justify-between gap-6 px-4 py-3">
		<div className="grid gap-0.5">
			<div className="font-medium">{label}</div>
			{note && <div className="text-muted-foreground text-xs">{note}</div>}
		</div>
		{children}
	</div>
)

interface SwitchRowProps extends Omit<SettingRowProps, 'children'> {
	/** `undefined` until the setting is known. Until then it can't be switched. */
	isOn: boolean | undefined
	onChange(isOn: boolean): void
}

/** A setting with a switch. A click on its text switches it too. */
export const SwitchRow = ({ isOn, onChange, ...texts }: SwitchRowProps) => (
	<Field inline {...texts} className="px-4 py-3">
		<Switch checked={isOn === true} disabled={isOn === undefined} onChange={onChange} />
	</Field>
)
