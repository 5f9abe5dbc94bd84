import { type FocusEvent, useEffect, useRef, useState } from 'react'

/** What is pressed stays in its place for so long. */
export const CLICK_MS = 300

const textOf = (value: unknown): string => JSON.stringify(value) ?? ''

/**
 * A value while somebody works at it. Every change is saved at once, without what is still empty, so that nothing is lost
 * however the field disappears; what is shown is tidied when the field is left.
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
		// The caret goes to another field of the same value, or stays while another window is in front.
		if (currentTarget.contains(relatedTarget) || document.activeElement === target) return
		// What disappears must not move the button that is being pressed.
		setTimeout(() => currentTarget.contains(document.activeElement) || setDraft(tidy), CLICK_MS)
	}
	return { draft, change, onBlur }
}
