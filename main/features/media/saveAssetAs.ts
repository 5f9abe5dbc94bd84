import { copyFile } from 'node:fs/promises'
import { extname } from 'node:path'
import * as z from 'zod'
import { isAssetUrl } from '#shared'
import { dialogs } from '../../core/desktop'
import { withTempDir } from '../../core/withTempDir'
import { writeWhole } from '../../core/writeWhole'
import { resolveAssetFile, sniffFile } from '../assets/assetBytes'
import { assetExtOf } from '../assets/assetTypes'
import { saveFromWeb } from '../storage/bucketDialogs'
import { findBucketObject } from '../storage/findBucketObject'

export const AssetSaveRequest = z.object({
	assetUrl: z.string().min(1),
	/** Of the file to be, without its extension. */
	name: z.string().optional(),
	/** Of the dialog, in the language of the page. */
	title: z.string().default('Save to'),
})
export type AssetSaveRequest = z.output<typeof AssetSaveRequest>

/** Copies an asset to where the user wants it. */
export async function saveAssetAs(request: AssetSaveRequest): Promise<{ saved: boolean; path?: string }> {
	const { assetUrl, title } = request
	const name = safeAssetFileName(request.name || nameIn(assetUrl))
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

export const safeAssetFileName = (name: string): string =>
	[...name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')].slice(0, 80).join('') || 'asset'

/** What the file holds decides; its own name helps where that can't be told. */
async function extensionOf(path: string): Promise<string> {
	const extension = assetExtOf(await sniffFile(path))
	return extension === 'bin' ? extname(path).slice(1) || extension : extension
}
