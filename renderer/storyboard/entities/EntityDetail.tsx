/*
 * Shows one entity in full: its cover at the left, the editable description and properties beside
 * it, and its gallery below. Edits to the description and the cover go to `editEntity` by the
 * entity's id, and the result is seen once a new `entity` prop arrives. No save button is needed,
 * because `DraftText` saves during typing.
 */
import { ArrowLeft } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { Button } from '../../ui'
import { DraftText } from '../editors/DraftText'
import { CoverFrame, ZoomButton } from './CoverFrame'
import { useCover } from './coverRun'
import { EntityPropertiesEditor } from './EntityPropertiesEditor'
import { type EntityCategory, isAbsent, type ProjectEntity } from './projectEntities'
import { SlotGallery } from './SlotGallery'
import { editEntity } from './storedEntities'

interface EntityDetailProps {
	entity: ProjectEntity
	onBack(): void
}

/** The categories whose covers are used as references for the pictures of shots. */
const IN_SHOTS: readonly EntityCategory[] = ['character', 'scene']

/** One entity with its description, the user's notes and its pictures. */
export function EntityDetail({ entity, onBack }: EntityDetailProps) {
	const { t } = useLocale()
	const { id, name, category, description, cover } = entity
	// An entity that `isAbsent` reports gets no note about shots, whatever its category. The note
	// also needs a cover, which is checked where it is rendered.
	const isInShots = IN_SHOTS.includes(category) && !isAbsent(entity)
	// A missing description is edited as an empty text, and an emptied one is saved as `null`. The
	// card's dot for a description therefore goes away when the user clears the field.
	return (
		<div data-scroller className="relative min-w-0 flex-1 space-y-3 overflow-y-auto pr-1">
			<div className="flex items-center gap-2">
				<Button size="sm" look="quiet" onClick={onBack}>
					<ArrowLeft />
					{t('assets.backToAssets')}
				</Button>
				<span className="text-muted-foreground text-xs">
					{t('assetsPane.title')} · <span className="uppercase">{t(`entityCategory.${category}`)}</span>
				</span>
			</div>
			<h2 className="select-text font-semibold text-lg">{name}</h2>
			<div className="flex flex-wrap gap-4">
				<EntityCover entity={entity} />
				<div className="min-w-60 flex-1 space-y-3">
					<section className="space-y-1">
						<h3 className="font-medium text-muted-foreground text-xs">{t('assets.description')}</h3>
						<DraftText
							lines
							aria-label={t('assets.description')}
							placeholder={t('assets.descriptionHint')}
							stored={description ?? ''}
							onSave={(text) => editEntity(id, { description: text || null })}
							className="min-h-16"
						/>
					</section>
					<EntityPropertiesEditor entity={entity} />
				</div>
			</div>
			{cover && isInShots && <p className="text-muted-foreground text-xs">{t('assets.coverNote')}</p>}
			<SlotGallery entity={entity} />
		</div>
	)
}

/**
 * The cover with what can be done to it. Clearing sets `cover` to `null` and `status` to "pending"
 * in one edit, so the entity isn't left with a status that speaks of a cover it no longer has. The
 * zoom and clear buttons exist only while there is a cover.
 */
function EntityCover({ entity }: { entity: ProjectEntity }) {
	const { t } = useLocale()
	const { id, name, cover } = entity
	// Only the error is used here, as `CoverFrame` calls `useCover` itself for the status that it
	// shows in place of a picture.
	const { error } = useCover(entity)
	return (
		<div className="w-40 shrink-0 space-y-1.5">
			<div className="group/cover relative">
				<CoverFrame entity={entity} width={160} />
				{cover && <ZoomButton url={cover} name={name} />}
			</div>
			<p className="text-center text-muted-foreground text-xs">{t('assets.defaultCoverLabel')}</p>
			{error && <FailureLine className="text-xs">{error}</FailureLine>}
			{cover && (
				<Button
					size="sm"
					className="w-full"
					onClick={() => editEntity(id, { cover: null, status: 'pending' }, 'assets.coverCleared')}
				>
					{t('assets.clearCover')}
				</Button>
			)}
		</div>
	)
}
