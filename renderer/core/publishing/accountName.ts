import type { PublishAccount, PublishPlatform } from '#shared'
import { type Locale, readStoredLocale, translateFor } from '../locale'

export const platformName = (platform: PublishPlatform, locale: Locale = readStoredLocale()): string =>
	translateFor(locale, `node.publish.platform.${platform}`)

/** What people call the account; one that they gave no name is called as its platform, so its own name there says more. */
export const accountName = ({ label, platform, profile }: PublishAccount, locale?: Locale): string =>
	label === platform ? profile?.username || platformName(platform, locale) : label

/** With its platform: people have accounts of the same name at several. */
export function accountAtPlatform(account: PublishAccount, locale?: Locale): string {
	const [name, platform] = [accountName(account, locale), platformName(account.platform, locale)]
	return name === platform ? platform : `${name} (${platform})`
}
