import { type CanvasNode, decodeText } from '#shared'
import { setSelectedNodeIds } from '../../canvas/store'
import { translateStored } from '../../core/locale'
import { fillNode } from '../assets/nodeUploads'
import { pickFile } from '../assets/pickFile'
import { uploadFileAsAsset } from '../assets/uploadFileAsAsset'
import { withData } from '../nodeFields'
import { DOCUMENT_HEIGHT, withText } from './nodeText'

const PLAIN_TEXT_EXTENSIONS = ['txt', 'text', 'md', 'markdown']
const DOCUMENT_MIME_TYPES: Record<string, string> = {
	pdf: 'application/pdf',
	epub: 'application/epub+zip',
	doc: 'application/msword',
	docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
	odt: 'application/vnd.oasis.opendocument.text',
	rtf: 'application/rtf',
	html: 'text/html',
	htm: 'text/html',
	fdx: 'text/plain',
	fountain: 'text/plain',
}
export const DOCUMENT_ACCEPT = [...PLAIN_TEXT_EXTENSIONS, ...Object.keys(DOCUMENT_MIME_TYPES)]
	.map((ext) => `.${ext}`)
	.join()

const extensionOf = (name: string): string =>
	name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : ''

/** The size of the largest file whose text is put into the node for editing. Larger files are kept as documents. */
const MAX_TYPED_BYTES = 1_000_000
const LOADED_TEXT_HEIGHT = 220

/** Puts a chosen file into a text node, as a text that can be edited there or as a document. */
export async function pickTextNodeFile(nodeId: string): Promise<void> {
	setSelectedNodeIds([nodeId])
	const file = await pickFile(DOCUMENT_ACCEPT)
	if (file) await fillNode(nodeId, () => loadIntoText(file, 'input'))
}

/**
 * Reads a file for a text node. The returned function puts it into the node, which shows a plain text in the given
 * mode.
 */
export async function loadIntoText(
	file: File,
	mode: 'input' | 'display',
): Promise<(node: CanvasNode) => Partial<CanvasNode>> {
	const { name, size } = file
	const ext = extensionOf(name)
	const isPlain = PLAIN_TEXT_EXTENSIONS.includes(ext)
	if (isPlain && size <= MAX_TYPED_BYTES) {
		const text = decodeText(new Uint8Array(await file.arrayBuffer())).replaceAll('\r\n', '\n')
		return (node) => ({ height: Math.max(node.height, LOADED_TEXT_HEIGHT), ...withText(node, text, { mode }) })
	}

	const mimeType = isPlain ? 'text/plain' : DOCUMENT_MIME_TYPES[ext]
	if (!mimeType) throw new Error(translateStored('textBody.upload.unsupported', { name }))
	const { assetUrl, fileId } = await uploadFileAsAsset(file, mimeType)
	const document = { assetUrl, fileId, fileName: name, fileSize: formatFileSize(size), fileType: ext.toUpperCase() }
	const uploadedAt = new Date().toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit' })
	return (node) => ({
		label: name,
		height: DOCUMENT_HEIGHT,
		...withData(node, { ...document, uploadedAt, mode: 'file' }),
	})
}

function formatFileSize(bytes: number): string {
	if (bytes < 1024) return `${bytes} B`
	const kilobytes = bytes / 1024
	return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}
