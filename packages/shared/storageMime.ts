/*
 * Finds the MIME type of a file and sorts types into four groups. In `resolveMime` a declared type
 * wins; if it says nothing, the extension of the name is looked up in `EXT_TO_MIME`.
 * `mimeCategory` goes by the type alone and knows nothing of the name.
 */
import { fileExt } from './storageKeys'

export type MimeCategory = 'image' | 'video' | 'audio' | 'doc'

const UNKNOWN_TYPE = 'application/octet-stream'
const OPEN_XML = 'application/vnd.openxmlformats-officedocument'

/**
 * Keys must be in lower case and without a dot, because `fileExt` gives extensions in that form.
 */
export const EXT_TO_MIME: Readonly<Record<string, string>> = {
	jpg: 'image/jpeg',
	jpeg: 'image/jpeg',
	png: 'image/png',
	webp: 'image/webp',
	gif: 'image/gif',
	avif: 'image/avif',
	bmp: 'image/bmp',
	tif: 'image/tiff',
	tiff: 'image/tiff',
	heic: 'image/heic',
	svg: 'image/svg+xml',

	mp4: 'video/mp4',
	m4v: 'video/mp4',
	mov: 'video/quicktime',
	webm: 'video/webm',
	mkv: 'video/x-matroska',
	avi: 'video/x-msvideo',

	mp3: 'audio/mpeg',
	wav: 'audio/wav',
	ogg: 'audio/ogg',
	aac: 'audio/aac',
	m4a: 'audio/mp4',
	flac: 'audio/flac',

	pdf: 'application/pdf',
	txt: 'text/plain',
	text: 'text/plain',
	md: 'text/markdown',
	markdown: 'text/markdown',
	csv: 'text/csv',
	json: 'application/json',
	rtf: 'application/rtf',
	html: 'text/html',
	htm: 'text/html',
	odt: 'application/vnd.oasis.opendocument.text',
	doc: 'application/msword',
	docx: `${OPEN_XML}.wordprocessingml.document`,
	xls: 'application/vnd.ms-excel',
	xlsx: `${OPEN_XML}.spreadsheetml.sheet`,
	ppt: 'application/vnd.ms-powerpoint',
	pptx: `${OPEN_XML}.presentationml.presentation`,
	epub: 'application/epub+zip',

	zip: 'application/zip',
	tar: 'application/x-tar',
	gz: 'application/gzip',

	fdx: 'application/xml',
	fountain: 'text/plain',
}

/**
 * `doc` takes whatever isn't a picture, film or sound, so ZIP files and unknown types land there
 * too.
 */
export function mimeCategory(mimeType: string): MimeCategory {
	const family = mimeType.split('/')[0]
	return family === 'image' || family === 'video' || family === 'audio' ? family : 'doc'
}

export function mimeForName(name: string): string {
	const ext = fileExt(name)
	// `hasOwn` keeps inherited members out: for "x.constructor" a plain lookup would return a
	// function. A name without an extension isn't in the table either and gets the unknown type.
	return (Object.hasOwn(EXT_TO_MIME, ext) && EXT_TO_MIME[ext]) || UNKNOWN_TYPE
}

/** The declared MIME type. If that is missing or unknown, the type that fits the file's name. */
export const resolveMime = (name: string, declaredType?: string): string =>
	declaredType && declaredType !== UNKNOWN_TYPE ? declaredType : mimeForName(name)
