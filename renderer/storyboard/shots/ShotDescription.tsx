/*
 * Shows the text field for a shot's description with a row of buttons above it. The text lives in
 * the draft that the parent hands in, so the parent can use words that aren't saved yet. A dirty
 * draft brings up the buttons to reset and to save; otherwise the row offers to copy.
 */
import { Copy } from 'lucide-react'
import type { ShotRecord } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, TextArea } from '../../ui'
import type { DescriptionDraft } from './useDescriptionDraft'

interface ShotDescriptionProps {
	shot: ShotRecord
	draft: DescriptionDraft
	/**
	 * Gets the text without white space at its ends. The save button is disabled while nothing
	 * else is left, so a blank description is never passed on.
	 */
	onSave(text: string): void
}

/** The editor for a shot's description. */
export function ShotDescription({ shot, draft, onSave }: ShotDescriptionProps) {
	const { t } = useLocale()
	const { text, isDirty, change, reset } = draft
	// Copying takes the stored description, not the draft. A refused clipboard is ignored without
	// a message.
	return (
		<section className="space-y-1.5">
			<div className="flex h-[26px] items-center gap-2">
				<h4 className="font-medium">{t('storyboard.promptHeading')}</h4>
				<span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">
					{t('storyboard.userShotDescription')}
				</span>
				{isDirty ? (
					<>
						<Button size="sm" look="quiet" onClick={reset}>
							{t('storyboard.reset')}
						</Button>
						<Button size="sm" look="primary" disabled={!text.trim()} onClick={() => onSave(text.trim())}>
							{t('storyboard.save')}
						</Button>
					</>
				) : (
					<Button size="sm" look="quiet" onClick={() => void navigator.clipboard.writeText(shot.desc).catch(() => {})}>
						<Copy aria-hidden />
						{t('storyboard.copyDescription')}
					</Button>
				)}
			</div>
			<TextArea
				rows={4}
				aria-label={t('storyboard.userShotDescription')}
				placeholder={t('storyboard.describeShotPlaceholder')}
				value={text}
				onChange={({ target }) => change(target.value)}
			/>
		</section>
	)
}
