import { reason } from '#shared'
import { translateReason } from '../../core/locale'
import { toast } from '../../ui'

/** Asks for a restart if a part of this page can't be loaded, because a newer version was installed meanwhile. */
export function tellOfUpdate(): () => void {
	const tell = ({ payload }: VitePreloadErrorEvent) => {
		// The error gets this text too, because an error page may be all that the window still shows.
		payload.message = translateReason(reason('updatedMeanwhile'))
		toast(payload.message, 'error', { id: 'updated', shownMs: 15_000 })
	}
	window.addEventListener('vite:preloadError', tell)
	return () => window.removeEventListener('vite:preloadError', tell)
}
