import { ArrowLeft } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { useLocale } from '../../core/locale'
import { Badge, Button, Card, ErrorLine } from '../../ui'
import { CodeChips, PluginIcon, TrustBadge } from './PluginEntry'
import type { ShownPlugin } from './shownPlugin'

interface PluginDetailPageProps {
	plugin: ShownPlugin
	/** After the version. */
	badges?: ReactNode
	/** Under the name, each on a line of its own. */
	facts?: ReactNode
	/** The themes that it brings. */
	themes?: ReactNode
	actions: ReactNode
	/** Why the last thing that was done with it failed. */
	error?: string
	onBack(): void
	/** Further content, such as the README. */
	children?: ReactNode
}

/** The page of one plugin. Escape leads back to the list. */
export function PluginDetailPage({ plugin, onBack, ...parts }: PluginDetailPageProps) {
	const { t } = useLocale()
	const { id, name, author, version, description, minAppVersion, permissions = [], categories = [] } = plugin
	const dependencies = Object.entries(plugin.dependencies ?? {})
	const page = useRef<HTMLDivElement>(null)
	// Gives the focus back when the user returns to the list.
	const [before] = useState(() => document.activeElement)
	useEffect(() => {
		page.current?.focus()
		return () => {
			if (before instanceof HTMLElement) before.focus()
		}
	}, [before])
	const leave = (event: KeyboardEvent) => {
		if (event.key !== 'Escape' || event.defaultPrevented || event.nativeEvent.isComposing) return
		event.preventDefault()
		onBack()
	}
	return (
		// biome-ignore lint/a11y/noStaticElementInteractions: Escape is a short way to its first button
		<div ref={page} tabIndex={-1} onKeyDown={leave} className="grid grid-cols-1 gap-4 outline-none">
			<Button look="quiet" onClick={onBack} className="-ml-2.5 w-fit">
				<ArrowLeft />
				{t('pluginDetail.back')}
			</Button>
			<Card className="grid grid-cols-1 gap-3 p-4">
				<div className="flex flex-wrap items-start gap-3">
					<span className="grid size-10 shrink-0 place-items-center rounded-lg bg-muted text-muted-foreground [&_svg]:size-5">
						<PluginIcon plugin={plugin} />
					</span>
					<div className="grid min-w-48 flex-1 gap-1">
						<div className="flex flex-wrap items-center gap-2">
							<h2 className="min-w-0 wrap-anywhere font-semibold text-lg">{name}</h2>
							{version && <Badge>v{version}</Badge>}
							{parts.badges}
							<TrustBadge plugin={plugin} />
						</div>
						<div className="grid gap-1 wrap-anywhere text-muted-foreground text-xs">
							<p>
								{id}
								{author && ` · ${author}`}
								{minAppVersion && ` · ${t('pluginDetail.requiresApp', { version: minAppVersion })}`}
							</p>
							{parts.facts}
						</div>
					</div>
					<div className="flex items-center gap-1">{parts.actions}</div>
				</div>
				{description && <p className="select-text wrap-anywhere">{description}</p>}
				{parts.themes}
				{parts.error && <ErrorLine boxed>{parts.error}</ErrorLine>}
			</Card>
			{categories.length > 0 && <CodeChips label={t('pluginDetail.categories')} texts={categories} />}
			{permissions.length > 0 && <CodeChips label={t('pluginsTab.permissions')} texts={permissions} />}
			{dependencies.length > 0 && (
				<CodeChips
					label={t('pluginDetail.dependencies')}
					texts={dependencies.map(([plugin, version]) => `${plugin} ≥ v${version}`)}
				/>
			)}
			{parts.children}
		</div>
	)
}
