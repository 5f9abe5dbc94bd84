import { useEffect, useRef } from 'react'

/**
 * For a field that saves what was typed only when the user leaves it. It also saves when it disappears without a `blur`
 * event, such as by a click that deselects its node.
 */
export function useTypedText(stored: string, onSave: (text: string) => void) {
	const unsaved = useRef<string>(undefined)
	const save = () => {
		const text = unsaved.current
		unsaved.current = undefined
		if (text !== undefined && text !== stored) onSave(text)
	}
	const latestSave = useRef(save)
	latestSave.current = save
	useEffect(() => () => latestSave.current(), [])
	return {
		save,
		/** Notes what the field holds now. `undefined` drops what was typed. */
		note: (text: string | undefined) => {
			unsaved.current = text
		},
	}
}
