import { newUuid, scrubSentryEvent } from '#shared'

const SEND_TIMEOUT_MS = 5000

/** Reads the address and the key for events from a DSN such as https://key@host/path/42. */
function parseDsn(dsn: string): { endpoint: string; publicKey: string } {
	const { protocol, username, host, pathname } = new URL(dsn)
	const folder = pathname.slice(0, pathname.lastIndexOf('/') + 1)
	const project = pathname.slice(folder.length)
	if (!username || !project) throw new Error('The address for error reports lacks its key or its project')
	return { endpoint: `${protocol}//${host}${folder}api/${project}/envelope/`, publicKey: username }
}

/**
 * Sends one event. The service's own client isn't used, because by default it also sends uncaught errors of users who
 * haven't agreed.
 */
export async function sendSentryEvent(dsn: string, event: Record<string, unknown>): Promise<void> {
	const { endpoint, publicKey } = parseDsn(dsn)
	const scrubbed = scrubSentryEvent(event)
	if (!scrubbed) return
	const eventId = newUuid().replaceAll('-', '')
	const sentAt = new Date()
	const lines = [
		{ event_id: eventId, sent_at: sentAt.toISOString() },
		{ type: 'event' },
		{ ...scrubbed, event_id: eventId, timestamp: sentAt.getTime() / 1000, platform: 'node' },
	]
	const response = await fetch(endpoint, {
		method: 'POST',
		headers: {
			'content-type': 'application/x-sentry-envelope',
			'x-sentry-auth': `Sentry sentry_version=7, sentry_client=vellora/1, sentry_key=${publicKey}`,
		},
		body: lines.map((line) => JSON.stringify(line)).join('\n'),
		signal: AbortSignal.timeout(SEND_TIMEOUT_MS),
	})
	await response.body?.cancel()
}
