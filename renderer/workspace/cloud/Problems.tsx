/*
 * Shows the first few error texts and a button that dismisses them all, and renders nothing when
 * there are none.
 */
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { Button } from '../../ui'

const MOST_PROBLEMS = 3

/** What went wrong with the files of a bucket. */
export function Problems({ texts, onDismiss }: { texts: readonly string[]; onDismiss(): void }) {
	const { t } = useLocale()
	if (texts.length === 0) return null
	// Zero or negative while all texts fit, and then the line with the count is left out. Of 5
	// texts, 3 are shown and `more` is 2.
	const more = texts.length - MOST_PROBLEMS
	return (
		<div className="flex items-start gap-2 px-4 pb-2">
			<div className="grid flex-1 gap-1">
				{texts.slice(0, MOST_PROBLEMS).map((text) => (
					<FailureLine key={text} className="whitespace-pre-line">
						{text}
					</FailureLine>
				))}
				{more > 0 && (
					<span className="text-muted-foreground text-xs">{t('cloudTab.moreProblems', { count: more })}</span>
				)}
			</div>
			<Button size="sm" look="quiet" onClick={onDismiss}>
				{t('common.close')}
			</Button>
		</div>
	)
}
