import { useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'

/** Is a model server running on this computer? False until it has answered. */
export function useHasLocalModel(): boolean {
	const [isPresent, setPresent] = useState(false)
	useEffect(() => {
		let isMounted = true
		ipcClient.onboarding.probeOllama.invoke().then(
			(found) => isMounted && setPresent(found.present),
			() => {},
		)
		return () => {
			isMounted = false
		}
	}, [])
	return isPresent
}
