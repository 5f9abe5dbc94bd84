import { errorText } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { type TextKey, useLocale } from '../core/locale'
import { Button, endToast, toast } from '../ui'

const TOAST_ID = 'storyboard.undo'
const LASTS_MS = 20_000
let timer = 0

/** Says what was changed in the storyboard, which no undo of the canvas takes back, and offers to do so. */
export function offerUndo(said: TextKey, undo: () => Promise<unknown>): void {
	const end = () => {
		clearTimeout(timer)
		endToast(TOAST_ID)
	}
	clearTimeout(timer)
	timer = window.setTimeout(end, LASTS_MS)
	const takeBack = () => {
		end()
		undo().catch((error) => showToast(errorText(error), 'error'))
	}
	toast(<Said text={said} />, 'success', { id: TOAST_ID, lasts: true, action: <UndoButton onClick={takeBack} /> })
}

const Said = ({ text }: { text: TextKey }) => useLocale().t(text)

const UndoButton = ({ onClick }: { onClick(): void }) => (
	<Button size="sm" onClick={onClick}>
		{useLocale().t('common.undo')}
	</Button>
)
