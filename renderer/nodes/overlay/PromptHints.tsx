import type { AiTask, CanvasNode } from '#shared'
import { offerTaking, type Runner } from '#vendors'
import { useLocale } from '../../core/locale'
import { SourceNames } from '../references/SourceNames'

interface PromptHintsProps {
	/** Wired nodes that have nothing to bring yet. */
	emptySources: readonly CanvasNode[]
	/** What the prompt mentions though nothing is connected for it. */
	missingMentions: readonly string[]
	/** The task of the next order. */
	task: AiTask | undefined
	/** The model for an order with pictures. */
	runner: Runner
}

/** Tells the user before an order what it will lack or ignore. */
export function PromptHints({ emptySources, missingMentions, task, runner }: PromptHintsProps) {
	const { t } = useLocale()
	// It isn't known whether models of plugins use the text and the picture, so they count as using both.
	const { takes } = offerTaking(runner, '3D', 'frame')
	const leavesOutWords = task === 'image-to-3d' && !(takes.includes('words') && takes.includes('frame'))
	return (
		<>
			<SourceNames text="sources.empty" sources={emptySources} />
			{emptySources.length === 0 && missingMentions.length > 0 && (
				<p className="text-muted-foreground text-xs">
					{t('prompt.mention.missing', { names: missingMentions.join(t('node.publish.and')) })}
				</p>
			)}
			{leavesOutWords && <p className="text-muted-foreground text-xs">{t('node.overlay.model3d.pictureAlone')}</p>}
		</>
	)
}
