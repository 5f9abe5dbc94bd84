import {
	type PublishAccount,
	type PublishAdapterEntry,
	type PublishKind,
	type PublishOutcome,
	publishPersonOf,
} from '#shared'
import type { KnownOutcomes, PublishSettings } from './publishData'

type Choice = Pick<PublishSettings, 'publishAccounts' | 'targetTags' | 'platforms'>

/** The accounts that the form offers. Those picked by hand stay, whatever else is chosen. */
export function shownAccounts(choice: Choice, accounts: readonly PublishAccount[]): PublishAccount[] {
	const { publishAccounts, targetTags, platforms } = choice
	return accounts.filter(
		({ id, tags, platform }) =>
			publishAccounts.includes(id) ||
			((targetTags.length === 0 || tags.some((tag) => targetTags.includes(tag))) &&
				(platforms.length === 0 || platforms.includes(platform))),
	)
}

/** The accounts that are chosen for the post: the picked ones, or else the shown ones with a chosen tag. */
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

/** Keeps only one account of each person, if possible one that is signed in. */
export const withoutRepeats = (accounts: readonly PublishAccount[]): PublishAccount[] =>
	accounts.filter((account) => {
		const person = publishPersonOf(account.profile)
		const same = accounts.filter((other) => other === account || (person && publishPersonOf(other.profile) === person))
		return account === (same.find(({ status }) => status === 'logged_in') ?? same[0])
	})

/** Sorts the accounts into those that have the post, those that may have it, and those that don't. */
export function sortByOutcome(
	targets: readonly PublishAccount[],
	results: KnownOutcomes,
	accounts: readonly PublishAccount[],
) {
	const outcomes = withPersons(results, accounts)
	const has = (status: PublishOutcome['status']) => (target: PublishAccount) => {
		const targetPerson = publishPersonOf(target.profile)
		return outcomes.some(
			({ id, person, ...outcome }) =>
				outcome.status === status && (id === target.id || (person !== undefined && person === targetPerson)),
		)
	}
	const posted = targets.filter(has('ok'))
	const unknown = targets.filter((target) => !posted.includes(target) && has('unknown')(target))
	return { posted, unknown, left: targets.filter((target) => !posted.includes(target) && !unknown.includes(target)) }
}

/** The persons under whose accounts the post was already published, or may have been. */
export const personsWith = (results: KnownOutcomes, accounts: readonly PublishAccount[]): string[] =>
	withPersons(results, accounts).flatMap(({ person }) => person ?? [])

/** Adds the person to each outcome. Earlier releases didn't store it, so it is read from accounts that still exist. */
const withPersons = (results: KnownOutcomes, accounts: readonly PublishAccount[]) =>
	Object.entries(results).map(([id, outcome]) => {
		const account = accounts.find((account) => account.id === id)
		return { ...outcome, id, person: outcome.person || publishPersonOf(account?.profile) }
	})
