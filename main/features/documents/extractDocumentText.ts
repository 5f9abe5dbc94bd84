/*
 * Turns typed text, an uploaded file or a web address into text and the name of its format. Plain
 * text is decoded here, while other formats go to `read`, which is a worker thread unless the
 * caller passes another function. Files are told apart by their extension and downloads by their
 * content type, and both check plain text for a Final Draft script. Known problems become a
 * `Failure` with a reason for the user.
 */
import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { decodeText, Failure, reason, type Why, withDetail } from '#shared'
import { assetPathOf } from '../../core/assetPath'
import { BodyTooLargeError } from '../../core/readBodyCapped'
import { DownloadError, type DownloadOptions, downloadPublic } from '../assets/downloadPublic'
import type { DocumentSource } from './documentSource'
import type { DocumentBytes } from './readDocument'
import { readInWorker } from './readInWorker'

export interface DocumentText {
	text: string
	/** "text" for a typed one, "url" for one from the web, else the type of the file, such as "pdf". */
	format: string
}

export interface ExtractOptions extends Partial<DownloadOptions> {
	/** Reads documents that aren't plain text. */
	read?: (document: DocumentBytes, signal?: AbortSignal) => Promise<string>
}

export async function extractDocumentText(
	{ rawText, assetUrl, url }: DocumentSource,
	options: ExtractOptions = {},
): Promise<DocumentText> {
	// An empty string counts as missing, as in `hasOneSource`. If a caller gives several sources,
	// the typed text wins, then the file.
	if (rawText) return { text: rawText, format: 'text' }
	if (!assetUrl) return await fetchUrlText(url ?? '', options)
	const path = assetPathOf(assetUrl)
	if (!path) throw new Failure(reason('invalidInput'))
	return await extractFileText(path, options)
}

const PLAIN_TEXT_EXTENSIONS = ['txt', 'text', 'md', 'markdown']
const FORMATS: Partial<Record<string, DocumentBytes['format']>> = {
	pdf: 'pdf',
	docx: 'docx',
	html: 'html',
	htm: 'html',
}

export async function extractFileText(
	path: string,
	{ read = readInWorker, signal }: ExtractOptions = {},
): Promise<DocumentText> {
	// `Script.PDF` gives `pdf`. A name without an extension gives an empty string, which is
	// refused below.
	const extension = extname(path).slice(1).toLowerCase()
	const format = FORMATS[extension]
	if (format) return { text: await read({ format, bytes: await readFile(path) }, signal), format }
	if (!PLAIN_TEXT_EXTENSIONS.includes(extension)) throw new Failure(reason('unknownDocument', { type: extension }))
	return { text: await readPlainText(await readFile(path), read, signal), format: extension }
}

/** Reads a text file, which may hold a screenplay of Final Draft. */
async function readPlainText(
	bytes: Uint8Array,
	read: NonNullable<ExtractOptions['read']>,
	signal?: AbortSignal,
): Promise<string> {
	const text = decodeText(bytes)
	// Only the beginning is searched, so a text that mentions the tag further down stays plain.
	return text.slice(0, 1000).includes('<FinalDraft') ? await read({ format: 'fdx', bytes }, signal) : text
}

/**
 * The minute covers the download only. Reading the page afterwards has the limit of
 * `readInWorker`.
 */
const PAGE_LIMITS = { maxBytes: 20 * 1024 * 1024, timeoutMs: 60_000 }
const SCRIPT_INGEST_USER_AGENT = 'Vellora/1.0 script-ingest'

async function fetchUrlText(url: string, { read = readInWorker, ...options }: ExtractOptions): Promise<DocumentText> {
	const headers = { 'user-agent': SCRIPT_INGEST_USER_AGENT }
	// Callers may replace the limits, but `headers` comes last, so the user agent stays. Errors
	// other than `DownloadError` pass through unchanged.
	const { bytes, contentType } = await downloadPublic(url, { ...PAGE_LIMITS, ...options, headers }).catch((error) => {
		throw error instanceof DownloadError ? new Failure(describeFailure(error), { cause: error }) : error
	})
	const [type = ''] = contentType.split(';')
	// Plain text isn't read as a web page, because it would lose its line breaks.
	if (type.trim() === 'text/plain') return { text: await readPlainText(bytes, read, options.signal), format: 'url' }
	// Whatever is neither plain text nor a PDF is read as a web page. The reader gets the full
	// content type, since its charset was cut off from `type`.
	const format = type.trim() === 'application/pdf' ? 'pdf' : 'html'
	return { text: await read({ format, bytes, contentType }, options.signal), format: 'url' }
}

function describeFailure({ problem, status, cause }: DownloadError): Why {
	if (problem === 'refused') return reason('pageRefused', { status })
	if (problem === 'private') return reason('pagePrivate')
	if (problem === 'timeout') return reason('noAnswerInTime')
	// The reason names the size in megabytes: 20 * 1024 * 1024 bytes give 20.
	if (cause instanceof BodyTooLargeError) return reason('pageTooLarge', { size: cause.maxBytes / 1024 / 1024 })
	return withDetail(reason('pageNotLoaded'), cause instanceof Error ? cause.message : undefined)
}
