import { useEffect, useState } from 'react'

interface StoredSwitch {
	/** Define this function outside the component. Otherwise the state is read anew each time the component is drawn. */
	read(): Promise<boolean>
	write(isOn: boolean): Promise<unknown>
	/** What is shown when it cannot be read. */
	fallback: boolean
}

/** A switch whose state the main process stores. A change is shown at once, and taken back if it can't be stored. */
export function useStoredSwitch({ read, write, fallback }: StoredSwitch) {
	const [isOn, setOn] = useState<boolean>()
	useEffect(() => {
		read().then(setOn, () => setOn(fallback))
	}, [read, fallback])

	const change = (next: boolean) => {
		setOn(next)
		write(next).catch(() => setOn(!next))
	}
	/** `isOn` is `undefined` until it has been read. */
	return [isOn, change] as const
}
