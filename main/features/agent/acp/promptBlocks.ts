import type { PromptAttachment } from '#shared'

/** Agents end at messages of 32 MB, and base64 takes a third more than the file. */
const MAX_ATTACHED_BYTES = 20 << 20

export interface PromptCapabilities {
	image?: boolean
	embeddedContext?: boolean
}

/** The text, and of the files those that the agent can take; it knows of the others by their names in the text. */
export function buildPromptBlocks(text: string, attachments: PromptAttachment[], takes: PromptCapabilities): object[] {
	const blocks: object[] = text ? [{ type: 'text', text }] : []
	let bytes = 0
	for (const attachment of attachments) {
		const isImage = attachment.mimeType.startsWith('image/')
		const size = (attachment.data.length * 3) / 4
		if (!(isImage ? takes.image : takes.embeddedContext) || bytes + size > MAX_ATTACHED_BYTES) continue
		bytes += size
		blocks.push(isImage ? imageBlock(attachment) : resourceBlock(attachment))
	}
	return blocks
}

const imageBlock = ({ mimeType, data }: PromptAttachment) => ({ type: 'image', mimeType, data })

function resourceBlock({ name, mimeType, data }: PromptAttachment) {
	const uri = `file:///${name.replace(/^\/+/, '')}`
	const text = isText(mimeType) ? readText(data) : undefined
	// Agents read texts as such, and many nothing else.
	return { type: 'resource', resource: { uri, mimeType, ...(text === undefined ? { blob: data } : { text }) } }
}

const isText = (mimeType: string): boolean => /^text\/|[/+](json|xml|yaml|javascript|typescript)$/.test(mimeType)

function readText(data: string): string | undefined {
	try {
		return new TextDecoder('utf-8', { fatal: true }).decode(Buffer.from(data, 'base64'))
	} catch {
		return undefined
	}
}
