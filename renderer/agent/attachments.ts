import type { DragEvent } from 'react'
import type { PromptAttachment } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { translateStored } from '../core/locale'
import { useDraft } from './prompts'

const MAX_ATTACHMENTS = 20
/** The main process refuses a message with a larger file. */
const MAX_FILE_BYTES = 15_000_000

/** Adds files to the draft. A file is left out if the draft has one with the same name and type. */
export async function attachFiles(files: readonly File[]): Promise<void> {
	const held = useDraft.getState().attachments
	const read: PromptAttachment[] = []
	for (const file of files) {
		if (held.length + read.length >= MAX_ATTACHMENTS) {
			showToast(translateStored('agent.attach.tooMany', { limit: MAX_ATTACHMENTS }), 'error')
			break
		}
		if (file.size > MAX_FILE_BYTES) showToast(translateStored('agent.attach.tooLarge', { name: file.name }), 'error')
		else {
			const attachment = await readFile(file)
			if (attachment) read.push(attachment)
			else showToast(translateStored('agent.attach.unreadable', { name: file.name }), 'error')
		}
	}
	const isSame = (a: PromptAttachment, b: PromptAttachment) => a.name === b.name && a.mimeType === b.mimeType
	useDraft.setState(({ attachments }) => {
		const added = read.filter((file) => !attachments.some((other) => isSame(file, other)))
		return { attachments: [...attachments, ...added].slice(0, MAX_ATTACHMENTS) }
	})
}

export const removeAttachment = (index: number): void =>
	useDraft.setState(({ attachments }) => ({ attachments: attachments.toSpliced(index, 1) }))

/** `undefined` if the file is empty or can't be read, such as a folder. */
function readFile(file: File): Promise<PromptAttachment | undefined> {
	const reader = new FileReader()
	return new Promise((resolve) => {
		reader.addEventListener('load', () => {
			const [, data] = String(reader.result).split(',', 2)
			resolve(data ? { name: file.name, mimeType: file.type || 'application/octet-stream', data } : undefined)
		})
		reader.addEventListener('error', () => resolve(undefined))
		reader.readAsDataURL(file)
	})
}

const hasFiles = ({ dataTransfer }: DragEvent): boolean => dataTransfer.types.includes('Files')

/** The `onDragOver` of an element that files can be dropped on. */
export function allowFiles(event: DragEvent): void {
	if (!hasFiles(event)) return
	event.preventDefault()
	event.dataTransfer.dropEffect = 'copy'
}

export function takeFiles(event: DragEvent): void {
	if (!hasFiles(event)) return
	event.preventDefault()
	void attachFiles([...event.dataTransfer.files])
}
