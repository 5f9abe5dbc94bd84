import { onPush } from '../pageBridge'
import { writeStored } from '../pageStorage'

const CLOSED_KEY = 'vellora:settings-closed'

/** Tells the other windows when the settings close. */
export function announceSettingsEnd(): () => void {
	const announce = () => writeStored(CLOSED_KEY, String(Date.now()))
	window.addEventListener('pagehide', announce)
	return () => window.removeEventListener('pagehide', announce)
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
	const onStorage = ({ key }: StorageEvent) => {
		if (key !== CLOSED_KEY) return
		haveClosed = true
		look()
	}
	window.addEventListener('storage', onStorage)
	// The last field may still be on its way.
	const stopPush = onPush('providers:changed', look)
	return () => {
		haveClosed = false
		window.removeEventListener('storage', onStorage)
		stopPush()
	}
}
