import { reason } from '#shared'
import { translateReason } from '../../core/locale'
import { toast } from '../../ui'

/** What this window hasn't loaded yet is gone once people have installed a newer package. */
export function tellOfUpdate(): () => void {
	const tell = ({ payload }: VitePreloadErrorEvent) => {
		// It may be all that the window still shows.
		payload.message = translateReason(reason('updatedMeanwhile'))
		toast(payload.message, 'error', { id: 'updated', shownMs: 15_000 })
	}
	window.addEventListener('vite:preloadError', tell)
	return () => window.removeEventListener('vite:preloadError', tell)
}
