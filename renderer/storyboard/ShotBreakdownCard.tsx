/*
 * Edits one shot of a scene in place. The name, the core fields, the arrows and the insert button
 * all go through `change`, which looks the shot up in the current list and hands the new list to
 * `changeShots`. Deleting goes to `deleteShot` directly.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import { memo } from 'react'
import type { ParsedShot } from '#shared'
import { useLocale } from '../core/locale'
import { IconButton } from '../ui'
import { DraftText } from './editors/DraftText'
import { ShotCoreEditor } from './editors/ShotCoreEditor'
import { SCENE_FIELDS } from './sceneFields'
import { changeShots, deleteShot } from './shotEdits'
import { insertBlankShotAfter, moveByOffset } from './shotLists'
import { useFilmTerms } from './useFilmTerms'

interface ShotBreakdownCardProps {
	scene: string
	shot: ParsedShot
	/**
	 * Place in the list when it was rendered, from 0. It serves the title and the arrows, never an
	 * edit.
	 */
	index: number
	/**
	 * Number of shots in the scene, needed to disable "move down" on the last one.
	 */
	count: number
}

/** One shot, which the user can edit, move and delete. */
export const ShotBreakdownCard = memo(function ShotBreakdownCard({
	scene,
	shot,
	index,
	count,
}: ShotBreakdownCardProps) {
	const { t } = useLocale()
	const { wordOf } = useFilmTerms()
	/** Finds the shot by its number, because its place may have changed since this was rendered. */
	const change = (change: (shots: ParsedShot[], index: number) => ParsedShot[]) =>
		changeShots(scene, (shots) => {
			// If this was rendered at index 2 and a shot before it has since been deleted, the
			// lookup gives 1, and the edit still reaches the right shot.
			const at = shots.findIndex(({ number }) => number === shot.number)
			// A shot that is no longer there leaves the list as it is. Without the check, -1 would
			// reach the edit as an index.
			return at < 0 ? shots : change(shots, at)
		})
	// Spreads the stored shot and not the rendered one, so other fields that changed in the
	// meantime are kept. `with` returns a copy and leaves the old array alone.
	const patch = (changes: Partial<ParsedShot>) => change((shots, at) => shots.with(at, { ...shots[at]!, ...changes }))
	// A name that is emptied is saved as null, and the field then shows the shot type and movement
	// as its placeholder.
	return (
		<div className="space-y-2 rounded-md bg-muted/60 p-2.5">
			<div className="flex items-center gap-1">
				<span className="shrink-0 font-medium">{t('breakdown.shot', { n: index + 1 })}</span>
				<DraftText
					aria-label={t('shotEditor.name')}
					placeholder={`${wordOf(shot.shotType)} · ${wordOf(shot.movement)}`}
					stored={shot.name ?? ''}
					onSave={(name) => patch({ name: name || null })}
					className="mx-1 min-w-0 flex-1"
				/>
				<IconButton
					size="sm"
					label={t('breakdown.moveUp')}
					disabled={index === 0}
					onClick={() => change((shots, at) => moveByOffset(shots, at, -1))}
				>
					<ArrowUp />
				</IconButton>
				<IconButton
					size="sm"
					label={t('breakdown.moveDown')}
					disabled={index === count - 1}
					onClick={() => change((shots, at) => moveByOffset(shots, at, 1))}
				>
					<ArrowDown />
				</IconButton>
				<IconButton size="sm" label={t('breakdown.insertBelow')} onClick={() => change(insertBlankShotAfter)}>
					<Plus />
				</IconButton>
				<IconButton size="sm" label={t('breakdown.delete')} onClick={() => deleteShot(scene, shot)}>
					<Trash2 />
				</IconButton>
			</div>
			<ShotCoreEditor shot={shot} fields={SCENE_FIELDS} onPatch={patch} />
		</div>
	)
})
