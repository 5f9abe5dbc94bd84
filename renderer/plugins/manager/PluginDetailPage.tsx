import { ArrowLeft } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import type { PluginManifest } from '#shared'
import { useLocale } from '../../app/locale'
import { Badge, Button, Card, ErrorLine } from '../../ui'
import { CodeChips, PluginIcon, TrustBadge } from './PluginEntry'
import { ThemeChoices } from './ThemeChoices'

interface PluginDetailPageProps {
	/** A release may not have told its version yet. */
	manifest: Omit<PluginManifest, 'version'> & { version?: string }
	/** After the version. */
	statusBadges?: ReactNode
	error?: string
	actions: ReactNode
	onBack(): void
}

/** All that is known of one plugin. Escape leads back. */
export function PluginDetailPage({ manifest, statusBadges, error, actions, onBack }: PluginDetailPageProps) {
	const { t } = useLocale()
	const { id, name, author, version, description, minAppVersion, permissions = [], categories = [] } = manifest
	const dependencies = Object.entries(manifest.dependencies ?? {})
	const page = useRef<HTMLDivElement>(null)
	useEffect(() => page.current?.focus(), [])
	const leave = (event: KeyboardEvent) => {
		if (event.key !== 'Escape' || event.defaultPrevented || event.nativeEvent.isComposing) return
		event.preventDefault()
		onBack()
	}
	return (
		// biome-ignore lint/a11y/noStaticElementInteractions: Escape is a short way to its first button
		<div ref={page} tabIndex={-1} onKeyDown={leave} className="grid gap-4 outline-none">
			<Button look="quiet" onClick={onBack} className="-ml-2.5 w-fit">
				<ArrowLeft />
				{t('pluginDetail.back')}
			</Button>
			<Card className="grid gap-3 p-4">
				<div className="flex flex-wrap items-start gap-3">
					<span className="grid size-10 shrink-0 place-items-center rounded-lg bg-muted text-muted-foreground [&_svg]:size-5">
						<PluginIcon manifest={manifest} />
					</span>
					<div className="grid min-w-48 flex-1 gap-1">
						<div className="flex flex-wrap items-center gap-2">
							<h2 className="min-w-0 break-words font-semibold text-lg">{name}</h2>
							{version && <Badge>v{version}</Badge>}
							{statusBadges}
							<TrustBadge manifest={manifest} />
						</div>
						<p className="break-words text-muted-foreground text-xs">
							{id}
							{author && ` · ${author}`}
							{minAppVersion && ` · ${t('pluginDetail.requiresApp', { version: minAppVersion })}`}
						</p>
					</div>
					<div className="flex items-center gap-1">{actions}</div>
				</div>
				{description && <p className="select-text break-words">{description}</p>}
				<ThemeChoices pluginId={id} />
				{error && <ErrorLine boxed>{error}</ErrorLine>}
			</Card>
			{categories.length > 0 && <CodeChips label={t('pluginDetail.categories')} texts={categories} />}
			{permissions.length > 0 && <CodeChips label={t('pluginsTab.permissions')} texts={permissions} />}
			{dependencies.length > 0 && (
				<CodeChips
					label={t('pluginDetail.dependencies')}
					texts={dependencies.map(([plugin, version]) => `${plugin} ≥ v${version}`)}
				/>
			)}
		</div>
	)
}
