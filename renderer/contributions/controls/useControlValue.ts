import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { errorText } from '#shared'
import type { ControlSpec } from '../registries/nodeUiContributions'

interface Options {
	control: ControlSpec
	/** The value that is stored now. */
	kept: unknown
	/** Stores a value. `isLeft` says that the user left the control while the value was being checked. */
	keep(value: unknown, isLeft: boolean): unknown
	/** Also checks the value with which the control appears. */
	checksAtOnce?: boolean
}

const complaintAbout = async ({ validate }: ControlSpec, value: unknown): Promise<string> => {
	const complaint = await validate?.(value)
	return typeof complaint === 'string' ? complaint : ''
}

/** Shows what the user enters at once, and stores it if the control's `validate` finds nothing wrong. */
export function useControlValue({ control, kept, keep, checksAtOnce = false }: Options) {
	const shown = kept ?? control.defaultValue
	const [value, setValue] = useState(shown)
	const [error, setError] = useState('')
	const place = useRef<HTMLDivElement>(null)
	const known = useRef(shown)
	const isWriting = useRef(false)
	/** How many values the user has entered. Checks may take long, and only the result for the last value counts. */
	const entries = useRef(0)

	/** Shows a value that was changed elsewhere, but not while the user is typing in the field. */
	const takeOver = () => {
		const isInUse = isWriting.current && place.current?.contains(document.activeElement)
		if (isInUse || Object.is(shown, known.current)) return
		known.current = shown
		setValue(shown)
	}
	useLayoutEffect(takeOver)
	// biome-ignore lint/correctness/useExhaustiveDependencies: of the value that it appears with
	useEffect(() => {
		if (checksAtOnce) void complaintAbout(control, shown).then(setError, () => {})
		return () => {
			isWriting.current = false
		}
	}, [])

	async function enter(entered: unknown): Promise<void> {
		const entry = ++entries.current
		isWriting.current = true
		setValue(entered)
		try {
			const complaint = await complaintAbout(control, entered)
			if (entry !== entries.current) return
			setError(complaint)
			if (complaint) return
			known.current = entered
			// If the user has left the field during the check, `takeOver` may have put another value there.
			setValue(entered)
			await keep(entered, !isWriting.current)
		} catch (failure) {
			setError(errorText(failure))
		}
	}
	const onBlur = () => {
		isWriting.current = false
		takeOver()
	}
	return { value, error, enter: (entered: unknown) => void enter(entered), field: { ref: place, onBlur } }
}
