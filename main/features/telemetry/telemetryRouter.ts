/*
 * Lets pages read and set the consent and report their own errors, which follow the same consent
 * check as those of the main process.
 */
import * as z from 'zod'
import { validatedProcedure } from '../../ipc/procedures'
import { reportDesktopError } from './errorReport'
import { readTelemetryState, setTelemetryConsent } from './store'

const PageError = z.object({
	kind: z.string().min(1).max(64),
	message: z.string().min(1).max(4096),
	stack: z.string().max(16384).optional(),
	tags: z.record(z.string(), z.string().max(256)).optional(),
})

/**
 * In `reportError`, `app` comes after the page's tags, so a page cannot pass itself off as another
 * source.
 */
export const telemetryRouter = {
	getConsent: validatedProcedure(z.object({}), async () => (await readTelemetryState()).consented),
	setConsent: validatedProcedure(z.object({ consented: z.boolean() }), ({ consented }) =>
		setTelemetryConsent(consented),
	),
	reportError: validatedProcedure(PageError, (error) =>
		reportDesktopError({ ...error, tags: { ...error.tags, app: 'desktop-renderer' } }),
	),
}
