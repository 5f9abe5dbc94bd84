/*
 * Lists the entities by category in a narrow column and marks the selected one. The groups are
 * flattened into rows of headings and entities, because `GridInSight` takes a single list of
 * items. The selection belongs to the parent, which gets the id of a clicked entity through
 * `onSelect`.
 */
import { useMemo } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { GridInSight } from '../../ui'
import { FrameImage } from '../FrameImage'
import { useCover } from './coverRun'
import type { EntityCategory, groupEntitiesByCategory, ProjectEntity } from './projectEntities'

interface EntityListProps {
	groups: ReturnType<typeof groupEntitiesByCategory>
	selectedId: string | undefined
	onSelect(id: string): void
}

/**
 * The optional `entity` of a heading can only be `undefined`, which lets a check of `row.entity`
 * tell the two kinds apart for the compiler.
 */
type Row = { entity: ProjectEntity } | { entity?: undefined; category: EntityCategory; count: number }

/**
 * In pixels, and equal to the `h-7` of `EntityButton` at the default root font size. Change both
 * together, or the rows no longer fit their places.
 */
const ROW_HEIGHT = 28

export function EntityList({ groups, selectedId, onSelect }: EntityListProps) {
	const { t } = useLocale()
	// Two characters and one scene give five rows: a heading, two entities, a heading and one
	// entity.
	const rows = useMemo(
		() =>
			groups.flatMap(({ category, items }): Row[] => [
				{ category, count: items.length },
				...items.map((entity) => ({ entity })),
			]),
		[groups],
	)
	// Entity ids and category names serve as keys in the same list, so an id must never equal a
	// category name.
	return (
		<GridInSight
			label={t('assetsPane.title')}
			items={rows}
			keyOf={(row) => (row.entity ? row.entity.id : row.category)}
			minColumnWidth={0}
			maxColumns={1}
			rowHeight={() => ROW_HEIGHT}
			className="w-42 in-[[role=dialog]]:w-62 shrink-0 pr-1"
		>
			{(row) =>
				row.entity ? (
					<EntityButton entity={row.entity} isSelected={row.entity.id === selectedId} onSelect={onSelect} />
				) : (
					<h3 className="px-2 pt-1.5 font-semibold text-muted-foreground text-xs">
						{t(`entityCategory.${row.category}`)} · {row.count}
					</h3>
				)
			}
		</GridInSight>
	)
}

interface EntityButtonProps {
	entity: ProjectEntity
	isSelected: boolean
	onSelect(id: string): void
}

function EntityButton({ entity, isSelected, onSelect }: EntityButtonProps) {
	const { id, name, cover, presentInLatestParse } = entity
	// Read for each button, so a failed cover tints its small square here too. The picture has an
	// empty `alt` because the name stands right next to it.
	const { status } = useCover(entity)
	return (
		<button
			type="button"
			aria-current={isSelected}
			onClick={() => onSelect(id)}
			className={cn(
				'flex h-7 w-full items-center gap-2 rounded-md px-2 text-left text-xs hover:bg-accent',
				isSelected && 'bg-primary/15 text-primary-ink hover:bg-primary/20',
				!presentInLatestParse && 'text-muted-foreground',
			)}
		>
			<span
				className={cn(
					'relative size-4.5 shrink-0 overflow-hidden rounded-sm',
					status === 'failed' ? 'bg-destructive/40' : 'bg-foreground/12',
					!presentInLatestParse && 'opacity-60',
				)}
			>
				{cover && <FrameImage key={cover} url={cover} width={18} alt="" />}
			</span>
			<span className="truncate" title={name}>
				{name}
			</span>
		</button>
	)
}
