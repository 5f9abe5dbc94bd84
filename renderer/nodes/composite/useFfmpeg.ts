import { useEffect } from 'react'
import { create } from 'zustand'
import { ipcClient } from '../../core/ipcClient'

type Availability = Awaited<ReturnType<typeof ipcClient.merge.available.invoke>>

/** `ffmpeg` is `undefined` until the first answer, because looking for the program may take seconds. */
const useAvailability = create<{ ffmpeg?: Availability }>()(() => ({}))

const UNKNOWN: Availability = { available: false, reason: '', installHint: '' }
let answer: Promise<Availability> | undefined

/** Components that ask at the same time share one request. */
async function ask(): Promise<void> {
	answer ??= ipcClient.merge.available.invoke().catch(() => UNKNOWN)
	useAvailability.setState({ ffmpeg: await answer })
	answer = undefined
}

/** Is ffmpeg installed? Asks again when the window gets the focus, because the user may have installed it meanwhile. */
export function useFfmpeg(): Availability | undefined {
	useEffect(() => {
		void ask()
		window.addEventListener('focus', ask)
		return () => window.removeEventListener('focus', ask)
	}, [])
	return useAvailability((known) => known.ffmpeg)
}
