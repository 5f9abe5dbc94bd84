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
	/** Of the file to be. */
	name: z.string().optional(),
	/** Of the dialog, in the language of the page. */
	title: z.string().default('Save to'),
})
export type AssetSaveRequest = z.output<typeof AssetSaveRequest>

/** Copies an asset to where the user wants it. */
export async function saveAssetAs(request: AssetSaveRequest): Promise<{ saved: boolean; path?: string }> {
	const { assetUrl, title } = request
	const name = safeAssetFileName(withoutExtension(request.name ?? '') || nameIn(assetUrl))
	if (/^https?:/i.test(assetUrl)) {
		// A film takes its time to come, so people are asked first.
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

/** Many nodes are called as the file that they were made of, or as a copy of such a one; "Scene 1.5" isn't. */
const withoutExtension = (name: string): string =>
	name.replace(/\.(\w+)(?=(?: ?[(（].*)?$)/, (dotted, extension) =>
		FILE_EXTENSIONS.includes(extension.toLowerCase()) ? '' : dotted,
	)

export const safeAssetFileName = (name: string): string =>
	[...name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')].slice(0, 80).join('') || 'asset'

/** What the file holds decides; its own name helps where that can't be told: some songs look like films. */
async function extensionOf(path: string): Promise<string> {
	const own = extname(path).slice(1)
	const extension = assetExtOf(await sniffFile(path))
	return extension === 'bin' || own === 'm4a' ? own || extension : extension
}
