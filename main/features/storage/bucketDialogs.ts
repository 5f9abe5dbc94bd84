/*
 * Shows the file dialogs for uploads and downloads. Picking files only returns their paths, while
 * a bucket download goes through `saveFromWeb`, which gets its address from a callback. That
 * callback runs only after the user has chosen a place.
 */
import { basename } from 'node:path'
import { confineToRoot } from '#shared'
import { dialogs } from '../../core/desktop'
import { loadToFile } from './loadToFile'
import { openStorage } from './store'

const MEDIA = 'png jpg jpeg webp gif avif svg mp4 mov webm mkv mp3 wav aac flac m4a'.split(' ')

/** The texts of the dialog, in the language of the page. */
export interface PickTexts {
	title?: string
	media?: string
	allFiles?: string
}

export async function pickUploadFiles({
	title = 'Select files to upload',
	media = 'Media',
	allFiles = 'All files',
}: PickTexts = {}): Promise<{ paths: string[] }> {
	const filters = [
		{ name: media, extensions: MEDIA },
		{ name: allFiles, extensions: [] },
	]
	return { paths: await dialogs().open({ title, multiple: true, filters }) }
}

interface DownloadRequest {
	configId?: string
	key: string
	name?: string
	title?: string
}

export async function downloadBucketObject({ configId, key, name, title = 'Save to' }: DownloadRequest) {
	const { adapter, ctx } = await openStorage(configId)
	const wholeKey = confineToRoot(ctx.rootPrefix, key)
	// An empty `name` falls back to the key, and folders are cut off: `a/b/cat.png` is offered as
	// `cat.png`.
	return await saveFromWeb({ name: basename(name || key), title }, (attachmentName) =>
		adapter.signGetUrl(wholeKey, { attachmentName, bypassCdn: true }),
	)
}

/** Asks the user where to save the file, and downloads it to that place. */
export async function saveFromWeb(
	{ name, title }: { name: string; title: string },
	addressFor: (fileName: string) => string | Promise<string>,
) {
	// Replaces characters that Windows forbids in file names, so `a:b?.png` becomes `a_b_.png`. An
	// empty name becomes `download`.
	const fileName = name.replace(/[\\:*?"<>|]/g, '_') || 'download'
	const path = await dialogs().save({ title, defaultPath: fileName })
	if (!path) return { saved: false as const }
	// Requested this late, a signed address doesn't lose lifetime while the dialog is open.
	await loadToFile(await addressFor(fileName), path)
	return { saved: true as const, path }
}
