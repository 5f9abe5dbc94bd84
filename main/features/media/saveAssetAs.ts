import { copyFile } from 'node:fs/promises'
import { extname } from 'node:path'
import * as z from 'zod'
import { EXT_TO_MIME, isAssetUrl } from '#shared'
import { dialogs } from '../../core/desktop'
import { withTempDir } from '../../core/withTempDir'
import { writeWhole } from '../../core/writeWhole'
import { resolveAssetFile, sniffFile } from '../assets/assetBytes'
import { ASSET_EXT_BY_MIME, assetExtOf } from '../assets/assetTypes'
import { saveFromWeb } from '../storage/bucketDialogs'
import { findBucketObject } from '../storage/findBucketObject'

export const AssetSaveRequest = z.object({
	assetUrl: z.string().min(1),
	/** The name that the dialog suggests for the file. */
	name: z.string().optional(),
	/** The title of the dialog, in the language of the page. */
	title: z.string().default('Save to'),
})
export type AssetSaveRequest = z.output<typeof AssetSaveRequest>

/** Copies an asset to where the user wants it. */
export async function saveAssetAs(request: AssetSaveRequest): Promise<{ saved: boolean; path?: string }> {
	const { assetUrl, title } = request
	const name = safeAssetFileName(withoutExtension(request.name ?? '') || nameIn(assetUrl))
	if (/^https?:/i.test(assetUrl)) {
		// The dialog opens before the download, because a film may take long to download.
		return await saveFromWeb({ name: name + extname(new URL(assetUrl).pathname), title }, async () => {
			const object = await findBucketObject(assetUrl)
			return object ? await object.adapter.signGetUrl(object.key, { bypassCdn: true }) : assetUrl
		})
	}
	return await withTempDir('vellora-save-', async (folder) => {
		const file = await resolveAssetFile(assetUrl, folder)
		const path = await dialogs().save({ title, defaultPath: `${name}.${await extensionOf(file)}` })
		if (!path) return { saved: false }
		await writeWhole(path, (unfinished) => copyFile(file, unfinished))
		return { saved: true, path }
	})
}

const nameIn = (assetUrl: string): string =>
	isAssetUrl(assetUrl) ? (assetUrl.split(/[?#]/)[0]?.split('/').at(-1) ?? '').replace(/\.[^.]*$/, '') : ''

const FILE_EXTENSIONS = [...Object.keys(EXT_TO_MIME), ...Object.values(ASSET_EXT_BY_MIME)]

/**
 * Removes the extension from names such as "cat.png" and "cat.png (2)", because many nodes are named after a file.
 * "Scene 1.5" stays, because "5" is no known extension.
 */
const withoutExtension = (name: string): string =>
	name.replace(/\.(\w+)(?=(?: ?[(（].*)?$)/, (dotted, extension) =>
		FILE_EXTENSIONS.includes(extension.toLowerCase()) ? '' : dotted,
	)

export const safeAssetFileName = (name: string): string =>
	[...name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')].slice(0, 80).join('') || 'asset'

/**
 * The extension that fits the file's content. The file's own one is kept if the content isn't recognised. `m4a` is
 * always kept, because the content of some songs looks like a film.
 */
async function extensionOf(path: string): Promise<string> {
	const own = extname(path).slice(1)
	const extension = assetExtOf(await sniffFile(path))
	return extension === 'bin' || own === 'm4a' ? own || extension : extension
}
