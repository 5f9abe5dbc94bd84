/*
 * Joins the pages that the app can publish to with the login check of their platform. The joined
 * list is built once, when the module loads; the main process looks adapters up in it, and
 * `listPublishAdapters` hands out a reduced copy.
 */
import { PUBLISH_HOSTS, PUBLISH_PAGES, type PublishAdapterEntry, type PublishPlatform } from '#shared'
import { bilibiliLoginCheck, douyinLoginCheck, type LoginCheck, rednoteLoginCheck } from './loginChecks'

interface BuiltinAdapter extends Omit<PublishAdapterEntry, 'hasLoginCheck'> {
	/** The page that the login check names as its referrer. */
	loginCheckUrl: string
	loginCheck: LoginCheck
}

/**
 * Typed as a `Record`, so a platform added to `PublishPlatform` doesn't compile until it has a
 * check here.
 */
const LOGIN_CHECKS: Record<PublishPlatform, Pick<BuiltinAdapter, 'loginCheck' | 'loginCheckUrl'>> = {
	douyin: { loginCheck: douyinLoginCheck, loginCheckUrl: `${PUBLISH_HOSTS.douyin.publishing}/` },
	bilibili: { loginCheck: bilibiliLoginCheck, loginCheckUrl: `${PUBLISH_HOSTS.bilibili.web}/` },
	rednote: { loginCheck: rednoteLoginCheck, loginCheckUrl: `${PUBLISH_HOSTS.rednote.publishing}/` },
}

/**
 * Pages of the same platform share one login check. The order of `PUBLISH_PAGES` is kept, and it
 * decides which adapter `builtinAdapterOf` finds first.
 */
export const BUILTIN_PUBLISH_ADAPTERS: readonly BuiltinAdapter[] = Object.entries(PUBLISH_PAGES).map(([key, page]) => ({
	key,
	...page,
	...LOGIN_CHECKS[page.platform],
}))

/**
 * Picks the fields by name, so the check's function and its address stay out of the entries. The
 * flag can be fixed, as the type requires a check of each built-in adapter.
 */
export const listPublishAdapters = (): PublishAdapterEntry[] =>
	BUILTIN_PUBLISH_ADAPTERS.map(({ key, platform, kind, homeUrl }) => ({
		key,
		platform,
		kind,
		homeUrl,
		hasLoginCheck: true,
	}))

/** The first adapter of a platform. `undefined` if this release doesn't know the platform. */
export const builtinAdapterOf = (platform: string): BuiltinAdapter | undefined =>
	BUILTIN_PUBLISH_ADAPTERS.find((adapter) => adapter.platform === platform)
