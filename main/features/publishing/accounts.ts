/*
 * Keeps the publishing accounts and the users' choices for tags together in one JSON file. Reading
 * goes straight to the file and drops tag entries that it can't use. Adding, updating and removing
 * go through `changePublishStore`, which reads, changes and replaces the file as one queued task
 * and then announces the change. The callbacks return a new store, or `undefined` if there is
 * nothing to change.
 */
import { definedOnly, newUuid, type PublishAccount, type PublishPlatform } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, replaceJsonFile } from '../../core/jsonFile'
import { publishAccountsFile } from '../../core/paths'
import { emitPublishEvent } from './events'

/** The colour and the description that the user has chosen for a tag of accounts. */
export interface PublishTagMeta {
	color?: string
	description?: string
}

/**
 * Keyed by the tag's name. An entry may outlive the last account that has the tag.
 */
export type PublishTagMap = Record<string, PublishTagMeta>

export interface PublishStore {
	accounts: PublishAccount[]
	tags: PublishTagMap
}

export async function readPublishStore(): Promise<PublishStore> {
	const stored = (await readJsonValue(publishAccountsFile)) as Partial<PublishStore> | null
	// Also covers `null`. The tags are dropped too if there is no list of accounts.
	if (!Array.isArray(stored?.accounts)) return { accounts: [], tags: {} }
	return { accounts: stored.accounts, tags: readTagMap(stored.tags) }
}

/**
 * Keeps what is usable of each entry, so one bad value doesn't cost the others.
 */
function readTagMap(stored: unknown): PublishTagMap {
	if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
	const tags = Object.entries(stored).map(([name, entry]): [string, PublishTagMeta] => {
		// Older releases stored the colour alone.
		const { color, description } = typeof entry === 'string' ? { color: entry } : (entry ?? {})
		// Anything but a string counts as not set, and `definedOnly` then leaves the key out.
		const text = (value: unknown) => (typeof value === 'string' ? value : undefined)
		return [name, definedOnly({ color: text(color), description: text(description) })]
	})
	return Object.fromEntries(tags.filter(([, meta]) => Object.keys(meta).length > 0))
}

/** Changes the store in one step, so that no other change gets lost. Writes nothing if `change` returns `undefined`. */
export const changePublishStore = (
	change: (store: PublishStore) => PublishStore | undefined,
): Promise<PublishStore | undefined> =>
	queueFileTask(publishAccountsFile, async () => {
		// Has to be read inside the task: a store read earlier could lack a change that was queued
		// before this one.
		const changed = change(await readPublishStore())
		if (!changed) return undefined
		await replaceJsonFile(publishAccountsFile, changed)
		// Comes after the file is replaced, so a listener that reads the store finds the new
		// state. If writing fails, nothing is announced.
		emitPublishEvent({ type: 'accounts:changed' })
		return changed
	})

export const listPublishAccounts = async (): Promise<PublishAccount[]> => (await readPublishStore()).accounts

export const getPublishAccount = async (accountId: string): Promise<PublishAccount | null> =>
	(await listPublishAccounts()).find(({ id }) => id === accountId) ?? null

/**
 * Keeps the first of equal tags in its place: a, b, a becomes a, b.
 */
const unique = (tags: string[]): string[] => [...new Set(tags)]

export async function addPublishAccount(
	platform: PublishPlatform,
	label: string,
	tags: string[] = [],
): Promise<PublishAccount> {
	const now = new Date().toISOString()
	const times = { createdAt: now, updatedAt: now }
	const account = { id: newUuid(), platform, label, tags: unique(tags), status: 'unchecked', ...times } as const
	await changePublishStore((store) => ({ ...store, accounts: [...store.accounts, account] }))
	return account
}

type PublishAccountPatch = Partial<Pick<PublishAccount, 'label' | 'tags' | 'profile' | 'status' | 'lastVerifiedAt'>>

/** Returns the changed account, or `null` if no account has this id. */
export async function updatePublishAccount(
	accountId: string,
	patch: PublishAccountPatch,
): Promise<PublishAccount | null> {
	// Fields that are `undefined` are left out, or they would overwrite stored values. An empty
	// list of tags does count, and removes them all.
	const changes = definedOnly(patch.tags ? { ...patch, tags: unique(patch.tags) } : patch)
	const changed = await changePublishStore((store) => {
		const account = store.accounts.find(({ id }) => id === accountId)
		if (!account) return undefined
		// `updatedAt` comes last and is renewed even if the patch repeats the stored values.
		const updated = { ...account, ...changes, updatedAt: new Date().toISOString() }
		return { ...store, accounts: store.accounts.map((other) => (other === account ? updated : other)) }
	})
	return changed?.accounts.find(({ id }) => id === accountId) ?? null
}

/** Returns whether the account existed. Its tags keep their colours and descriptions. */
export async function removePublishAccount(accountId: string): Promise<boolean> {
	const changed = await changePublishStore((store) => {
		const others = store.accounts.filter(({ id }) => id !== accountId)
		// If nothing was filtered out, the id is unknown: the file isn't written and no event is
		// sent.
		return others.length < store.accounts.length ? { ...store, accounts: others } : undefined
	})
	return changed !== undefined
}
