import { scrubErrorEvent } from '#shared'
import { appVersion } from '../../core/appVersion'
import { currentChannel } from '../../core/updateSettings'
import { sendSentryEvent } from './sentryClient'
import { hasTelemetryConsent } from './store'

export interface ReportInput {
	kind: string
	message: string
	stack?: string
	tags?: Record<string, string>
}

export interface OutgoingReport {
	kind: string
	message: string
	stack: string | null
	tags: Record<string, string>
	release: string
}

export type ReportResult = 'sent' | 'dropped'
type Capture = (report: OutgoingReport) => void

const KIND_LIMIT = 64

export const desktopRelease = (version: string, channel: string): string => `vellora-desktop@${version}+${channel}`

/**
 * The reporter only sends a report if there is an address for it, the user has agreed, and the message contains nothing
 * that looks like a key.
 */
export function createDesktopReporter(dsn: string | undefined, release: string, capture: Capture) {
	return {
		async report({ kind, message, stack, tags }: ReportInput): Promise<ReportResult> {
			if (!dsn || !(await hasTelemetryConsent().catch(() => false))) return 'dropped'
			const scrubbed = scrubErrorEvent({ message, stack, tags: { kind, ...tags } })
			if (scrubbed.message === null) return 'dropped'
			capture({ ...scrubbed, kind, message: scrubbed.message, release })
			return 'sent'
		},
	}
}

export function captureToSentry({ kind, message, tags, release }: OutgoingReport): void {
	const event = {
		level: 'error',
		message: `${kind}: ${message || 'unknown'}`,
		release: `vellora-desktop@${appVersion}`,
		environment: 'production',
		tags: { ...tags, release },
	}
	sendSentryEvent(process.env.SENTRY_DSN ?? '', event).catch(() => {})
}

export async function reportDesktopError(input: ReportInput): Promise<ReportResult> {
	const dsn = process.env.SENTRY_DSN
	if (!dsn) return 'dropped'
	try {
		const channel = await currentChannel().catch(() => 'stable')
		return await createDesktopReporter(dsn, desktopRelease(appVersion, channel), captureToSentry).report(input)
	} catch {
		return 'dropped'
	}
}

/** Logs an error of the main process that no page can show, and reports it if the user has agreed. Never throws. */
export function reportMainError(error: unknown, kind: string): void {
	console.error(`[${kind}]`, error)
	sendMainError(error, kind).catch((failure) => console.error('[telemetry.reportMainError] failed', failure))
}

/** Reports an error of the main process if the user has agreed. */
export async function sendMainError(error: unknown, kind: string): Promise<void> {
	const { message, stack } = error instanceof Error ? error : { message: String(error), stack: undefined }
	await reportDesktopError({ kind: kind.slice(0, KIND_LIMIT), message, stack, tags: { app: 'desktop-main' } })
}
