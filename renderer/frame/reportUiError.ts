import { errorText, scrubStack } from '#shared'
import { reportRendererError } from '../core/errorReport'
import { toast } from '../ui'

const MAX_KIND_LENGTH = 64

export interface UiErrorOptions {
	/** What failed, such as `canvas.load`. */
	context: string
	/** Shown to the user; a newer message of the same context takes its place. */
	userMessage?: string
}

/** Logs an error that doesn't break the page, shows `userMessage` if there is one, and tells the main process. */
export function reportUiError(error: unknown, { context, userMessage }: UiErrorOptions): void {
	console.error(`[${context}]`, error)
	if (userMessage) toast(userMessage, 'error', { id: context })
	const message = errorText(error)
	const stack = error instanceof Error && error.stack ? scrubStack(error.stack) : null
	reportRendererError(context.slice(0, MAX_KIND_LENGTH), message, stack ?? undefined)
}
