import { onPush } from '../../core/pageBridge'
import { writeStored } from '../../core/pageStorage'

const CLOSED_KEY = 'vellora:settings-closed'

/** Tells the other windows when the settings close. */
export function announceSettingsEnd(): () => void {
	const announce = () => writeStored(CLOSED_KEY, String(Date.now()))
	window.addEventListener('pagehide', announce)
	return () => window.removeEventListener('pagehide', announce)
}

/** Calls `listener` when the settings window closes, until the returned function is called. */
export function onSettingsEnd(listener: () => void): () => void {
	const onStorage = ({ key }: StorageEvent) => {
		if (key === CLOSED_KEY) listener()
	}
	window.addEventListener('storage', onStorage)
	return () => window.removeEventListener('storage', onStorage)
}

/**
 * Calls `onMended` when the user has solved a problem in the settings. `isMended` throws as long as the problem exists.
 * Without `canBeOpen`, the first check comes after the settings window has closed. The returned function stops this.
 */
export function onMendedInSettings(
	isMended: () => Promise<unknown>,
	onMended: () => void,
	{ canBeOpen = false } = {},
): () => void {
	let isDue = canBeOpen
	const look = () => {
		if (isDue)
			isMended().then(
				() => isDue && onMended(),
				() => {},
			)
	}
	const stopHearing = onSettingsEnd(() => {
		isDue = true
		look()
	})
	// Looks again after each change, because the last one may not be stored yet when the settings window closes.
	const stopPush = onPush('providers:changed', look)
	return () => {
		isDue = false
		stopHearing()
		stopPush()
	}
}
