/*
 * Lays out the editing grid for one shot: the picture text, size, movement and duration first,
 * then the optional rows and the custom fields. It keeps no copy of the shot. Each field passes
 * its change up through `onPatch`, and the new value comes back in the `shot` prop. The text and
 * the seconds go through `useDraft`, which saves while the user types, whereas the selects report
 * a choice directly.
 */
import { type ParsedShot, SHOT_MAX_SECONDS, SHOT_MIN_SECONDS } from '#shared'
import { useLocale } from '../../core/locale'
import { Input, Select } from '../../ui'
import type { SceneFieldDef } from '../sceneFields'
import { useFilmTerms } from '../useFilmTerms'
import { CustomFieldsEditor } from './CustomFieldsEditor'
import { DraftText } from './DraftText'
import { EditorRow } from './EditorRow'
import { ShotExtrasEditor } from './ShotExtrasEditor'
import { useDraft } from './useDraft'

export interface ShotEditorProps {
	shot: ParsedShot
	fields: SceneFieldDef[]
	/**
	 * Takes only the fields that change. A nested value such as `promptTags` or `extras` is passed
	 * whole, so the caller must first merge in the parts that it wants to keep.
	 */
	onPatch(changes: Partial<ParsedShot>): void
}

/** Edits a shot: first the fields that every shot has, then those that only some have. */
export function ShotCoreEditor({ shot, fields, onPatch }: ShotEditorProps) {
	const { t } = useLocale()
	const { sizes, movements } = useFilmTerms()
	const { desc, shotType, movement, durationSec, customFields = [] } = shot
	return (
		<div className="grid grid-cols-1 gap-1.5">
			<EditorRow label={t('shotEditor.picture')}>
				<DraftText
					lines
					aria-label={t('shotEditor.picture')}
					placeholder={t('shotEditor.pictureHint')}
					stored={desc}
					onSave={(text) => onPatch({ desc: text })}
				/>
			</EditorRow>
			<div className="flex flex-wrap gap-x-3 gap-y-1.5">
				<EditorRow label={t('shotEditor.size')}>
					<Select
						label={t('shotEditor.size')}
						value={shotType}
						options={sizes}
						onChange={(id) => onPatch({ shotType: id })}
						className="w-22"
					/>
				</EditorRow>
				<EditorRow inline label={t('shotEditor.movement')}>
					<Select
						label={t('shotEditor.movement')}
						value={movement}
						options={movements}
						onChange={(id) => onPatch({ movement: id })}
						className="w-30"
					/>
				</EditorRow>
				<EditorRow inline label={t('shotEditor.duration')}>
					<SecondsField seconds={durationSec} onChange={(seconds) => onPatch({ durationSec: seconds })} />
				</EditorRow>
			</div>
			<ShotExtrasEditor shot={shot} fields={fields} onPatch={onPatch} />
			<CustomFieldsEditor entries={customFields} onChange={(entries) => onPatch({ customFields: entries })} />
		</div>
	)
}

/**
 * Reads the whole number at the start of the text and brings it within the limits. With limits of
 * 3 and 8, "4.7" gives 4, "12" gives 8 and "2" gives 3. Text without a leading number, such as an
 * emptied field, leaves `current` as it is.
 */
export function clampSeconds(text: string, current: number): number {
	const typed = Number.parseInt(text, 10)
	return Number.isNaN(typed) ? current : Math.min(SHOT_MAX_SECONDS, Math.max(SHOT_MIN_SECONDS, typed))
}

function SecondsField({ seconds, onChange }: { seconds: number; onChange(seconds: number): void }) {
	const { t } = useLocale()
	// Runs on each change, so typing "12" first saves 3 for the "1" and then 8 for the "12". The
	// field goes on showing what was typed until it loses the focus.
	const tidy = (text: string) => `${clampSeconds(text, seconds)}`
	const { draft, change, onBlur } = useDraft(`${seconds}`, tidy, (text) => onChange(Number(text)))
	return (
		<div className="flex items-center gap-1.5">
			<Input
				type="number"
				min={SHOT_MIN_SECONDS}
				max={SHOT_MAX_SECONDS}
				aria-label={t('shotEditor.duration')}
				value={draft}
				onChange={({ target }) => change(target.value)}
				onBlur={onBlur}
				className="w-14"
			/>
			{t('shotEditor.seconds')}
		</div>
	)
}
