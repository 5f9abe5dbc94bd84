import type { PublishAccount, PublishPlatform } from '#shared'
import { type Locale, readStoredLocale, translateFor } from '../locale'

export const platformName = (platform: PublishPlatform, locale: Locale = readStoredLocale()): string =>
	translateFor(locale, `node.publish.platform.${platform}`)

/**
 * The name that the user gave the account. Without one, `label` is only the platform's id, so the account's user name
 * on the platform is shown.
 */
export const accountName = ({ label, platform, profile }: PublishAccount, locale?: Locale): string =>
	label === platform ? profile?.username || platformName(platform, locale) : label

/** The account's name and its platform, because accounts on different platforms may have the same name. */
export function accountAtPlatform(account: PublishAccount, locale?: Locale): string {
	const [name, platform] = [accountName(account, locale), platformName(account.platform, locale)]
	return name === platform ? platform : `${name} (${platform})`
}
