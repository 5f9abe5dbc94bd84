/*
 * A native `details` row whose open state belongs to the caller, which hears of each toggle and
 * passes the new value back.
 */
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'

interface DisclosureProps {
	title: string
	note?: string
	isOpen: boolean
	/**
	 * Gets the state after the toggle. The browser also sends the event when `isOpen` changes it,
	 * so a repeated value must do no harm.
	 */
	onToggle(isOpen: boolean): void
	children: ReactNode
}

/** A row that opens to show more. */
export const Disclosure = ({ title, note, isOpen, onToggle, children }: DisclosureProps) => (
	<details open={isOpen} onToggle={(event) => onToggle(event.currentTarget.open)} className="group">
		<summary className="flex cursor-default list-none items-center gap-6 px-4 py-3 transition hover:bg-accent/50">
			<span className="grid flex-1 gap-0.5">
				<span className="font-medium">{title}</span>
				{note && <span className="text-muted-foreground text-xs">{note}</span>}
			</span>
			<ChevronDown aria-hidden className="text-muted-foreground transition group-open:rotate-180" />
		</summary>
		<div className="px-4 pt-1 pb-4">{children}</div>
	</details>
)
