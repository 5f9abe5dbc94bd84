import type { PublishAccount } from '#shared'

/** What people call the account; one that they gave no name is called as its platform, so its own name there says more. */
export const accountName = ({ label, platform, profile }: PublishAccount): string =>
	(label === platform && profile?.username) || label
