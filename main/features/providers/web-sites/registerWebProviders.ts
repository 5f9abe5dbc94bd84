/*
 * Registers each site in `BACKENDS` as a session provider, joining its backends with a `login`
 * that takes the sign-in address and cookie domains from `siteOf`.
 */
import { registerSessionProvider, type SessionProvider } from '../sessions/registry'
import { createDoubaoImageBackend } from './doubao/image'
import { createDoubaoMusicBackend } from './doubao/music'
import { createDoubaoVideoBackend } from './doubao/video'
import { createQwenImageBackend } from './qwen/image'
import { createQwenVideoBackend } from './qwen/video'
import { type SiteType, siteOf } from './sites'
import { createYuanbaoImageBackend } from './yuanbao/image'

/**
 * The `Record` type demands an entry for every `SiteType`, even an empty one, so a site added to
 * `SITES` can't be forgotten here.
 */
const BACKENDS: Record<SiteType, Omit<SessionProvider, 'type' | 'login'>> = {
	'doubao-web': {
		videoBackend: createDoubaoVideoBackend,
		imageBackend: createDoubaoImageBackend,
		musicBackend: createDoubaoMusicBackend,
	},
	'yuanbao-web': { imageBackend: createYuanbaoImageBackend },
	'qwen-web': { imageBackend: createQwenImageBackend, videoBackend: createQwenVideoBackend },
	// The app can't make anything with this site.
	'chatgpt-web': {},
}

export function registerWebProviders(): void {
	for (const type of Object.keys(BACKENDS) as SiteType[]) {
		// Resolved only when called, so the host given then decides the addresses.
		const login: SessionProvider['login'] = (apiHost) => {
			const { home, signInPath, cookieDomains } = siteOf(type, apiHost)
			return { loginUrl: home + signInPath, cookieDomains }
		}
		registerSessionProvider({ type, login, ...BACKENDS[type] })
	}
}
