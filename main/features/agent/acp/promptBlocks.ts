import type { PromptAttachment } from '#shared'

/** Some agents exit on messages of 32 MB, and base64 makes a file larger by a third. */
const MAX_ATTACHED_BYTES = 20 << 20

export interface PromptCapabilities {
	image?: boolean
	embeddedContext?: boolean
}

/** The prompt's text, and those files that the agent can read and that fit in. The text also names the others. */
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
	// Text files are sent as text instead of base64, because many agents can't read anything else.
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
