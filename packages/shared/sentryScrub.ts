/*
 * Takes private data out of an error report and decides whether it may be sent at all.
 * `scrubSentryEvent` hands the parts of the report to helpers, which pass texts to
 * `scrubErrorText` or `scrubStack`; a `null` from these stands for a text that can't be kept. How
 * far it reaches depends on the place: in the message or an exception value it stops the whole
 * report, elsewhere it costs only the entry, breadcrumb, path or URL concerned. The helpers work
 * on copies, so the report passed in stays as it was.
 */
import { scrubErrorText, scrubStack } from './errorScrub'

type Fields = Record<string, unknown>

const URL_FIELDS = new Set(['url', 'href', 'to', 'from'])

const isFields = (value: unknown): value is Fields =>
	typeof value === 'object' && value !== null && !Array.isArray(value)
/**
 * Needs a URL that holds a "?". Without one, `indexOf` gives -1 and the slice would cut off the
 * last character, so callers check first.
 */
const withoutQuery = (url: string): string => url.slice(0, url.indexOf('?'))

/** Removes private data from an error report before it is sent. `null` means that the report must not be sent. */
export function scrubSentryEvent(event: Fields): Fields | null {
	const exceptions = isFields(event.exception) ? event.exception.values : undefined
	const message = scrubErrorText(leadText(event.message, exceptions))
	if (message === null) return null
	const { user: _user, ...copy } = event
	copy.message = message
	if (Array.isArray(exceptions)) {
		const values = exceptions.map(scrubException)
		// One exception with a secret is enough to stop the report. An entry that was `null` from
		// the start has the same effect, since `scrubException` returns it as it is.
		if (values.includes(null)) return null
		copy.exception = { ...(event.exception as Fields), values }
	}
	if (isFields(event.request)) copy.request = scrubRequest(event.request)
	if (isFields(event.contexts)) copy.contexts = scrubEntries(event.contexts)
	if (isFields(event.extra)) copy.extra = scrubEntries(event.extra)
	if (Array.isArray(event.breadcrumbs)) copy.breadcrumbs = event.breadcrumbs.flatMap(scrubBreadcrumb)
	return copy
}

/**
 * Falls back to the first exception value that is a text, so that a report without a message gets
 * one. If there is none, the result is empty.
 */
function leadText(message: unknown, exceptions: unknown): string {
	if (typeof message === 'string') return message
	const values = Array.isArray(exceptions) ? exceptions.map((entry) => (isFields(entry) ? entry.value : undefined)) : []
	return values.find((value) => typeof value === 'string') ?? ''
}

function scrubException(entry: unknown): unknown {
	if (!isFields(entry)) return entry
	const value = scrubErrorText(entry.value ?? '')
	if (value === null) return null
	if (!isFields(entry.stacktrace)) return { ...entry, value }
	const { frames } = entry.stacktrace
	const stacktrace = Array.isArray(frames)
		? { ...entry.stacktrace, frames: frames.map(scrubFrame) }
		: { ...entry.stacktrace }
	return { ...entry, value, stacktrace }
}

function scrubFrame(frame: unknown): unknown {
	if (!isFields(frame)) return frame
	const copy = { ...frame }
	for (const name of ['filename', 'abs_path', 'module']) {
		// A path that can't be kept is only masked, so the frame stays and the report can still go
		// out.
		if (typeof copy[name] === 'string') copy[name] = scrubStack(copy[name]) ?? '[redacted]'
	}
	return copy
}

function scrubRequest({ cookies: _c, headers: _h, query_string: _q, data: _d, ...request }: Fields): Fields {
	if (typeof request.url !== 'string') return request
	const url = request.url.includes('?') ? withoutQuery(request.url) : (scrubErrorText(request.url) ?? '[redacted]')
	return { ...request, url }
}

function scrubEntries(entries: Fields): Fields {
	const kept: Fields = {}
	for (const [name, value] of Object.entries(entries)) {
		const scrubbed = isFields(value) ? scrubFields(value) : typeof value === 'string' ? scrubErrorText(value) : value
		// null stands for a secret here, but a stored null is harmless and stays
		if (scrubbed !== null || value === null) kept[name] = scrubbed
	}
	return kept
}

function scrubBreadcrumb(crumb: unknown): Fields[] {
	if (!isFields(crumb)) return []
	const data = isFields(crumb.data) ? scrubFields(crumb.data) : crumb.data
	// `scrubFields` gives `null` for a secret, which removes the breadcrumb. Data that was `null`
	// already isn't a secret, so that breadcrumb stays.
	if (data === null && crumb.data !== null) return []
	const scrubbed = scrubFields('data' in crumb ? { ...crumb, data } : crumb)
	return scrubbed ? [scrubbed] : []
}

/** A copy with its own texts scrubbed, one level deep; null when one of them holds a secret. */
function scrubFields(fields: Fields): Fields | null {
	const copy = { ...fields }
	for (const [name, value] of Object.entries(copy)) {
		if (typeof value !== 'string') continue
		const text = URL_FIELDS.has(name) && value.includes('?') ? withoutQuery(value) : scrubErrorText(value)
		if (text === null) return null
		copy[name] = text
	}
	return copy
}
