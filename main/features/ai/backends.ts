import { imageAdapterFor, musicAdapterFor, videoAdapterFor } from '#ai'
import { reason } from '#shared'

/** A provider that works through a web account needs somebody to sign in first. */
export class MissingProviderAccountError extends Error {
	override readonly name = 'MissingProviderAccountError'

	constructor(readonly providerId: string) {
		super(reason('noAccount', { provider: providerId }))
	}
}

/** Who does the work of a job: the place where providers without an API come in. */
export const resolveImageBackend = imageAdapterFor
export const resolveVideoBackend = videoAdapterFor
export const resolveMusicBackend = musicAdapterFor
