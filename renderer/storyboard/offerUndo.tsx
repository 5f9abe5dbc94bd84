import { errorText } from '#shared'
import { keyEventToAccelerator } from '../canvas/shortcuts/accelerator'
import { useCommandKeys, useKeyOf } from '../canvas/workspace/commandKeys'
import { showToast } from '../canvas/workspace/feedback'
import { isWriting } from '../canvas/workspace/keyOwner'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { type TextKey, useLocale } from '../core/locale'
import { Button, endToast, toast } from '../ui'

const TOAST_ID = 'storyboard.undo'
const LASTS_MS = 20_000

interface Offer {
	said: TextKey
	undo(): unknown
}

/** The latest one last: it is the one that is shown. */
let offers: Offer[] = []
let timer = 0

/**
 * Says what was changed in the storyboard, which no undo of the canvas takes back, and offers to do so. While that
 * stands, the key for undo means it too; then comes what was offered shortly before.
 */
export function offerUndo(said: TextKey, undo: Offer['undo']): void {
	offers.push({ said, undo })
	show()
}

// An undo must not change what nobody sees.
useWorkspace.subscribe((now, before) => {
	if (now.projectId !== before.projectId) endOffers()
})

export function endOffers(): void {
	offers = []
	clearTimeout(timer)
	removeEventListener('keydown', undoByKey, true)
	endToast(TOAST_ID)
}

function show(): void {
	const latest = offers.at(-1)
	if (!latest) {
		endOffers()
		return
	}
	clearTimeout(timer)
	timer = window.setTimeout(endOffers, LASTS_MS)
	// Before the canvas hears of it, and also above an open dialog.
	addEventListener('keydown', undoByKey, true)
	toast(<Said text={latest.said} />, 'success', { id: TOAST_ID, lasts: true, action: <UndoButton /> })
}

async function undoLatest(): Promise<void> {
	const latest = offers.pop()
	show()
	try {
		await latest?.undo()
	} catch (error) {
		showToast(errorText(error), 'error')
	}
}

function undoByKey(press: KeyboardEvent): void {
	if (press.isComposing || isWriting(press) || keyEventToAccelerator(press) !== useCommandKeys.getState().UNDO) return
	press.preventDefault()
	press.stopPropagation()
	void undoLatest()
}

const Said = ({ text }: { text: TextKey }) => useLocale().t(text)

const UndoButton = () => (
	<Button size="sm" data-tooltip={useKeyOf('UNDO')} onClick={() => void undoLatest()}>
		{useLocale().t('common.undo')}
	</Button>
)
