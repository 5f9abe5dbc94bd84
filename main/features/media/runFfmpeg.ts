import { reason, withDetail } from '#shared'
import { runProgram } from '../../core/programs'
import { userEnv } from '../../core/userPath'
import { findFfmpeg } from './ffmpegAvailability'
import { FfmpegError } from './ffmpegError'
import { lastWordsOf } from './lastWords'

/**
 * ffmpeg is ended after this many minutes without output. A long film may take hours, but ffmpeg reports its progress
 * twice a second.
 */
const LONGEST_SILENCE_MIN = 5
/** Keep ffmpeg from printing details about itself and the files, among which the reason of a failure would be lost. */
const TERSE_ARGS = ['-hide_banner', '-v', 'error', '-stats']

/** Called with the number of seconds of the film or sound that are finished. */
export type OnSeconds = (seconds: number) => void

/** Runs the user's ffmpeg, which is ended when the signal fires or the app closes. */
export async function runFfmpeg(
	args: string[],
	signal?: AbortSignal,
	onSeconds?: OnSeconds,
): Promise<{ stdout: string; stderr: string }> {
	const program = await findFfmpeg()
	const silence = new AbortController()
	let silentMinutes = 0
	// Minutes are counted one by one, so that the time in which the computer sleeps doesn't count.
	const watching = setInterval(() => {
		silentMinutes++
		if (silentMinutes < LONGEST_SILENCE_MIN) return
		silence.abort(new FfmpegError(reason('ffmpegStalled', { minutes: LONGEST_SILENCE_MIN })))
	}, 60_000)
	try {
		const { code, output, errorOutput } = await runProgram(program, [...TERSE_ARGS, ...args], {
			env: await userEnv(),
			signal: AbortSignal.any([silence.signal, ...(signal ? [signal] : [])]),
			onOutput(text) {
				silentMinutes = 0
				const [, hours, minutes, seconds] = /time=(\d+):(\d+):([\d.]+)/.exec(text) ?? []
				if (seconds) onSeconds?.(Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds))
			},
		})
		// If only the end of a file finds no room, ffmpeg exits with 0 all the same.
		const isDiskFull = /no space left on device/i.test(errorOutput)
		if (code === 0 && !isDiskFull) return { stdout: output, stderr: errorOutput }
		const failure = isDiskFull
			? reason('diskFull', { step: 'ffmpeg' })
			: withDetail(reason('ffmpegFailed', { code: code ?? '?' }), lastWordsOf(errorOutput))
		throw new FfmpegError(failure, errorOutput, code ?? undefined)
	} finally {
		clearInterval(watching)
	}
}
