import type { AiTask, CanvasNode } from '#shared'
import { offerTaking, type Runner } from '#vendors'
import { useLocale } from '../../core/locale'
import { SourceNames } from '../references/SourceNames'

interface PromptHintsProps {
	/** Wired nodes that have nothing to bring yet. */
	emptySources: readonly CanvasNode[]
	/** What the prompt mentions though nothing is connected for it. */
	missingMentions: readonly string[]
	/** What sending the prompt now would ask for, and of whom. */
	task: AiTask | undefined
	runner: Runner
}

/** What the next generation will go without, said before it is ordered. */
export function PromptHints({ emptySources, missingMentions, task, runner }: PromptHintsProps) {
	const { t } = useLocale()
	// What the models of plugins read isn't known, so they count as taking both.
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
