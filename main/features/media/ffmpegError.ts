import { Failure, type Why } from '#shared'

export class FfmpegError extends Failure {
	override readonly name = 'FfmpegError'

	constructor(
		why: Why,
		readonly stderr = '',
		/** Its exit code; nothing when it was killed or never ran. */
		readonly code?: number,
	) {
		super(why)
	}
}
