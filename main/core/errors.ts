import { Failure, type Reason, type Why, whyOf } from '#shared'

export type IpcErrorCode =
	| 'INTERNAL'
	| 'NOT_FOUND'
	| 'CANCELLED'
	| 'TIMEOUT'
	| 'VALIDATION_FAILED'
	| 'SENDER_NOT_TRUSTED'
	| 'PLUGIN_NOT_ENABLED'
	| 'PLUGIN_NOT_TRUSTED'
	| 'PATH_NOT_ALLOWED'
	| 'PLUGIN_INTEGRITY_MISMATCH'
	| 'PLUGIN_DEPENDENCY_MISSING'

/** A failure as pages see it: name, code, message and reason. `detail` stays in the main process. */
export class IpcError extends Failure {
	override readonly name = 'IpcError'

	constructor(
		readonly code: IpcErrorCode,
		why: Why,
		readonly detail?: unknown,
	) {
		super(why)
	}

	override toJSON(): { name: string; code: IpcErrorCode; message: string; reason?: Reason } {
		return { ...super.toJSON(), code: this.code }
	}
}

export function toIpcError(thrown: unknown): IpcError {
	if (thrown instanceof IpcError) return thrown
	return new IpcError('INTERNAL', thrown instanceof Error ? whyOf(thrown) : 'Unknown error')
}

/** Runs a handler's body; whatever it throws leaves as an `IpcError`. */
export async function wrapped<T>(body: () => Promise<T> | T): Promise<T> {
	try {
		return await body()
	} catch (error) {
		throw toIpcError(error)
	}
}
