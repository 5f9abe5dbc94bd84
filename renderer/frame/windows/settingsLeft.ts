import { onPush } from '../../core/pageBridge'
import { writeStored } from '../../core/pageStorage'

const CLOSED_KEY = 'vellora:settings-closed'

/** Tells the other windows when the settings close. */
export function announceSettingsEnd(): () => void {
	const announce = () => writeStored(CLOSED_KEY, String(Date.now()))
	window.addEventListener('pagehide', announce)
	return () => window.removeEventListener('pagehide', announce)
}

/** Hears of that in another window until the returned function is called. */
export function onSettingsEnd(listener: () => void): () => void {
	const onStorage = ({ key }: StorageEvent) => {
		if (key === CLOSED_KEY) listener()
	}
	window.addEventListener('storage', onStorage)
	return () => window.removeEventListener('storage', onStorage)
}

/**
 * Calls back once what had sent people to the settings is found, and where `canBeOpen` isn't set, only when these have
 * closed. The returned function ends that.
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
	// The last field may still be on its way.
	const stopPush = onPush('providers:changed', look)
	return () => {
		isDue = false
		stopHearing()
		stopPush()
	}
}
