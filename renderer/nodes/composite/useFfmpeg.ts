import { useEffect } from 'react'
import { create } from 'zustand'
import { ipcClient } from '../../core/ipcClient'

type Availability = Awaited<ReturnType<typeof ipcClient.merge.available.invoke>>

/** Nothing until the answer is there: looking for the program may take seconds. */
const useAvailability = create<{ ffmpeg?: Availability }>()(() => ({}))

const UNKNOWN: Availability = { available: false, reason: '', installHint: '' }
let answer: Promise<Availability> | undefined

/** Once for all that ask at the same time. */
async function ask(): Promise<void> {
	answer ??= ipcClient.merge.available.invoke().catch(() => UNKNOWN)
	useAvailability.setState({ ffmpeg: await answer })
	answer = undefined
}

/** Whether films can be put together here. People who install the program come back to this window. */
export function useFfmpeg(): Availability | undefined {
	useEffect(() => {
		void ask()
		window.addEventListener('focus', ask)
		return () => window.removeEventListener('focus', ask)
	}, [])
	return useAvailability((known) => known.ffmpeg)
}
