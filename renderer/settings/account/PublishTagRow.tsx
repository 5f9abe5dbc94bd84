/*
 * Shows one tag with its colour, chip and description, and saves changes to them over IPC. Picking
 * a colour, leaving the description and resetting the colour all go through the single `saving`
 * action, so they share one error line below the row. The row never changes the tag itself: what
 * it shows follows from the `tag` prop, apart from the colour being previewed.
 */
import { RotateCcw } from 'lucide-react'
import { useState } from 'react'
import type { PublishTag } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { ColorWell, ErrorLine, IconButton, SavedInput } from '../../ui'
import { TagChip } from './TagChip'

const DESCRIPTION_MAX = 100

/** A tag's colour and what it means. */
export function PublishTagRow({ tag }: { tag: PublishTag }) {
	const { t } = useLocale()
	const { name, color, auto, description = '' } = tag
	// Holds the colour while the user is still trying colours; `undefined` means that the well
	// shows the tag's own.
	const [preview, setPreview] = useState<string>()
	// Takes the save as a function, so one action serves three different calls. Their answers are
	// dropped.
	const saving = useAction(async (save: () => Promise<unknown>) => {
		await save()
	})
	const { set, setDescription, clear } = ipcClient.publish.tags
	// With an automatic colour the reset button is invisible but still takes its space, so the
	// columns of all rows stay aligned.
	return (
		<li className="grid grid-cols-1 gap-1.5">
			<div className="flex items-center gap-2.5">
				<ColorWell
					label={`${t('settings.account.publish.tags.color')} ${name}`}
					color={preview ?? color}
					start={color}
					onPreview={setPreview}
					onPick={(picked) => {
						// The preview ends before the save, so a failed save does not leave an
						// unsaved colour in the well.
						setPreview(undefined)
						saving.run(() => set.invoke({ name, color: picked }))
					}}
				/>
				<span className="flex w-24 shrink-0">
					<TagChip tag={tag} />
				</span>
				<SavedInput
					aria-label={`${t('settings.account.publish.tags.description')} ${name}`}
					placeholder={t('settings.account.publish.tags.description.placeholder')}
					maxLength={DESCRIPTION_MAX}
					dropsOnEscape
					stored={description}
					onSave={(typed) => saving.run(() => setDescription.invoke({ name, description: typed }))}
					className="flex-1"
				/>
				<span className="w-16 shrink-0 text-muted-foreground text-xs">
					{auto ? t('settings.account.publish.tags.auto') : color.toUpperCase()}
				</span>
				<IconButton
					size="sm"
					label={t('settings.account.publish.tags.auto.reset')}
					onClick={() => saving.run(() => clear.invoke({ name }))}
					className={auto ? 'invisible' : undefined}
				>
					<RotateCcw />
				</IconButton>
			</div>
			{saving.error && <ErrorLine className="text-xs">{saving.error}</ErrorLine>}
		</li>
	)
}
