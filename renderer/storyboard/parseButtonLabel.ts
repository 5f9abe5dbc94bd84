import type { Translate } from '../core/locale'
import type { ForeseenDraft } from './parseRun'

interface Wanted {
	/** How many scenes the script has now. */
	scenes: number
	foreseen: ForeseenDraft | undefined
	append: boolean
}

/** The label of the parse button, which says what parsing would change. */
export function parseButtonLabel(t: Translate, { scenes, foreseen, append }: Wanted): string {
	if (scenes === 0 || !foreseen) return t('parsePanel.parse')
	if (append) return t('parsePanel.append', { count: foreseen.scenes })
	if (!foreseen.isKnown) return scenes === 1 ? t('parsePanel.replaceOne') : t('parsePanel.replace', { count: scenes })
	const { changed, gone, isSame } = foreseen
	if (changed > 0)
		return t('parsePanel.update', { count: changed }) + (gone > 0 ? t('parsePanel.andRemove', { count: gone }) : '')
	if (gone > 0) return t('parsePanel.remove', { count: gone })
	return t(isSame ? 'parsePanel.upToDate' : 'parsePanel.updateOrder')
}
