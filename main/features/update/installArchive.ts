import { execFile, spawn } from 'node:child_process'
import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { promisify } from 'node:util'
import { errorText, Failure, reason } from '#shared'
import { isDeepLink } from '../../core/isDeepLink'
import { assertIntact } from './archive'
import type { Release } from './release'
import swapScript from './swapRelease.cjs?raw'

export interface Installation {
	release: Release
	archive: string
	appDir: string
	/** The process that has to end before the app can be replaced. */
	pid?: number
	/** Starts the app again. */
	restart?: string[]
}

/** Unpacks the new version beside the app and leaves a helper behind that swaps the two once the app has ended. */
export async function installArchive({
	release,
	archive,
	appDir,
	pid = process.pid,
	// A link that has started the app was followed then.
	restart = [process.execPath, ...process.execArgv, ...process.argv.slice(1).filter((arg) => !isDeepLink(arg))],
}: Installation): Promise<void> {
	const nextDir = `${appDir.replace(/[/\\]+$/, '')}.next`
	const remove = () => rm(nextDir, { recursive: true, force: true })
	await remove()
	try {
		// The file has been lying around since the download.
		await assertIntact(release, archive)
		await unpack(archive, nextDir)
		const task = { pid, appDir: nextDir.slice(0, -'.next'.length), nextDir, restart }
		const helper = spawn(process.execPath, ['-e', swapScript, JSON.stringify(task)], {
			cwd: dirname(nextDir),
			detached: true,
			stdio: 'ignore',
		})
		await new Promise<void>((started, failed) => helper.once('spawn', started).once('error', failed))
		helper.unref()
	} catch (error) {
		await remove().catch(() => {})
		throw error
	}
}

async function unpack(archive: string, dir: string): Promise<void> {
	await mkdir(dir)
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
