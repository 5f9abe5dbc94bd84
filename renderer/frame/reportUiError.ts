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

/** For failures that a screen survives: logged, told to the user when there is something to say, and reported. */
export function reportUiError(error: unknown, { context, userMessage }: UiErrorOptions): void {
	console.error(`[${context}]`, error)
	if (userMessage) toast(userMessage, 'error', { id: context })
	const message = errorText(error)
	const stack = error instanceof Error && error.stack ? scrubStack(error.stack) : null
	reportRendererError(context.slice(0, MAX_KIND_LENGTH), message, stack ?? undefined)
}
