import { Puzzle, SearchX } from 'lucide-react'
import { useMemo, useSyncExternalStore } from 'react'
import { useLocale } from '../../app/locale'
import { assetTypeRegistry } from '../../plugins/registries/assetTypeRegistry'
import { Badge, EmptyState } from '../../ui'
import type { LibraryTabProps } from './LibraryTabs'

/** Plugins answer what they like; only texts are shown. */
const textOf = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')

function collectEntities() {
	const types = assetTypeRegistry.listTypes()
	const entities = assetTypeRegistry.collectAll().map((entity) => {
		const id = textOf(entity.id)
		const ofType = types.find(({ type }) => type === entity.type)
		return { id, name: textOf(entity.name) || id, typeName: textOf(ofType?.name) || textOf(entity.type) }
	})
	return { types, entities: entities.filter(({ name }) => name) }
}

/** What enabled plugins keep for people. */
export function PluginEntityTab({ isShown, query }: LibraryTabProps) {
	const { t } = useLocale()
	const revision = useSyncExternalStore(assetTypeRegistry.subscribe, assetTypeRegistry.revision)
	// biome-ignore lint/correctness/useExhaustiveDependencies: plugins don't tell when they have something new
	const { types, entities } = useMemo(collectEntities, [revision, isShown])
	const wanted = query.trim().toLowerCase()
	const found = entities.filter(({ id, name }) => [id, name].some((text) => text.toLowerCase().includes(wanted)))
	if (entities.length === 0) return <NoEntities />
	if (found.length === 0) {
		return <EmptyState icon={<SearchX />} title={t('assetLibrary.plugins.noMatch')} className="h-full" />
	}
	return (
		<div className="grid h-full content-start gap-3 overflow-y-auto p-4">
			{types.length > 0 && (
				<p className="text-muted-foreground text-xs">
					{t('assetLibrary.plugins.count', { types: types.length, entities: found.length })}
				</p>
			)}
			<ul className="grid gap-2.5 sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4">
				{found.map(({ id, name, typeName }, place) => (
					<li key={place} className="surface-card grid min-w-0 gap-1 rounded-lg p-3">
						<div className="flex min-w-0 items-center gap-2">
							<span className="min-w-0 flex-1 truncate font-medium">{name}</span>
							<Badge className="max-w-28">
								<span className="truncate">{typeName}</span>
							</Badge>
						</div>
						<span className="truncate text-muted-foreground text-xs">{id}</span>
					</li>
				))}
			</ul>
		</div>
	)
}

function NoEntities() {
	const { t } = useLocale()
	return (
		<EmptyState
			icon={<Puzzle />}
			title={t('assetLibrary.plugins.empty')}
			detail={
				<>
					{t('assetLibrary.plugins.canUse')}{' '}
					<code className="break-all font-mono text-xs">app.assets.registerEntityProvider</code>{' '}
					{t('assetLibrary.plugins.toRegister')}
				</>
			}
			className="h-full"
		/>
	)
}
