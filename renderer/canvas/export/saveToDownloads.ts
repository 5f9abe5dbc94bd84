import { ipcClient } from '../../core/ipcClient'

/** Puts a file into the user's download folder and answers its path. */
export async function saveToDownloads(name: string, content: Blob): Promise<string> {
	const bytes = new Uint8Array(await content.arrayBuffer())
	const { path } = await ipcClient.downloads.save.invoke({ name, content: bytes })
	return path
}
