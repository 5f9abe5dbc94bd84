export class FfmpegError extends Error {
	override readonly name = 'FfmpegError'

	constructor(
		message: string,
		readonly stderr = '',
		/** Its exit code; nothing when it was killed or never ran. */
		readonly code?: number,
	) {
		super(message)
	}
}
