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
	/** The cookies of these domains and their subdomains identify the user to the site. */
	cookieDomains: string[]
}

/** A vendor type that works through an account at the service's web site. */
export interface SessionProvider {
	type: string
	/** The site's sign-in page. If the provider has an address of its own, the page is there. */
	login(apiHost?: string): SessionLoginSpec
	imageBackend?: AdapterFactory<ImageAdapter>
	videoBackend?: AdapterFactory<AsyncMediaAdapter<VideoRequest>>
	musicBackend?: AdapterFactory<AsyncMediaAdapter<MusicRequest>>
}

const registered = new Map<string, SessionProvider>()

/** Registers the provider. From now on its backends are used like any vendor's adapters. */
export function registerSessionProvider(provider: SessionProvider): void {
	const { type, imageBackend: image, videoBackend: video, musicBackend: music } = provider
	registered.set(type, provider)
	const adapters = definedOnly({ image, video, music })
	if (Object.keys(adapters).length > 0) registerVendorAdapters({ [type]: adapters })
}

export const getSessionProvider = (type: string): SessionProvider | undefined => registered.get(type)

export const sessionProviderTypes = (): string[] => [...registered.keys()]
