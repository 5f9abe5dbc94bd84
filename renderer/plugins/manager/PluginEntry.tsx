import { Palette, Plug } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge, ErrorLine } from '../../ui'
import { runsCode, type ShownPlugin } from './shownPlugin'

/** How many permissions are shown for a plugin in a list. The plugin's own page shows all. */
export const MAX_CHIPS = 8

interface PluginEntryProps {
	icon: ReactNode
	name: string
	/** After the name. */
	badges?: ReactNode
	/** A line of facts under the name. */
	facts?: ReactNode
	description?: string
	actions: ReactNode
	/** Why the last thing that was done with it failed. */
	error?: string
	/** Called when the user clicks the name, or the space around the buttons. */
	onOpen?(): void
	className?: string
	children?: ReactNode
}

/** A plugin in a list. */
export const PluginEntry = ({ icon, name, badges, actions, onOpen, className, ...rest }: PluginEntryProps) => (
	<li
		data-entry-id={name}
		className={cn(
			'relative grid grid-cols-1 gap-2 px-4 py-3 transition-colors',
			onOpen && 'hover:bg-accent/50',
			className,
		)}
	>
		<div className="flex items-start gap-3">
			<span className="mt-px grid size-8 shrink-0 place-items-center rounded-md bg-muted text-muted-foreground">
				{icon}
			</span>
			<div className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
				<div className="flex min-h-5 flex-wrap items-center gap-x-2 gap-y-1">
					{onOpen ? (
						// The button's `::after` covers the whole entry, because HTML allows no buttons inside a button.
						<button
							type="button"
							data-name-button
							onClick={onOpen}
							className="min-w-0 wrap-anywhere text-left font-medium outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
						>
							{name}
						</button>
					) : (
						<span className="min-w-0 wrap-anywhere font-medium">{name}</span>
					)}
					{badges}
				</div>
				{rest.facts && <div className="wrap-anywhere text-muted-foreground text-xs">{rest.facts}</div>}
				{rest.description && <p className="line-clamp-2 wrap-anywhere text-muted-foreground">{rest.description}</p>}
			</div>
			<div className="relative flex shrink-0 items-center gap-1">{actions}</div>
		</div>
		{/* In line with the words above. */}
		<div className="ml-11 grid gap-2 empty:hidden">{rest.children}</div>
		{rest.error && (
			<ErrorLine boxed className="relative">
				{rest.error}
			</ErrorLine>
		)}
	</li>
)

export const PluginIcon = ({ plugin }: { plugin: ShownPlugin }) => (runsCode(plugin) ? <Plug /> : <Palette />)

/** How far a plugin is trusted; what runs no code needs no trust. */
export function TrustBadge({ plugin }: { plugin: ShownPlugin }) {
	const { t } = useLocale()
	if (!runsCode(plugin)) return null
	return <Badge>{t(plugin.trust === 'safe' ? 'pluginTrust.safe' : 'pluginTrust.trusted')}</Badge>
}

interface CodeChipsProps {
	label?: string
	texts: readonly string[]
	/** How many texts are shown. The others are only counted. */
	atMost?: number
}

/** Texts from a plugin's manifest, such as its permissions. */
export const CodeChips = ({ label, texts, atMost = texts.length }: CodeChipsProps) => (
	<div className="flex flex-wrap items-center gap-1.5 text-xs">
		{label && <span className="text-muted-foreground">{label}</span>}
		{texts.slice(0, atMost).map((text, place) => (
			<code key={place} className="wrap-anywhere max-w-full rounded-xs bg-muted px-1.5 py-0.5 font-mono">
				{text}
			</code>
		))}
		{texts.length > atMost && <span className="text-muted-foreground">+{texts.length - atMost}</span>}
	</div>
)
