import type { TextKey } from '../core/locale'
import type { ForeseenDraft } from './parseRun'

type Translate = (key: TextKey, values?: Record<string, number>) => string

const counted = (t: Translate, action: 'append' | 'update' | 'remove' | 'replace', count: number): string =>
	t(count === 1 ? `parsePanel.${action}One` : `parsePanel.${action}`, { count })

interface Wanted {
	/** How many scenes there are. */
	scenes: number
	foreseen: ForeseenDraft | undefined
	append: boolean
}

/** What the button does, in its own words. */
export function parseWords(t: Translate, { scenes, foreseen, append }: Wanted): string {
	if (scenes === 0 || !foreseen) return t('parsePanel.parse')
	if (append) return counted(t, 'append', foreseen.scenes)
	if (!foreseen.isKnown) return counted(t, 'replace', scenes)
	const { changed, gone, isSame } = foreseen
	if (changed > 0) return counted(t, 'update', changed) + (gone > 0 ? t('parsePanel.andRemove', { count: gone }) : '')
	if (gone > 0) return counted(t, 'remove', gone)
	return t(isSame ? 'parsePanel.upToDate' : 'parsePanel.updateOrder')
}
