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

/** Unpacks the new version among the person's data, and has the newest one start as the last act of this one. */
export async function installArchive(release: Release, archive: string): Promise<void> {
	// The file has been lying around since the download.
	await assertIntact(release, archive)
	const folder = folderOf(release.version)
	await rm(folder, { recursive: true, force: true })
	await writeWhole(folder, async (unfinished) => {
		await unpack(archive, unfinished)
		await flush(unfinished)
	})
	// A link that has started the app was followed then.
	startAgainAtEnd(process.argv.slice(2).filter((argument) => !isDeepLink(argument)))
}

async function unpack(archive: string, dir: string): Promise<void> {
	await mkdir(dir, { recursive: true })
	try {
		// What it complains of is read below.
		const env = { ...process.env, LANGUAGE: 'en' }
		await promisify(execFile)('tar', ['-xzf', archive, '-C', dir], { env })
	} catch (error) {
		const said = ((error as { stderr?: string }).stderr || errorText(error)).trim()
		// A file that only begins to fit is told by its length.
		const isFull = /no space left|wrote only/i.test(said)
		const why = isFull ? reason('updateHasNoRoom') : reason('updateNotUnpacked', { cause: said.split('\n')[0]! })
		throw new Failure(why, { cause: error })
	}
}

const AT_ONCE = 16

/** Until the disk has them, a power cut leaves files empty. */
async function flush(dir: string): Promise<void> {
	const entries = await readdir(dir, { recursive: true, withFileTypes: true })
	// Windows opens no folders.
	const left = entries.filter((entry) => process.platform !== 'win32' || entry.isFile())
	const flushNext = async () => {
		for (let entry = left.pop(); entry; entry = left.pop()) {
			const file = await open(join(entry.parentPath, entry.name), entry.isFile() ? 'r+' : 'r')
			await file.sync().finally(() => file.close())
		}
	}
	await Promise.all(Array.from({ length: AT_ONCE }, flushNext))
}
