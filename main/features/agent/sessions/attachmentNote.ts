/*
 * Stores the files attached to a prompt as assets and builds the text that tells the agent where
 * they are. Each file gives one line with its asset URL, or with a mark if storing failed, and
 * fixed instructions for using the files follow.
 */
import { errorText, type PromptAttachment } from '#shared'
import { storeUploadedAsset } from '../../assets/storeAsset'

/** Stores the files as assets, so that they can be placed on the canvas, and lists their URLs for the agent. */
export async function buildAttachmentNote(attachments: PromptAttachment[]): Promise<string> {
	// The files are stored side by side, but the lines keep the order of the attachments.
	const files = await Promise.all(
		attachments.map(async ({ name, mimeType, data }) => {
			const assetUrl = await keep(name, mimeType, data)
			return `- ${name} (${mimeType}) -> ${assetUrl ?? '[upload failed]'}`
		}),
	)
	return [
		'<vellora:file-attachments>',
		`The user attached ${attachments.length} file(s), each already persisted as a durable canvas asset:`,
		...files,
		'To place a file on the canvas, propose `add_node` through `vellora:propose_canvas_ops` with type image, video or audio, a label (the file name will do), the asset URL in `data.imageUrl`, `data.videoUrl` or `data.audioUrl`, and no `data.prompt`: a node that already carries its own media is placed as it is and never generates.',
		'To use a file as a generation reference, add an `add_edge` from that static node to a new image or video node that has `data.prompt`. The edge resolves the asset (image to video gives the first frame, image to image or several edges give references): do not copy the URL into the generating node by hand.',
		'</vellora:file-attachments>',
	].join('\n')
}

/**
 * Turns a failure into `undefined`, because one rejection would make `Promise.all` reject, and the
 * turn would end before the agent got the prompt.
 */
async function keep(name: string, mimeType: string, data: string): Promise<string | undefined> {
	try {
		return (await storeUploadedAsset({ bytes: Buffer.from(data, 'base64'), mimeType, name })).assetUrl
	} catch (error) {
		console.error(`[agent] failed to upload attachment ${name}:`, errorText(error))
		return undefined
	}
}
