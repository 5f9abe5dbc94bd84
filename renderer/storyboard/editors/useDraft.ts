import { type FocusEvent, useEffect, useRef, useState } from 'react'

/** How long fields wait after they have lost the focus, so that a button that is being pressed doesn't move away. */
export const CLICK_MS = 300

const textOf = (value: unknown): string => JSON.stringify(value) ?? ''

/**
 * The value of a field while the user edits it. Every change is saved at once as `tidy` returns it, so nothing is lost
 * if the field disappears. The field itself shows the tidied value only after the user has left it.
 */
export function useDraft<Value>(stored: Value, tidy: (draft: Value) => Value, save: (value: Value) => void) {
	const [draft, setDraft] = useState(stored)
	const known = useRef(textOf(stored))
	const storedText = textOf(stored)
	// biome-ignore lint/correctness/useExhaustiveDependencies: only a change from elsewhere replaces the draft
	useEffect(() => {
		if (storedText === known.current) return
		known.current = storedText
		setDraft(stored)
	}, [storedText])

	const change = (next: Value) => {
		setDraft(next)
		const value = tidy(next)
		if (textOf(value) === known.current) return
		known.current = textOf(value)
		save(value)
	}
	const onBlur = ({ currentTarget, relatedTarget, target }: FocusEvent) => {
		// Nothing to do if the focus moves within the same value, or if only another window has come to the front.
		if (currentTarget.contains(relatedTarget) || document.activeElement === target) return
		// Tidying can remove rows. The delay keeps a button that is being pressed in its place.
		setTimeout(() => currentTarget.contains(document.activeElement) || setDraft(tidy), CLICK_MS)
	}
	return { draft, change, onBlur }
}
