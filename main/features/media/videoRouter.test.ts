/*
 * Calls the video router's handlers as a page would, with the outside world replaced: a fake
 * vendor adapter answers for the model, and a shell script stands in for the system's save dialog.
 * Assets are really stored and copied, so the tests can compare bytes and file names. Changes to
 * the environment are undone after each test.
 */
import { chmodSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { registerVendorAdapters, type TextRequest, unregisterVendorAdapters } from '#ai'
import { userDataDir } from '../../core/paths'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { setRoute } from '../providers/routes'
import { upsertProvider } from '../providers/store'
import { videoRouter } from './videoRouter'

const context = { senderId: 1 }

afterEach(() => void vi.unstubAllEnvs())

test('a model that can see tells about a video, unless that is too large to send', async () => {
	// The spaces around the answer, and around the question below, have to be gone in the result
	// and in the prompt.
	const look = vi.fn(async (_request: TextRequest) => ({ text: ' 雨夜的街道 ' }))
	const vendor = { gemini: { text: () => ({ generate: look }) } }
	registerVendorAdapters(vendor)
	await upsertProvider({ id: 'g', type: 'gemini', name: 'G', apiKey: 'k' })
	await upsertProvider({ id: 'o', type: 'openai', name: 'O', apiKey: 'k' })
	await setRoute({ task: 'text', providerId: 'g', modelId: 'seer' })
	// These few bytes are only the start of an MP4 file. That is enough here, because the fake
	// model never decodes the video.
	const { assetUrl, path } = await storeGeneratedAsset(Buffer.from('\0\0\0\x20ftypisom'), 'video/mp4')

	expect(await videoRouter.analyze.handle([{ assetUrl, question: ' Where? ' }], context)).toEqual({
		text: '雨夜的街道',
		model: 'seer',
	})
	const media = [{ bytes: readFileSync(path), mimeType: 'video/mp4' }]
	expect(look.mock.calls[0]![0]).toMatchObject({ prompt: 'Where?', media })

	// Extends the file with zeros to 20 * 1,048,576 bytes. It has to be refused before the model
	// is asked, which is why `look` still counts one call.
	truncateSync(path, 20 << 20)
	await expect(videoRouter.analyze.handle([{ assetUrl }], context)).rejects.toThrow('Video too large (20.0 MB)')
	expect(look).toHaveBeenCalledOnce()

	vi.stubEnv('SHELL', '')
	// A function, because the answer has to be fetched again after each change of the route.
	const tools = () => videoRouter.available.handle([], context)
	expect(await tools()).toMatchObject({
		trim: { available: true },
		analyze: { available: true },
		upscale: { available: false },
	})
	// The second vendor comes from a plugin.
	for (const [providerId, type] of [
		['o', 'openai'],
		['planner', 'planner'],
	] as const) {
		await setRoute({ task: 'text', providerId, modelId: 'writer' })
		// The same reason has to show up twice: in the list of available tools, and as the error
		// of a call that is made regardless.
		const why = `"${type}", which cannot read video`
		expect((await tools()).analyze).toMatchObject({ reason: expect.stringContaining(why) })
		await expect(videoRouter.analyze.handle([{ assetUrl }], context)).rejects.toThrow(why)
	}
	// Takes the fake vendor away again, so that it doesn't answer in later tests.
	unregisterVendorAdapters(vendor)
})

// The columns are the case, the MIME type, the first bytes, the name that the page asks for and
// the name that the dialog should suggest. `*` stands for the id of the stored file, which is used
// if no name is given. "IMG_0001.JPG" loses its extension and gets the one of its content, ".jpg",
// while the "5" of "Logo 1.5" is no known extension and stays.
test.each([
	['a film', 'video/mp4', '\0\0\0\x20ftypisom', 'a:b', 'a_b.mp4'],
	['a song that begins with its title', 'audio/mpeg', 'ID3\x04', undefined, '*.mp3'],
	['a 3-D model', 'model/gltf-binary', 'glTF\x02', undefined, '*.glb'],
	['a song in the wrapping of films', 'audio/mp4', '\0\0\0\x20ftypisom', undefined, '*.m4a'],
	['a photo that is called as its file', 'image/jpeg', '\xff\xd8\xff', 'IMG_0001.JPG', 'IMG_0001.jpg'],
	['a copy of such a one', 'image/jpeg', '\xff\xd8\xff', 'IMG_0001.JPG（副本）', 'IMG_0001（副本）.jpg'],
	['a toy', 'model/obj', 'v 0 0 0', 'Robot 1.5.obj', 'Robot 1.5.obj'],
	['a picture of a version', 'image/png', '\x89PNG\r\n\x1a\n', 'Logo 1.5', 'Logo 1.5.png'],
	['a document', 'application/pdf', '%PDF-1.7', 'Plan', 'Plan.pdf'],
])('%s is saved where the user wants it, under a fitting name', async (_name, mimeType, bytes, name, proposed) => {
	const target = join(userDataDir, 'saved')
	const dialog = join(userDataDir, 'zenity')
	// This dialog writes its arguments to a file, one per line, and answers with the target path
	// as if the user had chosen it.
	writeFileSync(dialog, `#!/bin/sh\nprintf '%s\\n' "$@" > "${dialog}.args"\necho "${target}"\n`)
	chmodSync(dialog, 0o755)
	// The folder goes to the front of the path, so that the script is found before a real
	// `zenity`.
	vi.stubEnv('PATH', `${userDataDir}:${process.env.PATH}`)
	// In `latin1` each character becomes one byte. UTF-8 would turn `\xff` into two, and the
	// content would no longer be recognised.
	const { assetUrl, fileId } = await storeGeneratedAsset(Buffer.from(bytes, 'latin1'), mimeType)
	expect(await videoRouter.save.handle([{ assetUrl, name }], context)).toEqual({ saved: true, path: target })
	expect(readFileSync(target, 'latin1')).toBe(bytes)
	const args = readFileSync(`${dialog}.args`, 'utf8')
	// The line break at the end makes sure that nothing follows the extension.
	expect(args).toMatch(new RegExp(`--filename=.*/${proposed.replace('*', fileId)}\n`))

	// A dialog that fails without naming a path counts as cancelled. The script stays executable,
	// because writing to an existing file keeps its mode.
	writeFileSync(dialog, '#!/bin/sh\nexit 1\n')
	expect(await videoRouter.save.handle([{ assetUrl }], context)).toEqual({ saved: false })
})
