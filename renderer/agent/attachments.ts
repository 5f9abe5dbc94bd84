import type { PromptAttachment } from '#shared'
import { translateStored } from '../app/locale'
import { showToast } from '../canvas/workspace/feedback'
import { useDraft } from './prompts'

export const MAX_ATTACHMENTS = 20
/** Larger ones the main process refuses, and with them all that was written. */
const MAX_FILE_BYTES = 15_000_000

/** Adds files to what is being written, one after the other. One that is there already is left out. */
export async function attachFiles(files: readonly File[]): Promise<void> {
	const tooLarge = files.find(({ size }) => size > MAX_FILE_BYTES)
	if (tooLarge) showToast(translateStored('agent.attach.tooLarge', { name: tooLarge.name }), 'error')

	const held = useDraft.getState().attachments
	const read: PromptAttachment[] = []
	for (const file of files) {
		if (held.length + read.length >= MAX_ATTACHMENTS) break
		if (file.size <= MAX_FILE_BYTES) read.push(await readFile(file))
	}
	const isSame = (a: PromptAttachment, b: PromptAttachment) => a.name === b.name && a.mimeType === b.mimeType
	useDraft.setState(({ attachments }) => {
		const added = read.filter((file) => !attachments.some((other) => isSame(file, other)))
		return { attachments: [...attachments, ...added].slice(0, MAX_ATTACHMENTS) }
	})
}

export const removeAttachment = (index: number): void =>
	useDraft.setState(({ attachments }) => ({ attachments: attachments.toSpliced(index, 1) }))

function readFile(file: File): Promise<PromptAttachment> {
	const reader = new FileReader()
	return new Promise((resolve, reject) => {
		reader.addEventListener('load', () => {
			const [, data = ''] = String(reader.result).split(',', 2)
			resolve({ name: file.name, mimeType: file.type || 'application/octet-stream', data })
		})
		reader.addEventListener('error', () => reject(reader.error))
		reader.readAsDataURL(file)
	})
}
