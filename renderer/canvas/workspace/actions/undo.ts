import { translateStored } from '../../../core/locale'
import { showToast } from '../feedback'
import { stepBack, stepForward } from '../steps'
import { finishArranging } from './arrangeNodes'

export function undo(): boolean {
	finishArranging()
	return stepBack()
}

export function redo(): boolean {
	finishArranging()
	return stepForward()
}

/** For keys and plugins. Says what has happened, because the user isn't looking at an undo button. */
export const undoAndSay = (): void => {
	if (undo()) showToast(translateStored('canvas.toast.undo'))
}

export const redoAndSay = (): void => {
	if (redo()) showToast(translateStored('canvas.toast.redo'))
}
