import { useState } from 'react'
import { errorText } from '#shared'

/** An action behind a button: whether it runs, and the message of its last failure. */
export function useAction<Args extends unknown[]>(action: (...args: Args) => Promise<void>) {
	const [isRunning, setRunning] = useState(false)
	const [error, setError] = useState('')
	const run = async (...args: Args) => {
		setRunning(true)
		setError('')
		try {
			await action(...args)
		} catch (failure) {
			setError(errorText(failure))
		} finally {
			setRunning(false)
		}
	}
	return { run: (...args: Args) => void run(...args), isRunning, error }
}
