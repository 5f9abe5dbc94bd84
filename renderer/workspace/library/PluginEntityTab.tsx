/*
 * Collects the assets that plugins have registered and shows those that match the library's search
 * as a grid of cards. The registry is read in one go by `collectEntities`, which turns untyped
 * plugin values into plain texts. The tab keeps that result until the registry changes or the tab
 * is shown or hidden, and filters it anew for each query.
 */
import { Puzzle, SearchX } from 'lucide-react'
import { useMemo, useSyncExternalStore } from 'react'
import { assetTypeRegistry } from '../../contributions/registries/assetTypeRegistry'
import { useLocale } from '../../core/locale'
import { Badge, EmptyState, GridInSight } from '../../ui'
import type { LibraryTabProps } from './LibraryTabs'

/**
 * The fixed height of a grid row in pixels. Cards fill it, and long texts are cut off instead of
 * wrapping.
 */
const CARD_HEIGHT = 64

/** Plugins may return anything here, but only texts and numbers are shown. */
const textOf = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')

function collectEntities() {
	const types = assetTypeRegistry.listTypes()
	// `place` is the position in the full list and serves as the key in the grid, because plugins
	// may give the same id twice or none.
	const entities = assetTypeRegistry.collectAll().map((entity, place) => {
		const id = textOf(entity.id)
		// If the type isn't registered or has no usable name, the card shows the entity's raw
		// type.
		const ofType = types.find(({ type }) => type === entity.type)
		return {
			place: String(place),
			id,
			name: textOf(entity.name) || id,
			typeName: textOf(ofType?.name) || textOf(entity.type),
		}
	})
	// The name has already fallen back to the id, so this drops just the entities that have
	// neither. An entity with the id 7 and no name stays and is shown as "7".
	return { types, entities: entities.filter(({ name }) => name) }
}

/** Lists the assets that enabled plugins offer. */
export function PluginEntityTab({ isShown, query }: LibraryTabProps) {
	const { t } = useLocale()
	// Draws the tab again when the registry's revision changes, and makes the memo below collect
	// anew.
	const revision = useSyncExternalStore(assetTypeRegistry.subscribe, assetTypeRegistry.revision)
	// biome-ignore lint/correctness/useExhaustiveDependencies: plugins don't tell when they have something new
	const { types, entities } = useMemo(collectEntities, [revision, isShown])
	const wanted = query.trim().toLowerCase()
	// The search looks at ids and names, not at type names. An empty query matches everything.
	const found = entities.filter(({ id, name }) => [id, name].some((text) => text.toLowerCase().includes(wanted)))
	// This check must come before the next one. Without any entities `found` is empty too, and the
	// user would read that the search had no match.
	if (entities.length === 0) return <NoEntities />
	if (found.length === 0) {
		return <EmptyState icon={<SearchX />} title={t('assetLibrary.plugins.noMatch')} className="h-full" />
	}
	return (
		<div className="flex h-full flex-col gap-3 p-4">
			{types.length > 0 && (
				<p className="text-muted-foreground text-xs">
					{t('assetLibrary.plugins.count', { types: types.length, entities: found.length })}
				</p>
			)}
			<GridInSight
				label={t('assetLibrary.tabs.plugins')}
				items={found}
				keyOf={({ place }) => place}
				minColumnWidth={220}
				maxColumns={4}
				rowHeight={() => CARD_HEIGHT}
				gap={10}
				className="min-h-0 flex-1"
			>
				{({ id, name, typeName }) => (
					<div className="surface-card grid h-full content-center gap-1 rounded-lg px-3">
						<div className="flex min-w-0 items-center gap-2">
							<span className="min-w-0 flex-1 truncate font-medium">{name}</span>
							<Badge className="max-w-28">
								<span className="truncate">{typeName}</span>
							</Badge>
						</div>
						<span className="truncate text-muted-foreground text-xs">{id}</span>
					</div>
				)}
			</GridInSight>
		</div>
	)
}

/**
 * Shown when plugins offer nothing, and names the call with which a plugin can register assets.
 */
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
