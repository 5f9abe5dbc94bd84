import { Failure, type Why } from '#shared'

export class FfmpegError extends Failure {
	override readonly name = 'FfmpegError'

	constructor(
		why: Why,
		readonly stderr = '',
		/** The exit code of ffmpeg. `undefined` if it was killed or never ran. */
		readonly code?: number,
	) {
		super(why)
	}
}
