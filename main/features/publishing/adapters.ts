import { PUBLISH_HOSTS, PUBLISH_PAGES, type PublishAdapterEntry } from '#shared'
import { bilibiliLoginCheck, douyinLoginCheck, type LoginCheck, rednoteLoginCheck } from './loginChecks'

interface BuiltinAdapter extends Omit<PublishAdapterEntry, 'hasLoginCheck'> {
	/** The page that the check seems to come from. */
	loginCheckUrl: string
	loginCheck: LoginCheck
}

export const BUILTIN_PUBLISH_ADAPTERS: readonly BuiltinAdapter[] = [
	{
		key: 'douyin:video',
		...PUBLISH_PAGES['douyin:video'],
		loginCheckUrl: `${PUBLISH_HOSTS.douyin.publishing}/`,
		loginCheck: douyinLoginCheck,
	},
	{
		key: 'bilibili:video',
		...PUBLISH_PAGES['bilibili:video'],
		loginCheckUrl: `${PUBLISH_HOSTS.bilibili.web}/`,
		loginCheck: bilibiliLoginCheck,
	},
	{
		key: 'rednote:dynamic',
		...PUBLISH_PAGES['rednote:dynamic'],
		loginCheckUrl: `${PUBLISH_HOSTS.rednote.publishing}/`,
		loginCheck: rednoteLoginCheck,
	},
]

export const listPublishAdapters = (): PublishAdapterEntry[] =>
	BUILTIN_PUBLISH_ADAPTERS.map(({ key, platform, kind, homeUrl }) => ({
		key,
		platform,
		kind,
		homeUrl,
		hasLoginCheck: true,
	}))

/** The first one of a platform; none for a platform that this release doesn't know. */
export const builtinAdapterOf = (platform: string): BuiltinAdapter | undefined =>
	BUILTIN_PUBLISH_ADAPTERS.find((adapter) => adapter.platform === platform)
