import { pathToFileURL } from 'node:url'
import { Failure, type Reason, reason, type Why, whyOf } from '#shared'
import { appDir } from './appDir'
import { readPackage } from './readPackage'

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

/**
 * Whether a module of the app can't be loaded any more, because the user has installed a newer package since the start.
 * A plugin's missing module doesn't count, so the URL is checked too.
 */
export function isMissingSinceUpdate(thrown: unknown): boolean {
	const { code, url } = Object(thrown) as { code?: unknown; url?: unknown }
	const isMissing = code === 'ERR_MODULE_NOT_FOUND' && String(url).startsWith(pathToFileURL(appDir).href)
	return isMissing && readPackage(appDir) !== undefined
}

export function toIpcError(thrown: unknown): IpcError {
	if (thrown instanceof IpcError) return thrown
	if (isMissingSinceUpdate(thrown)) return new IpcError('INTERNAL', reason('updatedMeanwhile'), thrown)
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
