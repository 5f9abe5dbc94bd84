/*
 * Edits the prompt of a shot's film and a set of picture prompts, each stored under a slot key.
 * All edits build a new draft, and `useDraft` gets `tidy` to remove what was left empty. A removed
 * slot leaves a gap, since the other slots keep their keys.
 */
import type { ParsedShot } from '#shared'
import { useLocale } from '../../core/locale'
import { TextArea } from '../../ui'
import { AddButton } from './ChipListEditor'
import { EditorRow, RemoveButton } from './EditorRow'
import { useDraft } from './useDraft'

type Prompts = NonNullable<ParsedShot['genPrompts']>

/** Removes empty prompts. */
function tidy({ video, image = {}, ...others }: Prompts): Prompts {
	// Texts are not trimmed here, so a prompt of spaces alone is kept. If no picture prompt is
	// left, `image` itself is omitted instead of being an empty object.
	const filled = Object.entries(image).filter(([, text]) => text)
	return { ...others, ...(video && { video }), ...(filled.length > 0 && { image: Object.fromEntries(filled) }) }
}

/** The key for a new slot: the number of slots, or the next free number after it. */
export function nextSlot(image: Record<string, string>): string {
	// With the slots 1 and 3 the count is 2, which is free. With 1 and 2 the count is taken, so
	// the result is 3. Starting at the count means that lower gaps may stay unused.
	let slot = Object.keys(image).length
	while (`${slot}` in image) slot++
	return `${slot}`
}

/** The prompts of a shot's film and of each of its pictures. */
export function ComposerPrompts({ prompts, onChange }: { prompts: Prompts; onChange(prompts: Prompts): void }) {
	const { t } = useLocale()
	const { draft, change, onBlur } = useDraft(prompts, tidy, onChange)
	// Both parts are optional. The defaults keep the film's field controlled and let the slots be
	// listed without a check.
	const { video = '', image = {} } = draft
	const remove = (slot: string) => {
		const { [slot]: _, ...others } = image
		change({ ...draft, image: others })
	}
	return (
		<EditorRow label="Composer Prompt" onBlur={onBlur}>
			<div className="grid gap-1">
				<TextArea
					rows={1}
					aria-label={t('shotEditor.videoPrompt')}
					placeholder={t('shotEditor.videoPrompt')}
					value={video}
					onChange={({ target }) => change({ ...draft, video: target.value })}
				/>
				{Object.entries(image).map(([slot, text]) => (
					<div key={slot}>
						<div className="flex items-center text-muted-foreground text-xs">
							{t('shotEditor.slot', { slot })}
							<RemoveButton label={t('storyboard.deleteSlot')} onClick={() => remove(slot)} />
						</div>
						<TextArea
							rows={1}
							aria-label={t('shotEditor.slot', { slot })}
							placeholder={t('shotEditor.slotHint', { slot })}
							value={text}
							onChange={({ target }) => change({ ...draft, image: { ...image, [slot]: target.value } })}
						/>
					</div>
				))}
				<AddButton onClick={() => change({ ...draft, image: { ...image, [nextSlot(image)]: '' } })}>
					{t('storyboard.addImage')}
				</AddButton>
			</div>
		</EditorRow>
	)
}
