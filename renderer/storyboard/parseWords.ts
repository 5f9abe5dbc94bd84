/*
 * Chooses the button's label by the first case that fits, so the order of the checks matters: a
 * missing forecast comes before appending, and appending before any comparison.
 */
import { counted, type Translate } from './counted'
import type { ForeseenDraft } from './parseRun'

interface Wanted {
	/** How many scenes there are. */
	scenes: number
	foreseen: ForeseenDraft | undefined
	append: boolean
}

/** What the button does, in its own words. */
export function parseWords(t: Translate, { scenes, foreseen, append }: Wanted): string {
	if (scenes === 0 || !foreseen) return t('parsePanel.parse')
	if (append) return counted(t, 'parsePanel.append', foreseen.scenes)
	// Counts the scenes there are now, not the foreseen ones.
	if (!foreseen.isKnown) return counted(t, 'parsePanel.replace', scenes)
	const { changed, gone, isSame } = foreseen
	if (changed > 0)
		return counted(t, 'parsePanel.update', changed) + (gone > 0 ? t('parsePanel.andRemove', { count: gone }) : '')
	if (gone > 0) return counted(t, 'parsePanel.remove', gone)
	return t(isSame ? 'parsePanel.upToDate' : 'parsePanel.updateOrder')
}
