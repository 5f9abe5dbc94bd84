import { existsSync } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { dialogs } from '../../core/desktop'
import { withTempDir } from '../../core/withTempDir'
import { writeWhole } from '../../core/writeWhole'
import { resolveAssetFile } from '../assets/assetBytes'
import { extensionOf, type SavedAsset, safeAssetFileName } from './saveAssetAs'

export const AssetFolderRequest = z.object({
	/** Each with the name of its file to be, without the extension. */
	files: z.array(z.object({ assetUrl: z.string().min(1), name: z.string().min(1) })).min(1),
	/** Of the folder to be. */
	name: z.string(),
	/** Of the dialog, in the language of the page. */
	title: z.string(),
})
export type AssetFolderRequest = z.output<typeof AssetFolderRequest>

/** Copies assets into a new folder where the user wants it: all of them, or none. */
export async function saveAssetFolder({ files, name, title }: AssetFolderRequest): Promise<SavedAsset> {
	const [parent] = await dialogs().open({ title, folder: true })
	if (!parent) return { saved: false }
	const path = freePath(parent, safeAssetFileName(name))
	await withTempDir('vellora-save-', (loaded) =>
		writeWhole(path, async (folder) => {
			await mkdir(folder)
			for (const { assetUrl, name } of files) {
				const file = await resolveAssetFile(assetUrl, loaded)
				await copyFile(file, join(folder, `${safeAssetFileName(name)}.${await extensionOf(file)}`))
			}
		}),
	)
	return { saved: true, path }
}

function freePath(parent: string, name: string): string {
	for (let number = 1; ; number++) {
		const path = join(parent, number > 1 ? `${name} (${number})` : name)
		if (!existsSync(path)) return path
	}
}
