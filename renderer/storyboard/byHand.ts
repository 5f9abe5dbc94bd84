import type { SideChange } from '../canvas/history/createCanvasHistory'
import { isInField } from '../canvas/workspace/keyOwner'
import { dropSideChanges, pushSideChange, sideChanges, stepBack } from '../canvas/workspace/steps'
import type { TextKey } from '../core/locale'
import { offerUndo } from './offerUndo'
import { isAlike, withoutChange } from './withoutChange'

type Records = Readonly<Record<string, unknown>>

/** A part of the open project that the user can change, such as the lists of shots. */
interface Part {
	/** The records that the page shows now, by their keys. */
	shown(): Records
	/** Restores these records. `undefined` stands for one that did not exist. */
	putBack(records: Records): void
}

const parts: Part[] = []

/** Registers a part, so that undo takes back the changes that `byHand` makes in it. */
export const followByHand = (part: Part): void => void parts.push(part)

interface Change {
	part: Part
	key: string
	before: unknown
	after: unknown
}

/** The undo step of the field in which the user is typing. Further typing in this field adds to the step. */
let typed: { field: Element; changes: Change[]; step: SideChange } | undefined

/**
 * Runs a change by the user, and makes it an undo step among those of the canvas. `run` has to change what the page
 * shows before it returns. With `said`, a notice offers to undo the change. Answers whether anything has changed.
 */
export function byHand(run: () => void, said?: TextKey): boolean {
	const shown = parts.map((part) => part.shown())
	run()
	const changes = parts.flatMap((part, index) => differences(part, shown[index]!))
	if (changes.length === 0) return false
	const field = !said && isInField() ? document.activeElement : null
	if (field && typed?.field === field && sideChanges().last === typed.step) {
		addTo(typed.changes, changes)
		// The user has deleted the typed text again, so there is nothing to undo.
		if (typed.changes.every(({ before, after }) => isAlike(before, after))) {
			dropSideChanges(typed.step)
			typed = undefined
		}
		return true
	}
	let withdraw = () => {}
	const step: SideChange = {
		undo() {
			withdraw()
			putBack(changes, 'after', 'before')
		},
		redo: () => putBack(changes, 'before', 'after'),
		held: () => changes.map(({ before, after }) => [before, after]),
	}
	pushSideChange(step)
	typed = field ? { field, changes, step } : undefined
	field?.addEventListener('blur', () => (typed = undefined), { once: true })
	if (said) withdraw = offerUndo(said, () => takeBack(step))
	return true
}

/** Undoes a step from its notice. Steps that have followed it stay. */
function takeBack(step: SideChange): void {
	if (sideChanges().last === step) return void stepBack()
	step.undo()
	dropSideChanges(step)
}

function differences(part: Part, before: Records): Change[] {
	const after = part.shown()
	if (after === before) return []
	return Object.keys({ ...before, ...after }).flatMap((key) =>
		before[key] === after[key] || isAlike(before[key], after[key])
			? []
			: { part, key, before: before[key], after: after[key] },
	)
}

function addTo(changes: Change[], more: Change[]): void {
	for (const change of more) {
		const same = changes.find(({ part, key }) => part === change.part && key === change.key)
		if (same) same.after = change.after
		else changes.push(change)
	}
}

function putBack(changes: readonly Change[], from: 'before' | 'after', to: 'before' | 'after'): void {
	for (const part of parts) {
		const shown = part.shown()
		const records = changes.flatMap((change) => {
			if (change.part !== part) return []
			const { key, [from]: left, [to]: wanted } = change
			const value = withoutChange(shown[key], left, wanted)
			return value === shown[key] ? [] : [[key, value]]
		})
		if (records.length > 0) part.putBack(Object.fromEntries(records))
	}
}
