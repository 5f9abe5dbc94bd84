import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { textOfElement } from './textOfElement'
import { unifyRadicals } from './unifyRadicals'
import { withoutPageNumbers } from './withoutPageNumbers'

/*
 * This file runs in a thread of its own, because a long document takes seconds and the libraries are large. So it
 * must not import code that needs the main process.
 */

export interface DocumentBytes {
	format: 'pdf' | 'docx' | 'html' | 'fdx'
	bytes: Uint8Array
	/** The content type from the web server. It may name the page's encoding. */
	contentType?: string
}

export const readDocument = ({ format, bytes, contentType }: DocumentBytes): Promise<string> =>
	READERS[format](bytes, contentType)

const READERS: Record<DocumentBytes['format'], (bytes: Uint8Array, contentType?: string) => Promise<string>> = {
	pdf: readPdf,
	docx: readDocx,
	html: readHtml,
	fdx: readFinalDraft,
}

async function readPdf(bytes: Uint8Array): Promise<string> {
	const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs')
	const folder = dirname(fileURLToPath(import.meta.resolve('pdfjs-dist/package.json')))
	const loading = getDocument({
		// Copied, because the library refuses a `Buffer` and keeps the array that it gets.
		data: Uint8Array.from(bytes),
		cMapUrl: `${join(folder, 'cmaps')}/`,
		standardFontDataUrl: `${join(folder, 'standard_fonts')}/`,
		verbosity: VerbosityLevel.ERRORS,
	})
	try {
		const { numPages, getPage } = await loading.promise.then((pdf) => ({
			numPages: pdf.numPages,
			getPage: (number: number) => pdf.getPage(number),
		}))
		const pages: string[] = []
		for (let number = 1; number <= numPages; number++) {
			const page = await getPage(number)
			const { items } = await page.getTextContent()
			pages.push(items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join(''))
			page.cleanup()
		}
		return unifyRadicals(withoutPageNumbers(pages).join('\n'))
	} finally {
		await loading.destroy()
	}
}

async function readDocx(bytes: Uint8Array): Promise<string> {
	const { default: mammoth } = await import('mammoth')
	const { JSDOM } = await import('jsdom')
	// Read as HTML, because the library's plain text lacks the breaks within paragraphs.
	const { value } = await mammoth.convertToHtml(
		{ buffer: Buffer.from(bytes) },
		{ convertImage: mammoth.images.imgElement(async () => ({ src: '' })) },
	)
	return textOfElement(new JSDOM(value).window.document.body)
}

async function readHtml(bytes: Uint8Array, contentType = 'text/html'): Promise<string> {
	const { JSDOM } = await import('jsdom')
	const { Readability } = await import('@mozilla/readability')
	const { document } = new JSDOM(Buffer.from(bytes), { contentType }).window
	const article = new Readability(document.cloneNode(true) as Document, { serializer: (node) => node }).parse()
	return (article?.content && textOfElement(article.content)) || textOfElement(document.body)
}

/** Types of paragraphs that have no empty line above them. */
const SPOKEN = ['Dialogue', 'Parenthetical']

async function readFinalDraft(bytes: Uint8Array): Promise<string> {
	const { JSDOM } = await import('jsdom')
	const { document } = new JSDOM(Buffer.from(bytes), { contentType: 'text/xml' }).window
	// The story consists of these paragraphs only. `DualDialogue` holds the lines of two characters who speak at the same
	// time. Summaries and notes have paragraphs too, which are left out.
	const paragraphs = document
		.querySelector('Content')
		?.querySelectorAll(':scope > Paragraph, :scope > Paragraph > DualDialogue > Paragraph')
	return [...(paragraphs ?? [])]
		.flatMap((paragraph) => {
			const texts = [...paragraph.children].filter(({ nodeName }) => nodeName === 'Text')
			const line = texts.map(({ textContent }) => textContent).join('')
			if (!line.trim()) return []
			return SPOKEN.includes(paragraph.getAttribute('Type') ?? '') ? line : ['', line]
		})
		.join('\n')
		.trim()
}
