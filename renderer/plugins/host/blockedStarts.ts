import { readStored, writeStored } from '../../core/pageStorage'

/** A page that has run for so long counts as sound, even if a plugin blocks it later. */
const SOUND_AFTER_MS = 60_000

const role = new URLSearchParams(location.search).get('window') ?? 'main'
/** Each kind of window has its own count. `sessionStorage` can't hold it, because it is lost if the user kills the app. */
const KEY = `vellora:blocked-starts:${role}`

/** Counts how many times in a row this window has stopped responding within a minute of its start. */
export const blockedStarts = {
	/**
	 * Returns the count, and adds this start to it until the page proves sound. A `pagehide` proves that too, because a page
	 * doesn't get it while a plugin blocks it.
	 */
	begin(): number {
		const count = Number(readStored(KEY))
		writeStored(KEY, String(count + 1))
		addEventListener('pagehide', blockedStarts.forget)
		setTimeout(blockedStarts.forget, SOUND_AFTER_MS)
		return count
	},
	forget: (): void => writeStored(KEY, undefined),
}
