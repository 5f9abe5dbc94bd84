/*
 * Holds the platforms' web addresses in one table and derives each upload page from its platform's
 * `publishing` host.
 */
import type { PublishKind, PublishPlatform } from './publishing'

/** The addresses of the platforms. */
export const PUBLISH_HOSTS = {
	douyin: { publishing: 'https://creator.douyin.com', web: 'https://www.douyin.com' },
	bilibili: {
		publishing: 'https://member.bilibili.com',
		web: 'https://www.bilibili.com',
		api: 'https://api.bilibili.com',
		space: 'https://space.bilibili.com',
	},
	rednote: { publishing: 'https://creator.xiaohongshu.com' },
} as const satisfies Record<PublishPlatform, { publishing: string; [other: string]: string }>

/**
 * The type parameters keep `platform` and `kind` as literals such as 'douyin' in the result, not
 * as the whole unions. `path` has to start with a slash, because `injectUrl` joins it straight to
 * the host.
 */
const page = <Platform extends PublishPlatform, Kind extends PublishKind>(
	platform: Platform,
	kind: Kind,
	path: string,
) => ({
	platform,
	kind,
	homeUrl: `${PUBLISH_HOSTS[platform].publishing}/`,
	injectUrl: PUBLISH_HOSTS[platform].publishing + path,
})

/** The upload pages of the platforms, by adapter key. */
export const PUBLISH_PAGES = {
	'douyin:video': page('douyin', 'video', '/creator-micro/content/upload'),
	'bilibili:video': page('bilibili', 'video', '/platform/upload/video/frame'),
	'rednote:dynamic': page('rednote', 'dynamic', '/publish/publish?target=image'),
} as const
