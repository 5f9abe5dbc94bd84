import {
	type AdapterFactory,
	type AsyncMediaAdapter,
	type ImageAdapter,
	type MusicRequest,
	registerVendorAdapters,
	type VideoRequest,
} from '#ai'
import { definedOnly } from '#shared'

export interface SessionLoginSpec {
	/** Where people sign in. */
	loginUrl: string
	/** The cookies of these domains, and of those below them, tell the site who somebody is. */
	cookieDomains: string[]
}

/** A vendor type that works through an account at the service's web site. */
export interface SessionProvider {
	type: string
	/** The provider's own address replaces all that the site has. */
	login(apiHost?: string): SessionLoginSpec
	imageBackend?: AdapterFactory<ImageAdapter>
	videoBackend?: AdapterFactory<AsyncMediaAdapter<VideoRequest>>
	musicBackend?: AdapterFactory<AsyncMediaAdapter<MusicRequest>>
}

const registered = new Map<string, SessionProvider>()

/** From now on its backends are asked like any vendor's adapters. */
export function registerSessionProvider(provider: SessionProvider): void {
	const { type, imageBackend: image, videoBackend: video, musicBackend: music } = provider
	registered.set(type, provider)
	const adapters = definedOnly({ image, video, music })
	if (Object.keys(adapters).length > 0) registerVendorAdapters({ [type]: adapters })
}

export const getSessionProvider = (type: string): SessionProvider | undefined => registered.get(type)

export const sessionProviderTypes = (): string[] => [...registered.keys()]
