/** A page that has run for so long counts as sound, even if a plugin blocks it later. */
const SOUND_AFTER_MS = 60_000

const role = new URLSearchParams(location.search).get('window') ?? 'main'
/** Each kind of window has its own count. `sessionStorage` can't hold it, because it is lost if the user kills the app. */
const KEY = `vellora:blocked-starts:${role}`

/** Counts how many times in a row this window has started and then stopped responding within a minute. */
export const blockedStarts = {
	/**
	 * Returns the count, and adds this start to it until the page has proved sound. The page also proves that by a
	 * `pagehide`, which it doesn't get while a plugin blocks it.
	 */
	begin(): number {
		const count = Number(localStorage.getItem(KEY))
		localStorage.setItem(KEY, String(count + 1))
		addEventListener('pagehide', blockedStarts.forget)
		setTimeout(blockedStarts.forget, SOUND_AFTER_MS)
		return count
	},
	forget: (): void => localStorage.removeItem(KEY),
}
