import { errorText } from '#shared'
import { keyEventToAccelerator } from '../canvas/shortcuts/accelerator'
import { useCommandKeys, useKeyOf } from '../canvas/workspace/commandKeys'
import { showToast } from '../canvas/workspace/feedback'
import { isWriting } from '../canvas/workspace/keyOwner'
import { isFollowed, lastStep } from '../canvas/workspace/steps'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { type TextKey, useLocale } from '../core/locale'
import { Button, endToast, toast } from '../ui'
import { openProject } from './openProject'

const TOAST_ID = 'storyboard.undo'
const LASTS_MS = 20_000

interface Offer {
	/** What was changed in another project waits until that is on screen again. */
	projectId: string
	said: TextKey
	undo(): unknown
	/** The last undo step of the canvas at that time. */
	after: object
}

/** The latest one last: of the open project it is the one that is shown. */
let offers: Offer[] = []
let timer = 0

const latestOffer = (): Offer | undefined => offers.findLast(({ projectId }) => projectId === openProject())

/**
 * Says what was changed in the storyboard and offers to take that back. While it stands, the key for undo means it too,
 * unless something was changed since; then comes what was offered shortly before. The answer ends the offer.
 */
export function offerUndo(said: TextKey, undo: Offer['undo'], projectId = openProject()): () => void {
	const offer = { projectId, said, undo, after: lastStep() }
	offers.push(offer)
	show()
	return () => end(offer)
}

// An undo must not change what nobody sees.
useWorkspace.subscribe((now, before) => {
	if (now.projectId !== before.projectId) show()
})

export function endOffers(projectId = openProject()): void {
	offers = offers.filter((offer) => offer.projectId !== projectId)
	show()
}

function show(): void {
	const latest = latestOffer()
	clearTimeout(timer)
	if (!latest) {
		removeEventListener('keydown', undoByKey, true)
		endToast(TOAST_ID)
		return
	}
	timer = window.setTimeout(() => endOffers(latest.projectId), LASTS_MS)
	// Before the canvas hears of it, and also above an open dialog.
	addEventListener('keydown', undoByKey, true)
	toast(<Said text={latest.said} />, 'success', { id: TOAST_ID, lasts: true, action: <UndoButton /> })
}

function end(ended: Offer | undefined): void {
	offers = offers.filter((offer) => offer !== ended)
	show()
}

async function undoLatest(): Promise<void> {
	const latest = latestOffer()
	end(latest)
	try {
		await latest?.undo()
	} catch (error) {
		showToast(errorText(error), 'error')
	}
}

function undoByKey(press: KeyboardEvent): void {
	if (press.isComposing || isWriting(press) || keyEventToAccelerator(press) !== useCommandKeys.getState().UNDO) return
	const latest = latestOffer()
	if (!latest || isFollowed(latest.after)) return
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
