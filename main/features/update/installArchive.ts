import { execFile } from 'node:child_process'
import { mkdir, open, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { errorText, Failure, reason } from '#shared'
import { isDeepLink } from '../../core/isDeepLink'
import { startAgainAtEnd } from '../../core/launch'
import { writeWhole } from '../../core/writeWhole'
import { assertIntact } from './archive'
import type { Release } from './release'
import { folderOf } from './versions'

/** Unpacks the new version in the user's data folder. When this process ends, the newest version is started. */
export async function installArchive(release: Release, archive: string): Promise<void> {
	// Checked again, because the file may have changed since the download.
	await assertIntact(release, archive)
	const folder = folderOf(release.version)
	await rm(folder, { recursive: true, force: true })
	await writeWhole(folder, async (unfinished) => {
		await unpack(archive, unfinished)
		await flush(unfinished)
	})
	// A link that started the app isn't passed on, because it was followed already.
	startAgainAtEnd(process.argv.slice(2).filter((argument) => !isDeepLink(argument)))
}

/**
 * The `tar` of Windows is named by its path, because another one may come first in `PATH`. That of Git would take `C:`
 * for the name of a computer.
 */
const TAR = process.platform === 'win32' ? join(process.env.SystemRoot!, 'System32/tar.exe') : 'tar'

async function unpack(archive: string, dir: string): Promise<void> {
	await mkdir(dir, { recursive: true })
	try {
		// The error messages are read below, so they must be in English.
		const env = { ...process.env, LANGUAGE: 'en' }
		await promisify(execFile)(TAR, ['-xzf', archive, '-C', dir], { env, windowsHide: true })
	} catch (error) {
		const said = ((error as { stderr?: string }).stderr || errorText(error)).trim()
		// If only the beginning of a file fits, `tar` reports how much it wrote.
		const isFull = /no space left|wrote only/i.test(said)
		const why = isFull ? reason('updateHasNoRoom') : reason('updateNotUnpacked', { cause: said.split('\n')[0]! })
		throw new Failure(why, { cause: error })
	}
}

const AT_ONCE = 16

/** Waits until all files are really on the disk, because a power cut before that could leave them empty. */
async function flush(dir: string): Promise<void> {
	const entries = await readdir(dir, { recursive: true, withFileTypes: true })
	// Folders are left out on Windows, which can't open them.
	const left = entries.filter((entry) => process.platform !== 'win32' || entry.isFile())
	const flushNext = async () => {
		for (let entry = left.pop(); entry; entry = left.pop()) {
			const file = await open(join(entry.parentPath, entry.name), entry.isFile() ? 'r+' : 'r')
			await file.sync().finally(() => file.close())
		}
	}
	await Promise.all(Array.from({ length: AT_ONCE }, flushNext))
}
