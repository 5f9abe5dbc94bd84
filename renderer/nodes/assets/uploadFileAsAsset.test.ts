/*
 * Checks which call a file leads to on its way into storage, and with which type. A stub stands in
 * for the page bridge and records the storing calls, so the tests can compare them with the file's
 * path, bytes and name. Files that are refused must leave that record empty.
 */
import { expect, test, vi } from 'vitest'
import { uploadFileAsAsset } from './uploadFileAsAsset'

/** Replaces the main process, and returns the calls that it gets. */
function answerPages(filePath: string) {
	const asked: unknown[] = []
	const invoke = async (_channel: string, { args: [path, [input]] }: { args: [string[], object[]] }) => {
		// Answered without being recorded, so `asked` holds only calls that store something.
		if (path[1] === 'acceptedMimeTypes') return ['image/jpeg', 'video/mp4', 'model/obj']
		asked.push([path[1], input])
	}
	vi.stubGlobal('pageBridge', { channels: { invoke }, fileUtils: { getPathForFile: async () => filePath } })
	return asked
}

test('files go by their path; pasted ones, which have none, by their bytes', async () => {
	// The file has no type of its own, so the extension decides, in lower case: "MP4" gives
	// `video/mp4`.
	const picked = answerPages('/films/clip.MP4')
	await uploadFileAsAsset(new File(['film'], 'clip.MP4'))
	expect(picked).toEqual([['ingestPath', { filePath: '/films/clip.MP4', mimeType: 'video/mp4', name: 'clip.MP4' }]])

	// `video/quicktime` isn't among the accepted types, so the extension "mov" decides and gives
	// `video/mp4`.
	const filmed = answerPages('/films/IMG_0001.MOV')
	await uploadFileAsAsset(new File(['film'], 'IMG_0001.MOV', { type: 'video/quicktime' }))
	expect(filmed).toMatchObject([['ingestPath', { mimeType: 'video/mp4' }]])

	const pasted = answerPages('')
	// Some systems give files an unusual type.
	await uploadFileAsAsset(new File(['v 0 0 0'], 'cube.obj', { type: 'application/x-tgif' }))
	const bytes = new TextEncoder().encode('v 0 0 0')
	expect(pasted).toEqual([['upload', { bytes, mimeType: 'model/obj', name: 'cube.obj' }]])
})

// The GIF fails because neither its type nor its extension leads to an accepted type. The photo
// has an accepted type, but its bytes 4 to 11 read "ftypheic".
test.each([
	['a.gif', 'image/gif', 'GIF89a'],
	// A HEIC photo that was renamed.
	['IMG_0001.jpg', 'image/jpeg', '\0\0\0\x24ftypheic\0\0\0\0mif1'],
])('%s, which nobody could use, is refused by name and not stored', async (name, type, content) => {
	const asked = answerPages(`/${name}`)
	await expect(uploadFileAsAsset(new File([content], name, { type }))).rejects.toThrow(name)
	expect(asked).toEqual([])
})
