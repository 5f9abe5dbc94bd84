/*
 * Draws one entity as a card that opens it when clicked, with its cover, name, number of mentions
 * and the reason if its cover failed. The entity comes in as a prop, while the failure is read
 * through `useCover`.
 */
import { memo } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { CoverFrame, ZoomButton } from './CoverFrame'
import { useCover } from './coverRun'
import type { ProjectEntity } from './projectEntities'

interface EntityCardProps {
	entity: ProjectEntity
	onSelect(id: string): void
}

/**
 * `memo` skips a render only while `entity` and `onSelect` stay the same objects, so a caller
 * should pass a stable function and not a new arrow each time.
 */
export const EntityCard = memo(function EntityCard({ entity, onSelect }: EntityCardProps) {
	const { t, locale } = useLocale()
	const { id, name, description, cover, mentions, presentInLatestParse } = entity
	const { error } = useCover(entity)
	const failure = error && translateReason(error, locale)
	// The zoom button is a sibling of the card's button. Inside it, HTML would not allow a second
	// button, and a click to zoom would also bubble up and select the entity.
	return (
		<div className="group/cover relative h-full">
			<button
				type="button"
				onClick={() => onSelect(id)}
				className="flex h-full w-full flex-col rounded-lg border p-1.5 text-left transition hover:bg-accent"
			>
				<CoverFrame entity={entity} width={200} />
				<span className="mt-1.5 flex items-center gap-1.5 px-0.5 font-medium">
					{description && (
						<span data-tooltip={t('assets.hasDraftedSettings')} className="size-1.5 shrink-0 rounded-full bg-primary" />
					)}
					<span className="line-clamp-2 break-words">{name}</span>
				</span>
				<span className="block truncate px-0.5 text-muted-foreground text-xs">
					{presentInLatestParse === false
						? t('assets.absentThisRun')
						: t('assets.mentions', { count: mentions.length })}
				</span>
				{failure && (
					<span data-tooltip={failure} className="block truncate px-0.5 text-destructive-ink text-xs">
						{failure}
					</span>
				)}
			</button>
			{cover && <ZoomButton url={cover} name={name} className="top-2.5 right-2.5" />}
		</div>
	)
})
