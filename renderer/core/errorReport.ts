import { scrubErrorText } from '#shared'
import { ipcClient } from './ipcClient'

/** Reports a page error to the main process, unless the message holds something like a key. Never throws or retries. */
export function reportRendererError(kind: string, message: string, stack?: string): void {
	const scrubbed = scrubErrorText(message)
	if (scrubbed === null) return
	try {
		ipcClient.telemetry.reportError.invoke({ kind, message: scrubbed, ...(stack && { stack }) }).catch(() => {})
	} catch {
		// A page outside the app has no main process to tell.
	}
}

export function reportUncaughtErrors(): void {
	addEventListener('error', ({ message, error }) => {
		reportRendererError(
			'window.onerror',
			message || 'unknown script error',
			error instanceof Error ? error.stack : undefined,
		)
	})
	addEventListener('unhandledrejection', ({ reason }) => {
		if (reason instanceof Error) reportRendererError('unhandledrejection', reason.message, reason.stack)
		else reportRendererError('unhandledrejection', String(reason))
	})
}
