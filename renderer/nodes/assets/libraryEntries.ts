import { type CanvasNode, errorText, type LibraryEntry, lendsOf, libraryEntries, mimeCategory } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { fillNode } from './nodeUploads'
import { pickFiles } from './pickFile'
import { uploadFileAsAsset } from './uploadFileAsAsset'

/** Adds the files that the user chooses, in their order. Files that can't be used are skipped. */
export async function addToLibrary(nodeId: string): Promise<void> {
	const files = await pickFiles('image/*,video/*,audio/*')
	if (files.length === 0) return
	const added: LibraryEntry[] = []
	const problems: string[] = []
	await fillNode(nodeId, async () => {
		for (const file of files) {
			try {
				const { assetUrl, mimeType } = await uploadFileAsAsset(file)
				added.push({ url: assetUrl, kind: mimeCategory(mimeType) })
			} catch (error) {
				problems.push(errorText(error))
			}
		}
		if (added.length === 0) throw new Error(problems[0])
		return (node) => withEntries(node, added)
	})
	if (added.length > 0 && problems[0]) showToast(problems[0], 'error')
}

/** Adds the files to the node. If the node lends no file yet, its first one becomes the file that it lends. */
function withEntries({ type, data = {} }: CanvasNode, added: readonly LibraryEntry[]): Partial<CanvasNode> {
	const entries = [...libraryEntries(data), ...added]
	const [first] = entries
	const lendsAlready = lendsOf(type).some(([key]) => data[key])
	return {
		data: {
			...data,
			fileIds: entries.map(({ url }) => url),
			kinds: entries.map(({ kind }) => kind),
			...(first && !lendsAlready && { [`${first.kind}Url`]: first.url }),
		},
	}
}
