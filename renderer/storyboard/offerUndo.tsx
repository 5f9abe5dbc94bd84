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
	/** The offer is shown only while this project is open. */
	projectId: string
	said: TextKey
	undo(): unknown
	/** The canvas's last undo step when the offer was made. */
	after: object
}

/** Sorted from old to new. The notice shows the latest offer of the open project. */
let offers: Offer[] = []
let timer = 0

const latestOffer = (): Offer | undefined => offers.findLast(({ projectId }) => projectId === openProject())

/**
 * Shows a notice that says what was changed in the storyboard, with a button to undo it. The undo key does the same,
 * unless the user is typing or another undo step has followed. When an offer is used or withdrawn, the notice shows the
 * latest one that is left. Returns a function that withdraws the offer.
 */
export function offerUndo(said: TextKey, undo: Offer['undo'], projectId = openProject()): () => void {
	const offer = { projectId, said, undo, after: lastStep() }
	offers.push(offer)
	show()
	return () => end(offer)
}

// Shows the offers of the project that is open now, because undo must not change what the user can't see.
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
	// `true` means that this listener gets the key first, before the canvas or an open dialog.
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
