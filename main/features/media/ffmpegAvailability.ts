/*
 * Looks for ffmpeg and ffprobe on the user's PATH and tells whether the app can use them. The
 * version comes from running ffmpeg itself. `findFfmpeg` throws if a program is missing, while
 * `probeFfmpeg` turns such errors into a reason with an install hint.
 */
import { delimiter } from 'node:path'
import { errorText, reason } from '#shared'
import { runProgram } from '../../core/programs'
import { findExecutable, resolveUserPath, userEnv } from '../../core/userPath'
import { FfmpegError } from './ffmpegError'

export type FfmpegAvailability =
	{ available: true; version?: string } | { available: false; reason: string; installHint: string }

const INSTALL_HINTS: Partial<Record<NodeJS.Platform, string>> = {
	darwin: 'brew install ffmpeg',
	linux: 'apt-get install ffmpeg',
	win32: 'winget install --id Gyan.FFmpeg',
}

export const ffmpegInstallHint = (): string =>
	INSTALL_HINTS[process.platform] ?? 'install ffmpeg and ensure it is on your PATH'

export async function probeFfmpeg(): Promise<FfmpegAvailability> {
	try {
		const version = await readVersion(await findFfmpeg())
		// If the version can't be read from the output, the key is left out, but ffmpeg still
		// counts as available.
		return { available: true, ...(version && { version }) }
	} catch (error) {
		return { available: false, reason: errorText(error), installHint: ffmpegInstallHint() }
	}
}

/** Returns the path of ffmpeg. Throws if ffmpeg or ffprobe is missing, because the user may have only one of them. */
export async function findFfmpeg(): Promise<string> {
	// `Promise.all` keeps the order of the names, so the first path is that of ffmpeg.
	const [ffmpeg, ffprobe] = await Promise.all(['ffmpeg', 'ffprobe'].map(findMediaProgram))
	if (!ffmpeg) throw new FfmpegError(reason('noFfmpeg'))
	if (!ffprobe) throw new FfmpegError(reason('noFfprobe'))
	return ffmpeg
}

/** The full path of ffmpeg or ffprobe. Snaps are passed over, because they can't open the app's data. */
export async function findMediaProgram(name: string): Promise<string | undefined> {
	const folders = (await resolveUserPath()).split(delimiter)
	// Of `/usr/bin:/snap/bin` only `/usr/bin` is searched. The pattern looks at the end of a
	// folder, so `/snap/bin/tools` would stay.
	return findExecutable(name, folders.filter((folder) => !/\/snap\/bin\/?$/.test(folder)).join(delimiter))
}

async function readVersion(ffmpeg: string): Promise<string | undefined> {
	// An ffmpeg that hangs is given up after three seconds.
	const options = { env: await userEnv(), signal: AbortSignal.timeout(3000) }
	try {
		const { code, output, errorOutput } = await runProgram(ffmpeg, ['-version'], options)
		if (code !== 0) throw new Error(errorOutput.trim() || `exit code ${code ?? '?'}`)
		const [firstLine = ''] = output.split('\n')
		return /ffmpeg version\s+(\S+)/i.exec(firstLine)?.[1]
	} catch (error) {
		throw new Error(`ffmpeg version probe failed: ${errorText(error)}`, { cause: error })
	}
}
