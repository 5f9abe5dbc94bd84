import { memo } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../app/locale'
import { FrameImage } from '../FrameImage'
import { LazyRow } from '../LazyRow'
import type { groupEntitiesByCategory, ProjectEntity } from './projectEntities'

interface EntityListProps {
	groups: ReturnType<typeof groupEntitiesByCategory>
	selectedId: string | undefined
	onSelect(id: string): void
}

const BUTTON_HEIGHT = 28

export function EntityList({ groups, selectedId, onSelect }: EntityListProps) {
	const { t } = useLocale()
	return (
		<nav aria-label={t('assetsPane.title')} className="w-42 shrink-0 overflow-y-auto pr-1">
			{groups.flatMap(({ category, items }) => [
				<h3 key={category} className="px-2 pt-2 pb-1 font-semibold text-muted-foreground text-xs first:pt-0">
					{t(`entityCategory.${category}`)} · {items.length}
				</h3>,
				...items.map((entity) => (
					<LazyRow key={entity.id} height={BUTTON_HEIGHT}>
						<EntityButton entity={entity} isSelected={entity.id === selectedId} onSelect={onSelect} />
					</LazyRow>
				)),
			])}
		</nav>
	)
}

interface EntityButtonProps {
	entity: ProjectEntity
	isSelected: boolean
	onSelect(id: string): void
}

const EntityButton = memo(function EntityButton({ entity, isSelected, onSelect }: EntityButtonProps) {
	const { id, name, cover, status, presentInLatestParse } = entity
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
})
