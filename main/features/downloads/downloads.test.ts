/*
 * Checks which paths `saveDownload` chooses and what it leaves in the folder, and how
 * `downloadFolderIn` reads the folder from a settings text.
 */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { userDataDir } from '../../core/paths'
import { downloadFolderIn } from '../../shell/downloadFolder'
import { saveDownload } from './saveDownload'

const bytes = (text: string) => new TextEncoder().encode(text)

test('files of one name stand beside each other, whole, and no name leads out of the folder', async () => {
	const folder = join(mkdtempSync(join(userDataDir, 'downloads-')), 'new')
	// Both ask for the same name at once. Either may get it, so the paths are sorted before they
	// are compared.
	const saved = await Promise.all(['a', 'b'].map((text) => saveDownload(folder, 'my.board.json', bytes(text))))
	expect(saved.toSorted()).toEqual(['my.board (1).json', 'my.board.json'].map((name) => join(folder, name)))
	expect(saved.map((path) => readFileSync(path, 'utf8'))).toEqual(['a', 'b'])

	await saveDownload(folder, '../a/b:c?.json', bytes('c'))
	await saveDownload(folder, `${'长'.repeat(300)}.json`, bytes('d'))
	// The full listing also proves that no `.part` file is left.
	expect(readdirSync(folder).toSorted()).toEqual([
		'.._a_b_c_.json',
		'my.board (1).json',
		'my.board.json',
		`${'长'.repeat(50)}.json`,
	])
})

// `$HOME` is replaced, escaped quotes are restored and a closing slash is dropped. The home folder
// itself counts as no answer.
test.each([
	['XDG_DESKTOP_DIR="$HOME/桌面"\nXDG_DOWNLOAD_DIR="$HOME/下载"\n', join(homedir(), '下载')],
	['XDG_DOWNLOAD_DIR="/data/my \\"new\\" files/"', '/data/my "new" files'],
	['XDG_DOWNLOAD_DIR="$HOME/"', undefined],
	['# nothing', undefined],
])('the download folder in %j', (file, folder) => expect(downloadFolderIn(file)).toBe(folder))
