import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { errorText } from '#shared'
import type { ControlSpec } from '../registries/nodeUiContributions'

interface Options {
	control: ControlSpec
	/** As it is kept now. */
	kept: unknown
	/** `isLeft`: while it was checked, people have gone on from the control. */
	keep(value: unknown, isLeft: boolean): unknown
	/** Also says what is wrong with the value that is there when the control appears. */
	checksAtOnce?: boolean
}

const complaintAbout = async ({ validate }: ControlSpec, value: unknown): Promise<string> => {
	const complaint = await validate?.(value)
	return typeof complaint === 'string' ? complaint : ''
}

/** What people enter is shown at once, and kept when the control's own check has nothing against it. */
export function useControlValue({ control, kept, keep, checksAtOnce = false }: Options) {
	const shown = kept ?? control.defaultValue
	const [value, setValue] = useState(shown)
	const [error, setError] = useState('')
	const place = useRef<HTMLDivElement>(null)
	const known = useRef(shown)
	const isWriting = useRef(false)
	/** Checks may take their time: only the newest entry counts. */
	const entries = useRef(0)

	/** A field that is being written in keeps what is in it, whatever was changed elsewhere. */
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
			// Once it was left, it may have taken over another one.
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
