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

/** Calls back once the settings have closed and what had sent people there is found. The returned function ends that. */
export function onMendedInSettings(isMended: () => Promise<unknown>, onMended: () => void): () => void {
	let haveClosed = false
	const look = () => {
		if (haveClosed)
			isMended().then(
				() => haveClosed && onMended(),
				() => {},
			)
	}
	const stopHearing = onSettingsEnd(() => {
		haveClosed = true
		look()
	})
	// The last field may still be on its way.
	const stopPush = onPush('providers:changed', look)
	return () => {
		haveClosed = false
		stopHearing()
		stopPush()
	}
}
