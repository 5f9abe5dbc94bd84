import type { PublishAccount, PublishAdapterEntry, PublishKind, PublishOutcome, PublishOutcomes } from '#shared'
import type { PublishSettings } from './publishData'

type Choice = Pick<PublishSettings, 'publishAccounts' | 'targetTags' | 'platforms'>

/** The accounts that people see to choose from. Those picked by hand stay, whatever else is chosen. */
export function shownAccounts(choice: Choice, accounts: readonly PublishAccount[]): PublishAccount[] {
	const { publishAccounts, targetTags, platforms } = choice
	return accounts.filter(
		({ id, tags, platform }) =>
			publishAccounts.includes(id) ||
			((targetTags.length === 0 || tags.some((tag) => targetTags.includes(tag))) &&
				(platforms.length === 0 || platforms.includes(platform))),
	)
}

/** Those that get the post: the picked ones, or else the shown ones with a chosen tag. */
export function chosenAccounts(choice: Choice, accounts: readonly PublishAccount[]): PublishAccount[] {
	const { publishAccounts, targetTags } = choice
	if (publishAccounts.length > 0) {
		return publishAccounts.flatMap((id) => accounts.find((account) => account.id === id) ?? [])
	}
	return targetTags.length > 0 ? shownAccounts(choice, accounts) : []
}

export const adapterKeyOf = ({ platform }: PublishAccount, kind: PublishKind): string => `${platform}:${kind}`

export const canTake = (account: PublishAccount, kind: PublishKind, adapters: readonly PublishAdapterEntry[]) =>
	adapters.some(({ key }) => key === adapterKeyOf(account, kind))

/** The person at the platform: somebody may have signed in twice. */
const personOf = ({ id, platform, profile }: PublishAccount): string =>
	profile?.accountId ? `${platform} ${profile.accountId}` : id

/** Each person once, by an account that is signed in if there is one. */
export const withoutRepeats = (accounts: readonly PublishAccount[]): PublishAccount[] =>
	accounts.filter((account) => {
		const same = accounts.filter((other) => personOf(other) === personOf(account))
		return account === (same.find(({ status }) => status === 'logged_in') ?? same[0])
	})

/** Who has the post already, and where nobody knows. */
export function findPosted(
	targets: readonly PublishAccount[],
	results: PublishOutcomes,
	accounts: readonly PublishAccount[],
) {
	const outcomes = new Map<string, PublishOutcome['status'][]>()
	for (const account of accounts) {
		const person = personOf(account)
		outcomes.set(person, [...(outcomes.get(person) ?? []), results[account.id]?.status])
	}
	const has = (status: PublishOutcome['status']) => (account: PublishAccount) =>
		outcomes.get(personOf(account))?.includes(status) === true
	const posted = targets.filter(has('ok'))
	const unknown = targets.filter((target) => !posted.includes(target) && has('unknown')(target))
	return { posted, unknown, left: targets.filter((target) => !posted.includes(target) && !unknown.includes(target)) }
}
