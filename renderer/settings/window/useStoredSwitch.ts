import { useEffect, useState } from 'react'

interface StoredSwitch {
	/** Keep it outside the component: it is read once. */
	read(): Promise<boolean>
	write(isOn: boolean): Promise<unknown>
	/** What is shown when it cannot be read. */
	fallback: boolean
}

/** A switch that the main process keeps: shown at once, back where it was when it could not be stored. */
export function useStoredSwitch({ read, write, fallback }: StoredSwitch) {
	const [isOn, setOn] = useState<boolean>()
	useEffect(() => {
		read().then(setOn, () => setOn(fallback))
	}, [read, fallback])

	const change = (next: boolean) => {
		setOn(next)
		write(next).catch(() => setOn(!next))
	}
	/** Undefined until it is known. */
	return [isOn, change] as const
}
